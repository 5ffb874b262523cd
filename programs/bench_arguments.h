#pragma once

#include <cstdio>
#include <cstdlib>
#include <string_view>

// Prints a benchmark's help page and exits. Call this for any argument that the benchmark doesn't support. If it isn't
// "--help", also reports the argument and exits with an error.
[[noreturn]] inline void ShowHelp(const char* help, std::string_view argument) {
  bool isRequested = argument == "--help";
  if (!isRequested) std::fprintf(stderr, "Unexpected argument: %s\n\n", argument.data());
  std::fputs(help, isRequested ? stdout : stderr);
  std::exit(isRequested ? 0 : 2);
}

// Returns the path for a benchmark's screenshot, or null if none was given. Prints `help` and exits if there are any
// other arguments.
inline const char* ParseScreenshotPath(int count, char** arguments,
                                       const char* help = "Usage: BENCHMARK [SCREENSHOT.png]\n") {
  if (count < 2) return nullptr;
  if (count == 2 && std::string_view(arguments[1]).ends_with(".png")) return arguments[1];
  ShowHelp(help, arguments[1]);
}
