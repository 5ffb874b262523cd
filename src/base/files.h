#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "base/error.h"

// Whole files and folders by their full paths. Errors name the path.
namespace IOUtils {

bool ExistsFile(const std::string& path);
bool ExistsFolder(const std::string& path);
bool IsDirectory(const std::string& path);                             // An Error when there is neither.
void CreateFolder(const std::string& folder);                          // With all above it.
void CreateFolders(std::string path, bool absolute = false);           // The same for "C:/data", which is "Cdata".
void DeleteFolder(const std::string& folder);                          // All that is in it; it stays, empty.
std::vector<std::string> GetFilesInFolder(const std::string& folder);  // Also those in its folders, in order.
std::vector<std::string> GetAllTemplatesInPathRecursive(const std::string& path);
void CopyFolderRecursively(const std::string& from, const std::string& to);  // An Error when a file is there already.
// Not those in its folders. False when one can't be copied; those before it are.
bool CopyAllFiles(const std::string& from, const std::string& to, bool createTarget = false, bool overwrite = false);

std::string LoadText(const std::string& path);
std::vector<std::string> LoadTextFileByLines(const std::string& path);
void Save(std::string_view text, const std::string& path);

// Many files in one: how many, how long each is, and what they hold.
bool JoinFiles(const std::vector<std::string>& files, const std::string& into);  // False when one can't be read.
std::vector<std::string> SplitFile(std::string_view container);                  // What LoadText reads of it.

}  // namespace IOUtils
