#pragma once

#include <string>

#include "base/version.h"

// The commit of this build, such as "commit 4f0cd2e1 of 2026-12-31". The definition is generated during the build
// (cmake/describe_commit.cmake).
extern const char* const CommitDescription;

// Returns the first line of a program's log, which identifies the exact build.
inline std::string DescribeBuild(const std::string& program) {
  return program + " " + Version_Platform::GameVersion.ToBaseString() + ", " + CommitDescription;
}
