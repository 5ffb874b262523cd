#pragma once

#include <cstdio>
#include <cstdlib>
#include <string_view>

// Where a benchmark saves what it shows; usually nowhere. Whoever asks it for anything else reads how it is asked.
inline const char* ParsePicturePath(int count, char** words) {
  if (count < 2) return nullptr;
  std::string_view word = words[1];
  if (count == 2 && word.ends_with(".png")) return words[1];
  std::printf("usage: %s [PICTURE.png]\n", words[0]);
  std::exit(word == "--help" ? 0 : 2);
}
