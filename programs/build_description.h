#pragma once

#include <string>

#include "base/version.h"

// "commit 4f0cd2e1 of 2026-12-31". The build writes its definition (cmake/describe_commit.cmake).
extern const char* const CommitDescription;

// For the first line of a log, so that the exact build is known.
inline std::string DescribeBuild(const std::string& program) {
  return program + " " + Version_Platform::GameVersion.ToBaseString() + ", " + CommitDescription;
}
