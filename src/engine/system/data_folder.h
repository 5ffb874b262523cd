#pragma once

#include <cstdint>
#include <filesystem>
#include <optional>
#include <string>
#include <string_view>

namespace Engine {

// The folder where the game saves files on this device. File names can include subfolders. Some names come from a
// server, so names that point outside the folder are rejected with an Error, to prevent path traversal.
class DataFolder {
public:
  explicit DataFolder(std::filesystem::path root);
  static std::filesystem::path DefaultPath();  // Used if no other folder is given.

  // Returns nullopt if the file is empty or can't be read.
  std::optional<std::string> Read(std::string_view name) const;
  // Replaces the file atomically: if the game crashes, the old file remains intact. After a power cut, however, the
  // file can be empty.
  void Write(std::string_view name, std::string_view content);
  // Like Write, but waits until the data has reached the disk, so that a power cut can't damage the file.
  void WriteSynced(std::string_view name, std::string_view content);
  // Like WriteSynced, but only the file's owner can read it.
  void WritePrivate(std::string_view name, std::string_view content);
  void AppendPrivate(std::string_view name, std::string_view content);
  // Renames the file to "name.unreadable", which doesn't need any disk space. No-op if there is no such file.
  void Quarantine(std::string_view name);
  void Delete(std::string_view name);
  std::filesystem::path PathOf(std::string_view name) const;
  uintmax_t FreeBytes() const;  // The free space on the folder's disk. Very large if it can't be determined.

private:
  std::filesystem::path root;
};

}  // namespace Engine
