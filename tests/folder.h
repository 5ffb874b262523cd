#pragma once

#include <unistd.h>

#include <filesystem>
#include <string>

// A temporary folder for one test or benchmark. Its name is unique, because several tests can run at the same time.
struct Folder {
  std::filesystem::path Path =
      std::filesystem::temp_directory_path() / ("vyx_test_" + std::to_string(getpid()) + "_" + std::to_string(++count));
  Folder() { std::filesystem::create_directories(Path); }
  ~Folder() { std::filesystem::remove_all(Path); }
  static inline int count = 0;
};
