/*
 * Works out template paths that depend on the user or the configuration, lists the templates below
 * a folder, and loads lists of them. The listing functions share one helper, which asks the
 * current world's assets for the files and can drop those in subfolders. Loading first cuts each
 * path down to a resource path, so listed files and absolute paths can be mixed in one call.
 */
#include "figure/paths.h"

#include <algorithm>

#include "data/user.h"
#include "engine/core/world.h"
#include "ui/game.h"
#include "ui/kv_ui_config.h"
#include "ui/ui_manager.h"

namespace App::Paths {

using Engine::Object;

std::string CardsContentPrefab() {
  Ref<Lib::Ui::UiManager> ui = Lib::Ui::UiManager::Current();
  // The checks run from left to right, so Player() is reached only if there is a UI manager with a
  // user. Otherwise the normal layout is used.
  bool hasRandomDecks = ui && ui->Context.User && Player().Data.RandomDecks.Enabled;
  return std::string(MainFrameContentsDir) + (hasRandomDecks ? "CardsContent 4x2" : "CardsContent");
}

std::string VersusWindowPrefab() { return WindowDir + Ui::KvUiConfig::Window::VersusWindow(); }

static std::vector<std::string> ListTemplates(std::string_view folder, SearchOption option) {
  std::vector<std::string> files = Engine::World::Current().Assets.List(folder, ".json");
  if (option == SearchOption::TopDirectoryOnly) {
    // The search starts behind the folder name, so a slash found there means a subfolder. For
    // "Prefabs/Ui/Windows/" it starts at index 19: a file "Shop/Offer.json" below it is dropped,
    // "Offer.json" stays. The folder must end in a slash, or its own separator would be found.
    std::erase_if(files, [&](const std::string& file) { return file.find('/', folder.size()) != std::string::npos; });
  }
  return files;
}

std::vector<std::string> UnitVisualPaths(SearchOption option) { return ListTemplates(UnitVisualDir, option); }
std::vector<std::string> CharacterVisualPaths(SearchOption option) { return ListTemplates(CharacterVisualDir, option); }
std::vector<std::string> UnitPrototypesPaths(SearchOption option) { return ListTemplates(UnitPrototypeDir, option); }
std::vector<std::string> MapRegionsPaths(SearchOption option) { return ListTemplates(MapLeaguesDir, option); }
std::vector<std::string> CharacterPrototypePaths(SearchOption option) {
  return ListTemplates(CharacterPrototypeDir, option);
}
std::vector<std::string> PrefabPaths(SearchOption option) { return ListTemplates("Prefabs/", option); }
std::vector<std::string> EnvLibraryPaths(SearchOption option) { return ListTemplates(EnvLibraryDir, option); }
std::vector<std::string> EffectsPaths(SearchOption option) { return ListTemplates(EffectDir, option); }
std::vector<std::string> WindowPaths(SearchOption option) { return ListTemplates(WindowDir, option); }
std::vector<std::string> MainFrameContentsPaths(SearchOption option) {
  return ListTemplates(MainFrameContentsDir, option);
}
std::vector<std::string> UiScenePaths(SearchOption option) { return ListTemplates(UiSceneDir, option); }

std::vector<std::string> EnvPaths(SearchOption option) {
  std::vector<std::string> files = ListTemplates(EnvDir, option);
  // Tests the bare file name, and case matters. Without a slash, npos + 1 wraps to 0, so the whole
  // string is tested.
  std::erase_if(files, [](const std::string& file) { return !file.substr(file.rfind('/') + 1).starts_with("Env"); });
  return files;
}

// Converts "C:\Game\Resources\Prefabs\Ui\Card.json" to "Prefabs/Ui/Card".
static std::string ResourcePath(std::string file) {
  std::ranges::replace(file, '\\', '/');
  size_t start = file.find("Prefabs");
  if (start != std::string::npos) file.erase(0, start);
  size_t dot = file.rfind('.');
  // Cuts off the extension, but spares a dot in a folder name: "Prefabs/V1.2/Card" stays whole,
  // because a slash follows its last dot.
  if (dot != std::string::npos && file.find('/', dot) == std::string::npos) file.erase(dot);
  return file;
}

std::vector<Ref<Object>> LoadPrefabList(const std::vector<std::string>& files,
                                        const std::function<void(Ref<Object>)>& onPrefabLoaded) {
  std::vector<Ref<Object>> prefabs;
  for (const std::string& file : files) {
    prefabs.push_back(Engine::World::Current().Templates.Load(ResourcePath(file)));
    // Runs before the next file is loaded, and for null results too, so a callback must check its
    // argument.
    if (onPrefabLoaded) onPrefabLoaded(prefabs.back());
  }
  return prefabs;
}

}  // namespace App::Paths
