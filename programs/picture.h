#pragma once

#include <cstdio>
#include <cstdlib>
#include <string_view>

// Returns the path at which a benchmark should save a screenshot, or null if none was given. Prints the usage and exits
// if there are any other arguments.
inline const char* ParsePicturePath(int count, char** words) {
  if (count < 2) return nullptr;
  std::string_view word = words[1];
  if (count == 2 && word.ends_with(".png")) return words[1];
  std::printf("usage: %s [PICTURE.png]\n", words[0]);
  std::exit(word == "--help" ? 0 : 2);
}
