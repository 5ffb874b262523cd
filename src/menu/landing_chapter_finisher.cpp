#include "menu/landing_chapter_finisher.h"

#include "data/user.h"
#include "engine/core/templates.h"
#include "engine/core/world.h"
#include "engine/system/settings.h"
#include "map/world_map.h"
#include "menu/landing_controller.h"
#include "res/sound_manager.h"
#include "ui/game.h"
#include "ui/kv_ui_config.h"
#include "ui/ui_manager.h"
#include "ui_common/input_lock.h"

namespace App::Ui {

using Lib::Ui::UiManager;
static constexpr auto Key = KvUiConfig::DataKey::LastAnimFinshedChapter;

static int GetFinishedChapterCount() { return Player().Profile.Progress.LeaguesFinished; }
static void PlaySfx(std::string_view name) { Game().SoundManager->PlaySfx(name); }

int LandingChapterFinisher::GetLastFinishedChapter() {
  Engine::Settings& settings = *Game().DataSaver;
  // On a new device, there is no animation for chapters that are already finished.
  if (!settings.HasKey(Key)) settings.Save(Key, GetFinishedChapterCount());
  return settings.GetInt(Key);
}

void LandingChapterFinisher::CheckFinishedChapters() {
  int lastAnimatedChapter = GetLastFinishedChapter();
  int lastFinishedChapter = GetFinishedChapterCount();
  bool hasNewChapter = lastFinishedChapter > lastAnimatedChapter && landing.GetLeagueItem(lastFinishedChapter);
  if (IsPlaying || !hasNewChapter) return;
  IsPlaying = true;
  // Runs on the UiManager, because the animation continues after the player has left the page.
  Engine::Run(UiManager::Current(), PlayFinishChapterAnim(&landing, lastFinishedChapter));
}

// Shows the finished chapter once more, then unlocks the next one and opens the map.
Engine::Coroutine LandingChapterFinisher::PlayFinishChapterAnim(Ref<LandingController> page, int chapter) {
  InputLock inputLock("LandingChapterFinisher");
  Ref<LandingLeagueItem> finishedItem = page->GetLeagueItem(chapter);
  Ref<LandingLeagueItem> nextItem = page->GetLeagueItem(chapter + 1);
  finishedItem->Owner()->SetSiblingIndex(0);  // Usually, finished chapters are listed last.
  finishedItem->SetCompletingState();
  if (nextItem) {
    nextItem->SetLockState();
    nextItem->ShowInfoButton(false);
  }
  page->ScrollToItem(*finishedItem, 0);
  co_await Engine::Seconds(0.7F);

  Ref<Engine::Object> unlockEffect =
      nextItem ? Engine::Instantiate(page->ChapterUnlockEffect, page->Owner()->Parent()) : nullptr;
  if (unlockEffect) unlockEffect->SetActive(false);
  if (finishedItem && finishedItem->Owner()->IsActive()) finishedItem->PlayFinishedAnim();
  co_await Engine::Seconds(1);

  // The page and its tiles still exist after each pause, because the lobby keeps its pages until the game restarts. A
  // restart cancels this animation.
  if (nextItem && page) {
    page->ScrollToItem(*nextItem, 1);
    co_await Engine::Seconds(1);

    unlockEffect->SetPosition(nextItem->GetContentPosition());
    unlockEffect->SetActive(true);
    PlaySfx("LightBallEffect");
    co_await Engine::Seconds(1.5F);

    PlaySfx("ChestOpen");
    nextItem->SetUnlockingState();
    co_await Engine::Seconds(2);

    unlockEffect->Get<Engine::Animator>()->Trigger("Zoom");
    co_await Engine::Seconds(1);

    PlaySfx("PortalFlyThrough");
    co_await Engine::Seconds(1.1F);

    Game().DataSaver->Save(Key, chapter);
    auto map = Engine::World::Current().Get<Map::WorldMap>();
    // ClickAction opens a chapter on the map. Open the finished chapter, and let the map move on to the next one. If
    // the map hasn't been shown before, open the next chapter directly.
    if (map && map->Initialized()) {
      constexpr bool instant = false;
      finishedItem->ClickAction();
      map->AnimateToNextRegion(instant);
    } else {
      nextItem->ClickAction();
    }
    co_await Engine::Seconds(3);
  }

  if (unlockEffect) unlockEffect->Destroy();
  if (nextItem) {  // The last chapter keeps the tick that is shown at the end of the animation.
    finishedItem->EndFinishedAnim();
    nextItem->ShowInfoButton(true);
  }
  if (page) page->ChapterFinisher().IsPlaying = false;
}

}  // namespace App::Ui
