#pragma once

#include <filesystem>
#include <optional>
#include <string>
#include <string_view>

namespace Engine {

// Where the game keeps its files on this device. Names may lead into folders below it, never out of it: that is an
// Error, since some come from a server.
class DataFolder {
public:
  explicit DataFolder(std::filesystem::path root);
  static std::filesystem::path DefaultPath();  // Where it lies unless somebody says otherwise.

  std::optional<std::string> Read(std::string_view name) const;  // None when it can't be read for any reason.
  void Write(std::string_view name, std::string_view content);   // Whoever dies meanwhile leaves the old file whole.
  void WritePrivate(std::string_view name, std::string_view content);  // For its owner's eyes only.
  void AppendPrivate(std::string_view name, std::string_view content);
  // As "name.unreadable", which takes no room. Nothing when there is no such file.
  void Quarantine(std::string_view name);
  void Delete(std::string_view name);
  std::filesystem::path PathOf(std::string_view name) const;

private:
  std::filesystem::path root;
};

}  // namespace Engine
