/*
 * Keeps an index of the game's files and in-memory texts, and creates assets from them on demand.
 * AddFolder and AddText fill the index, Read and its relatives query it by path plus extension,
 * and Load runs the loader registered for a kind and keeps the result. Adding an entry later
 * doesn't affect assets that are already loaded.
 */
#include "engine/core/assets.h"

#include <algorithm>
#include <fstream>
#include <sstream>

#include "base/error.h"

namespace Engine {

namespace fs = std::filesystem;

// Keys are relative to the folder, with forward slashes and the extension, such as
// "Animations/Window.json". An entry with the same key is replaced, so the last one added wins.
void Assets::AddFolder(const fs::path& folder) {
  for (const fs::directory_entry& entry : fs::recursive_directory_iterator(folder)) {
    if (entry.is_regular_file())
      entries[entry.path().lexically_relative(folder).generic_string()] = {entry.path(), /*text*/ nullptr};
  }
}

void Assets::AddText(std::string_view path, std::string text) {
  entries[std::string(path)] = {{}, std::make_shared<const std::string>(std::move(text))};
}

Asset* Assets::Load(std::string_view path, std::type_index kind) {
  if (auto found = loadedAssets.find(KeyView{kind, path}); found != loadedAssets.end()) return found->second.get();
  auto loader = loaders.find(kind);
  if (loader == loaders.end()) return nullptr;
  Key key{kind, std::string(path)};
  std::unique_ptr<Asset> asset = loader->second(key.path);
  if (!asset) return nullptr;
  // Set only after the loader has returned, so loaders must use the path they are given.
  asset->Path = path;
  return (loadedAssets[std::move(key)] = std::move(asset)).get();
}

Json Assets::ReadRecordFile(const std::string& path, std::string_view kind) const {
  if (!Has(path, ".json")) return {};
  Json text = Json::Parse(Read(path, ".json"), path);
  if (!text["kind"].IsText() || text["kind"].RawText() != kind) return {};
  text.Remove("kind");
  return text;
}

// Placeholders are kept apart from loaded assets, so Load never returns one. Each is created once
// per kind and path.
Asset* Assets::Placeholder(std::string_view path, std::type_index kind) {
  auto factory = placeholderFactories.find(kind);
  if (factory == placeholderFactories.end()) return nullptr;
  std::unique_ptr<Asset>& asset = placeholders[Key{kind, std::string(path)}];
  if (!asset) {
    asset = factory->second(std::string(path));
    asset->Path = path;
  }
  return asset.get();
}

bool Assets::Has(std::string_view path, std::string_view extension) const {
  return entries.contains(std::string(path).append(extension));
}

std::string Assets::Read(std::string_view path, std::string_view extension) const {
  auto found = entries.find(std::string(path).append(extension));
  if (found == entries.end()) throw Error("there is no file " + std::string(path).append(extension));
  if (found->second.text) return *found->second.text;
  std::ifstream file(found->second.file, std::ios::binary);
  std::ostringstream text;
  bool isComplete = bool(text << file.rdbuf()) || file.peek() == EOF;  // The first condition is false for empty files.
  if (!isComplete) throw Error("can't read " + found->second.file.string());
  return text.str();
}

// The result is also empty for entries added with AddText, which have no file.
fs::path Assets::File(std::string_view path, std::string_view extension) const {
  auto found = entries.find(std::string(path).append(extension));
  return found == entries.end() ? fs::path() : found->second.file;
}

std::vector<std::string> Assets::List(std::string_view folder, std::string_view extension) const {
  std::vector<std::string> paths;
  for (const auto& [path, entry] : entries) {
    // A plain prefix test: "Animations/Win" also matches "Animations/Window.json", so end a
    // folder's name with a slash.
    if (path.starts_with(folder) && path.ends_with(extension))
      paths.push_back(path.substr(0, path.size() - extension.size()));
  }
  std::ranges::sort(paths);
  return paths;
}

}  // namespace Engine
