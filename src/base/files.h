#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "base/error.h"

// Whole files and folders by their full paths. Errors name the path. std::filesystem has the rest.
namespace IOUtils {

bool ExistsFile(const std::string& path);
bool ExistsFolder(const std::string& path);
void CreateFolder(const std::string& folder);                          // With all above it.
void DeleteFolder(const std::string& folder);                          // All that is in it; it stays, empty.
std::vector<std::string> GetFilesInFolder(const std::string& folder);  // Also those in its folders, in order.

std::string LoadText(const std::string& path);
void Save(std::string_view text, const std::string& path);

// Many files in one: how many, how long each is, and what they hold.
bool JoinFiles(const std::vector<std::string>& files, const std::string& into);  // False when one can't be read.
std::vector<std::string> SplitFile(std::string_view container);

}  // namespace IOUtils
