#include "base/files.h"

#include <algorithm>
#include <filesystem>
#include <fstream>
#include <limits>
#include <sstream>

namespace IOUtils {

namespace fs = std::filesystem;

namespace {

void AppendUint32(std::string& container, size_t number) {
  if (number > size_t(std::numeric_limits<int32_t>::max()))
    throw Error("too long for one container file: " + std::to_string(number) + " bytes");
  for (int byte = 0; byte < 4; byte++) container += char(number >> 8 * byte & 255);
}

// Removes a number from the beginning of `container` and returns it.
size_t TakeUint32(std::string_view& container) {
  if (container.size() < 4) throw Error("the container file is truncated");
  uint32_t number = 0;
  for (size_t byte = 0; byte < 4; byte++) number |= uint32_t(uint8_t(container[byte])) << 8 * byte;
  container.remove_prefix(4);
  return number;
}

}  // namespace

bool ExistsFile(const std::string& path) { return fs::is_regular_file(path); }
bool ExistsFolder(const std::string& path) { return fs::is_directory(path); }

bool IsDirectory(const std::string& path) {
  if (!fs::exists(path)) throw Error(path + " doesn't exist");
  return ExistsFolder(path);
}

void CreateFolder(const std::string& folder) {
  std::error_code error;
  fs::create_directories(folder, error);
  if (error) throw Error("can't create the folder " + folder + ": " + error.message());
}

// Creates the folder and its parent folders. Removes each ":/" from the path first: "C:/data" creates "Cdata".
void CreateFolders(std::string path, bool absolute) {
  size_t separator = path.find(":/");
  while (separator != path.npos) {
    path.erase(separator, 2);
    separator = path.find(":/");
  }
  CreateFolder((absolute ? "/" : "") + path);
}

// Despite its name, only deletes the contents of the folder, not the folder itself.
void DeleteFolder(const std::string& folder) {
  std::error_code error;
  for (const fs::directory_entry& entry : fs::directory_iterator(folder, error)) {
    if (!error) fs::remove_all(entry, error);
  }
  if (error) throw Error("can't empty the folder " + folder + ": " + error.message());
}

std::vector<std::string> GetFilesInFolder(const std::string& folder) {
  std::error_code error;
  std::vector<std::string> files;
  for (const fs::directory_entry& entry : fs::recursive_directory_iterator(folder, error)) {
    if (entry.is_regular_file()) files.push_back(entry.path());
  }
  if (error) throw Error("can't list the folder " + folder + ": " + error.message());
  std::ranges::sort(files);
  return files;
}

std::vector<std::string> GetAllTemplatesInPathRecursive(const std::string& path) {
  std::vector<std::string> files = GetFilesInFolder(path);
  std::erase_if(files, [](const std::string& file) { return !file.ends_with(".json"); });
  return files;
}

void CopyFolderRecursively(const std::string& from, const std::string& to) {
  CreateFolder(to);
  std::error_code error;
  fs::copy(from, to, fs::copy_options::recursive, error);
  if (error) throw Error("can't copy the folder " + from + " to " + to + ": " + error.message());
}

bool CopyAllFiles(const std::string& from, const std::string& to, bool createTarget, bool overwrite) {
  std::error_code error;
  if (createTarget) fs::create_directories(to, error);
  auto options = overwrite ? fs::copy_options::overwrite_existing : fs::copy_options::none;
  for (const fs::directory_entry& entry : fs::directory_iterator(from, error)) {
    if (!error && entry.is_regular_file()) fs::copy_file(entry, to / entry.path().filename(), options, error);
  }
  return !error;
}

std::string LoadText(const std::string& path) {
  std::ifstream file(path, std::ios::binary);
  // Check for folders, too: they can be opened like files, but not read.
  if (!file || ExistsFolder(path)) throw Error("can't read " + path);
  return {std::istreambuf_iterator<char>(file), {}};
}

std::vector<std::string> LoadTextFileByLines(const std::string& path) {
  std::istringstream text(LoadText(path));
  std::vector<std::string> lines;
  for (std::string line; std::getline(text, line);) lines.push_back(line.substr(0, line.find_last_not_of('\r') + 1));
  return lines;
}

void Save(std::string_view text, const std::string& path) {
  std::ofstream file(path, std::ios::binary);
  file.write(text.data(), std::streamsize(text.size()));
  file.close();
  if (!file) throw Error("can't write " + path);
}

bool JoinFiles(const std::vector<std::string>& files, const std::string& containerPath) {
  std::string header;  // The number of files and the length of each.
  std::string allContents;
  AppendUint32(header, files.size());
  for (const std::string& path : files) {
    if (!ExistsFile(path)) return false;
    std::string fileContent = LoadText(path);
    AppendUint32(header, fileContent.size());
    allContents += fileContent;
  }
  Save(header + allContents, containerPath);
  return true;
}

std::vector<std::string> SplitFile(std::string_view container) {
  size_t fileCount = TakeUint32(container);
  if (fileCount > container.size() / 4)  // The length of each file takes 4 bytes.
    throw Error("the container file is truncated: it should contain " + std::to_string(fileCount) + " files");
  std::vector<size_t> lengths(fileCount);
  for (size_t& length : lengths) length = TakeUint32(container);
  std::vector<std::string> files;
  for (size_t length : lengths) {  // If the container was truncated, the last files are shorter or empty.
    files.emplace_back(container.substr(0, length));
    container.remove_prefix(files.back().size());
  }
  return files;
}

}  // namespace IOUtils
