#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "base/error.h"

// Reads, writes and copies whole files and folders.
namespace IOUtils {

bool ExistsFile(const std::string& path);
bool ExistsFolder(const std::string& path);
bool IsDirectory(const std::string& path);     // Throws if the path doesn't exist.
void CreateFolder(const std::string& folder);  // Creates the folder and its parent folders.
// Creates the folder and its parent folders. Removes each ":/" from the path first: "C:/data" creates "Cdata". If
// `absolute` is set, prepends a "/" to the path.
void CreateFolders(std::string path, bool absolute = false);
void DeleteFolder(const std::string& folder);                          // Despite its name, only empties the folder.
std::vector<std::string> GetFilesInFolder(const std::string& folder);  // Sorted. Includes the files in subfolders.
std::vector<std::string> GetAllTemplatesInPathRecursive(const std::string& path);
// Copies the folder's contents, including subfolders. Throws if a file already exists in the target folder.
void CopyFolderRecursively(const std::string& from, const std::string& to);
// Copies the files in a folder, but not its subfolders. Stops at the first error and returns false, but keeps the files
// that have already been copied.
bool CopyAllFiles(const std::string& from, const std::string& to, bool createTarget = false, bool overwrite = false);

std::string LoadText(const std::string& path);
std::vector<std::string> LoadTextFileByLines(const std::string& path);
void Save(std::string_view text, const std::string& path);

// Writes several files into one container file, which consists of the number of files, the length of each, and their
// contents. Returns false if one of the files doesn't exist.
bool JoinFiles(const std::vector<std::string>& files, const std::string& containerPath);
std::vector<std::string> SplitFile(std::string_view container);  // `container` is the content of the container file.

}  // namespace IOUtils
