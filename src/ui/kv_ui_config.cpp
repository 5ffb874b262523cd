#include "ui/kv_ui_config.h"

#include "data/battle_rules.h"
#include "data/custom_settings.h"
#include "data/user.h"
#include "engine/core/world.h"
#include "ui/game.h"
#include "ui/main_frame.h"
#include "ui/relative_order.h"
#include "ui/resource_lists.h"
#include "ui/ui_manager.h"

namespace App::Ui::KvUiConfig {

using Engine::ClassOf;
using Lib::Ui::UiManager;

Lib::Ui::UiConfig Create() {
  Lib::Ui::UiConfig config;
  config.StateMachinesBehavs = {
      {.StateName = Scene::Intro, .SceneUi = "UiSceneIntro"},
      {.StateName = Scene::Loading, .SceneUi = "UiSceneLoading", .ShowMainFrame = false},
      {.StateName = Scene::Game,
       .SceneUi = "UiSceneGame",
       .LoadingSceneFlag = true,
       .StopMusicOnLeave = true,
       .DestroyMainFrame = true},
      {.StateName = Scene::GameRandomDeck,
       .SceneUi = "UiSceneGameRandomDeck",
       .LoadingSceneFlag = true,
       .StopMusicOnLeave = true,
       .DestroyMainFrame = true},
      {.StateName = Scene::Map, .SceneUi = "UiSceneMap", .MusicName = "MenuMusic"},
      {.StateName = Scene::Restart, .StopMusicOnLeave = true, .ShowMainFrame = false},
      {.StateName = Scene::DownloadAssets, .MusicName = "MenuMusic", .ShowMainFrame = false},
      {.StateName = Scene::ResTest, .ShowMainFrame = false},
  };
  config.CompFactories = {
      {&ClassOf<Lib::Ui::MainFrameController>(), {"Prefabs/Ui/Components/Menu/MainFrame/", "MainFrame"}},
      {&ClassOf<Lib::Ui::MainFrameMiddleController>(), {"Prefabs/Ui/Components/Menu/MainFrame/", ""}},
  };
  config.CustomWindowOpenInit = [](Lib::Ui::WindowController& window) {
    for (const auto& canvas :
         window.Owner()->FindAllInChildren<Lib::Vis::RelativeParentCanvasOrder>(Engine::Include::Inactive))
      canvas->InitCanvases();
    for (const auto& particles :
         window.Owner()->FindAllInChildren<Lib::Vis::CanvasParticleSorting>(Engine::Include::Inactive))
      particles->InitSortingOrder();
  };
  if (Ref<Engine::Object> resources = Engine::World::Current().Templates.Load("Prefabs/Ui/UiResources")) {
    config.Resources = resources->Get<Lib::Ui::ResourceLists>();
  }
  return config;
}

static const Db::Data* GameData() {
  Ref<UiManager> ui = UiManager::Current();
  return ui && ui->Context.User ? &Player().Data : nullptr;
}

std::string Window::VersusWindow() {
  const Db::Data* data = GameData();
  return data && data->RandomDecks.Enabled ? "VersusWindow 4x2" : "VersusWindow 3x2";
}

std::string Window::PostBattleWindow() {
  const Db::Data* data = GameData();
  const Db::CustomSettings* settings = data ? data->CustomSettings.Find("default") : nullptr;
  bool hasEggs = settings && settings->BattleEggs && settings->BattleEggs->Enabled;
  return hasEggs ? "PostBattleWindow" : "PostBattleWindowNoEggs";
}

}  // namespace App::Ui::KvUiConfig

namespace App::Ui::SceneUtils {

using Lib::Ui::UiManager;
namespace Transition = KvUiConfig::Transition;

static void CloseWindow(const std::string& window) { UiManager::Current()->WindowManager.CloseWindow(window); }

void LoadSceneWithSplash(std::string sectionId, bool skipFade) {
  UiManager::Current()->LoadScene(
      KvUiConfig::Scene::Map,
      {.UsedTransition = {{Transition::LoadingWithSplash, skipFade}}, .MainFrameSection = std::move(sectionId)});
}

static void LoadTransparent(std::string sectionId, std::string closeWindowId, bool skipFade,
                            std::optional<LoadSceneParam::WindowToOpen> window) {
  UiManager::Current()->LoadScene(KvUiConfig::Scene::Map,
                                  {.OnFinished = [closeWindowId] { CloseWindow(closeWindowId); },
                                   .UsedTransition = {{Transition::LoadingTransparent, skipFade}},
                                   .MainFrameSection = std::move(sectionId),
                                   .OpenWindow = std::move(window)});
}

void LoadSceneTransparent(std::string sectionId, std::string closeWindowId, bool skipFade) {
  LoadTransparent(std::move(sectionId), std::move(closeWindowId), skipFade, {});
}

void LoadSceneTransparentWithWindow(std::string sectionId, std::string closeWindowId, bool skipFade,
                                    LoadSceneParam::WindowToOpen windowToOpen) {
  LoadTransparent(std::move(sectionId), std::move(closeWindowId), skipFade, std::move(windowToOpen));
}

void LoadSceneSplashWithWindow(std::string sectionId, std::string closeWindowId, bool skipFade,
                               LoadSceneParam::WindowToOpen windowToOpen) {
  CloseWindow(closeWindowId);
  UiManager::Current()->LoadScene(KvUiConfig::Scene::Map,
                                  {.UsedTransition = {{Transition::LoadingWithSplash, skipFade}},
                                   .MainFrameSection = std::move(sectionId),
                                   .OpenWindow = std::move(windowToOpen)});
}

// Loads the scene that downloads additional content. Called by the chest window, which stays open until that scene is
// visible.
void LoadAssetBundlesDownload() {
  UiManager::Current()->LoadScene(KvUiConfig::Scene::DownloadAssets,
                                  {.OnFinished = [] { CloseWindow(KvUiConfig::Window::ChestRewardWindow); },
                                   .UsedTransition = {{Transition::FadeInFadeOut, false}}});
}

}  // namespace App::Ui::SceneUtils
