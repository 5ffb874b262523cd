/*
 * Replaces the loaded asset bundles behind the loading screen and then opens the map. It is a
 * single coroutine whose order matters: users of the old bundles are released first, the download
 * follows, and sounds and map are loaded last, from the new files.
 */
#include "startup/download_assets_scene.h"

#include "battle/view/battle_cache.h"
#include "common/scheduler.h"
#include "common/system_time.h"
#include "engine/system/clock.h"
#include "net/session.h"
#include "res/resource_manager.h"
#include "res/sound_manager.h"
#include "services/analytics_manager.h"
#include "startup/asset_bundles_downloader.h"
#include "ui/game.h"
#include "ui/kv_ui_config.h"
#include "ui/level_loading_visual.h"
#include "ui/ui_manager.h"

namespace App {

using Ui::LevelLoadingVisual;

Engine::Coroutine DownloadAssetsScene::CheckAndDownload() {
  Lib::Ui::UiContext& context = Game();
  context.SoundManager->PlayMusic("MenuMusic");
  LevelLoadingVisual::Show({.TextProgress = true});
  LevelLoadingVisual::SetLoadingBarType(/*downloading*/ true);
  LevelLoadingVisual::SetProgress(0, 0);
  // Gives the loading screen a frame to appear before the unloading starts.
  co_await Engine::NextFrame();

  // Release everything that uses the old bundles, and the bundles themselves.
  Ref<Lib::Res::Ab::AssetBundleManager> bundles = context.ResourceManager->ABundles;
  Vis::BattleCache::ReleaseBattlePoolAndCache();
  bundles->UnloadAllBundles(/*allObjects*/ true);
  AnalyticsManager::Instance().Track(AnalyticsEvent::asset_bundle_fg_download_started);
  double startTime = Engine::Clock::RealSeconds();
  co_await bundles->Get<AssetBundlesDownloader>()->Download();
  Json duration = Json::Object({{"download_duration", Engine::Clock::RealSeconds() - startTime}});
  AnalyticsManager::Instance().Track(AnalyticsEvent::asset_bundle_fg_download_finished, duration);
  LevelLoadingVisual::SetProgress(100, 100);
  co_await Engine::NextFrame();

  // Starts again with no bundles loaded, so that the sound definitions and the map don't reuse
  // objects from before this point.
  bundles->UnloadAllBundles(/*allObjects*/ true);
  context.SoundManager->LoadSoundDef();
  // The callback that hides the loading screen captures nothing and belongs to the session's
  // scheduler, so it runs a second later even if this component is gone.
  context.UiManager->LoadScene(Ui::KvUiConfig::Scene::Map, {.MainFrameSection = "Battle"});
  // Hide the loading screen later, because the map needs a moment to appear.
  context.Session->Services.Scheduler.Add([](int64_t) { LevelLoadingVisual::Hide(); })
      .At(SystemTime::UtcFrameTime + 1)
      .Once();
}

}  // namespace App
