#pragma once

#include <unistd.h>

#include <filesystem>
#include <string>

// For one test or benchmark. Others run beside it, and other people have theirs.
struct Folder {
  std::filesystem::path Path =
      std::filesystem::temp_directory_path() / ("vyx_test_" + std::to_string(getpid()) + "_" + std::to_string(++count));
  Folder() { std::filesystem::create_directories(Path); }
  ~Folder() { std::filesystem::remove_all(Path); }
  static inline int count = 0;
};
