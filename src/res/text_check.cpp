#include "res/text_check.h"

#include <fmt/format.h>

#include <functional>
#include <map>

#include "base/json.h"
#include "engine/canvas/image.h"
#include "engine/canvas/label.h"
#include "engine/canvas/styles.h"

namespace Lib::Res {
namespace {

constexpr std::string_view TextsFolder = "texts/";

// Maps each language to its text keys, and each key to the file that contains it.
using Languages = std::map<std::string, std::map<std::string, std::string>>;

Languages ReadLanguages(const Engine::Assets& assets) {
  Languages languages;
  for (const std::string& path : assets.List(TextsFolder, ".json")) {
    size_t nameStart = TextsFolder.size(), nameEnd = path.find('/', nameStart);  // As in "texts/German/shop".
    std::string language = path.substr(nameStart, nameEnd - nameStart);
    for (auto [key, text] : Json::Parse(assets.Read(path, ".json"), path)) {
      if (!text.RawText().empty()) languages[language].emplace(key, path);
    }
  }
  return languages;
}

std::vector<std::string> TemplatePaths(const Engine::Assets& assets) {
  std::vector<std::string> paths;
  for (const char* folder : {"Prefabs/", "Widgets/", "Scenes/"}) {
    for (std::string& path : assets.List(folder, ".json")) paths.push_back(std::move(path));
  }
  return paths;
}

void ForEachTextKey(JsonView json, const std::function<void(std::string_view key)>& onKey) {
  if (json.IsText() && json.RawText().starts_with("STR_")) onKey(json.RawText());
  for (auto [name, value] : json) ForEachTextKey(value, onKey);
}

}  // namespace

std::vector<std::string> CheckTexts(const Engine::Assets& assets) {
  std::vector<std::string> problems;
  Languages languages = ReadLanguages(assets);
  std::map<std::string, std::string> keyPaths;  // The keys of all languages, each with a file that contains it.
  for (const auto& [language, keys] : languages) keyPaths.insert(keys.begin(), keys.end());

  for (const auto& [language, keys] : languages) {
    // Players see this name when they choose a language.
    if (std::string name = "STR_LANGUAGE_" + language; !keyPaths.contains(name))
      problems.push_back(fmt::format("{}{}: there is no text {}", TextsFolder, language, name));
    // Ignore translations that have only just been started. Their missing texts are shown in English.
    if (keys.size() < keyPaths.size() / 2) continue;
    for (const auto& [key, path] : keyPaths) {
      if (!keys.contains(key)) problems.push_back(fmt::format("{}: {} has no text in {}", path, key, language));
    }
  }
  std::vector<std::string> filesWithTexts = TemplatePaths(assets);
  for (const char* list : {"Data/news", "Data/packs"}) {  // The local server sends these texts to players.
    if (assets.Has(list, ".json")) filesWithTexts.push_back(list);
  }
  for (const std::string& path : filesWithTexts) {
    ForEachTextKey(Json::Parse(assets.Read(path, ".json"), path), [&](std::string_view key) {
      if (!keyPaths.contains(std::string(key))) problems.push_back(fmt::format("{}: there is no text {}", path, key));
    });
  }
  return problems;
}

std::vector<std::string> CheckStyles(Engine::World& world) {
  std::vector<std::string> problems;
  for (const std::string& path : TemplatePaths(world.Assets)) {
    Ref<Engine::Object> root = world.Templates.Load(path);
    if (!root) continue;
    auto checkStyle = [&](const auto& graphic, auto findStyle) {
      try {
        findStyle();  // Throws an Error if the style doesn't exist.
      } catch (Error& error) {
        problems.push_back(fmt::format("{}: {}: {}", path, graphic->Owner()->Path(), error.what()));
      }
    };
    for (const Ref<Engine::Label>& label : root->FindAllInChildren<Engine::Label>(Engine::Include::Inactive))
      checkStyle(label, [&] { label->UsedFont(); });
    for (const Ref<Engine::Image>& image : root->FindAllInChildren<Engine::Image>(Engine::Include::Inactive)) {
      if (!image->Style().empty()) checkStyle(image, [&] { Engine::Styles::Instance().FindBoxStyle(image->Style()); });
    }
  }
  return problems;
}

}  // namespace Lib::Res
