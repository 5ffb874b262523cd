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
  bool hasRandomDecks = ui && ui->Context.User && Player().Data.RandomDecks.Enabled;
  return std::string(MainFrameContentsDir) + (hasRandomDecks ? "CardsContent 4x2" : "CardsContent");
}

std::string VersusWindowPrefab() { return WindowDir + Ui::KvUiConfig::Window::VersusWindow(); }

static std::vector<std::string> Files(std::string_view folder, SearchOption option) {
  std::vector<std::string> files = Engine::World::Current().Assets.List(folder, ".json");
  if (option == SearchOption::TopDirectoryOnly) {
    std::erase_if(files, [&](const std::string& file) { return file.find('/', folder.size()) != std::string::npos; });
  }
  return files;
}

std::vector<std::string> UnitVisualPaths(SearchOption option) { return Files(UnitVisualDir, option); }
std::vector<std::string> CharacterVisualPaths(SearchOption option) { return Files(CharacterVisualDir, option); }
std::vector<std::string> UnitPrototypesPaths(SearchOption option) { return Files(UnitPrototypeDir, option); }
std::vector<std::string> MapRegionsPaths(SearchOption option) { return Files(MapLeaguesDir, option); }
std::vector<std::string> CharacterPrototypePaths(SearchOption option) { return Files(CharacterPrototypeDir, option); }
std::vector<std::string> PrefabPaths(SearchOption option) { return Files("Prefabs/", option); }
std::vector<std::string> EnvLibraryPaths(SearchOption option) { return Files(EnvLibraryDir, option); }
std::vector<std::string> EffectsPaths(SearchOption option) { return Files(EffectDir, option); }
std::vector<std::string> WindowPaths(SearchOption option) { return Files(WindowDir, option); }
std::vector<std::string> MainFrameContentsPaths(SearchOption option) { return Files(MainFrameContentsDir, option); }
std::vector<std::string> UiScenePaths(SearchOption option) { return Files(UiSceneDir, option); }

std::vector<std::string> EnvPaths(SearchOption option) {
  std::vector<std::string> files = Files(EnvDir, option);
  std::erase_if(files, [](const std::string& file) { return !file.substr(file.rfind('/') + 1).starts_with("Env"); });
  return files;
}

// Converts "C:\Game\Resources\Prefabs\Ui\Card.json" to "Prefabs/Ui/Card".
static std::string ResourcePath(std::string file) {
  std::ranges::replace(file, '\\', '/');
  size_t from = file.find("Prefabs");
  if (from != std::string::npos) file.erase(0, from);
  size_t dot = file.rfind('.');
  if (dot != std::string::npos && file.find('/', dot) == std::string::npos) file.erase(dot);
  return file;
}

std::vector<Ref<Object>> LoadPrefabList(const std::vector<std::string>& files,
                                        const std::function<void(Ref<Object>)>& onPrefabLoaded) {
  std::vector<Ref<Object>> loaded;
  for (const std::string& file : files) {
    loaded.push_back(Engine::World::Current().Templates.Load(ResourcePath(file)));
    if (onPrefabLoaded) onPrefabLoaded(loaded.back());
  }
  return loaded;
}

}  // namespace App::Paths
