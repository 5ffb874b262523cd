#pragma once

#include <string>

#include "base/json.h"

// Combines all .json files in a folder and its subfolders into one document. The document is kept in separate files so
// that many people can work on it. Objects with the same key are merged, and lists are joined in file name order.
// Throws an Error if any other value is defined in two files.
Json ReadJoinedJson(const std::string& folder);
