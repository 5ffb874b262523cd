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

static int FinishedChapters() { return Player().Profile.Progress.LeaguesFinished; }
static void PlaySfx(std::string_view name) { Game().SoundManager->PlaySfx(name); }

int LandingChapterFinisher::GetLastFinishedChapter() {
  Engine::Settings& saved = *Game().DataSaver;
  if (!saved.HasKey(Key)) saved.Save(Key, FinishedChapters());
  return saved.GetInt(Key);
}

void LandingChapterFinisher::CheckFinishedChapters() {
  int lastAnimated = GetLastFinishedChapter(), chapter = FinishedChapters();
  if (IsPlaying || lastAnimated >= chapter || !landing.GetLeagueItem(chapter)) return;
  IsPlaying = true;
  // Runs on the UiManager, because the animation continues after the player has left the page.
  Engine::Run(UiManager::Current(), PlayFinishChapterAnim(&landing, chapter));
}

// Shows the finished chapter once more, then unlocks the next one and opens the map.
Engine::Coroutine LandingChapterFinisher::PlayFinishChapterAnim(Ref<LandingController> page, int chapter) {
  InputLock inputLock("LandingChapterFinisher");
  Ref<LandingLeagueItem> finished = page->GetLeagueItem(chapter), next = page->GetLeagueItem(chapter + 1);
  finished->Owner()->SetSiblingIndex(0);
  finished->SetCompletingState();
  if (next) {
    next->SetLockState();
    next->ShowInfoButton(false);
  }
  page->ScrollToItem(*finished, 0);
  co_await Engine::Seconds(0.7F);

  Ref<Engine::Object> unlockEffect =
      next ? Engine::Instantiate(page->ChapterUnlockEffect, page->Owner()->Parent()) : nullptr;
  if (unlockEffect) unlockEffect->SetActive(false);
  if (finished && finished->Owner()->IsActive()) finished->PlayFinishedAnim();
  co_await Engine::Seconds(1);

  if (next && page) {
    page->ScrollToItem(*next, 1);
    co_await Engine::Seconds(1);

    unlockEffect->SetPosition(next->GetContentPosition());
    unlockEffect->SetActive(true);
    PlaySfx("LightBallEffect");
    co_await Engine::Seconds(1.5F);

    PlaySfx("ChestOpen");
    next->SetUnlockingState();
    co_await Engine::Seconds(2);

    unlockEffect->Get<Engine::Animator>()->Trigger("Zoom");
    co_await Engine::Seconds(1);

    PlaySfx("PortalFlyThrough");
    co_await Engine::Seconds(1.1F);

    Game().DataSaver->Save(Key, chapter);
    auto map = Engine::World::Current().Get<Map::WorldMap>();
    if (map && map->Initialized()) {
      finished->ClickAction();
      map->AnimateToNextRegion(false);
    } else {
      next->ClickAction();
    }
    co_await Engine::Seconds(3);
  }

  if (unlockEffect) unlockEffect->Destroy();
  if (finished) finished->EndFinishedAnim();
  if (next) next->ShowInfoButton(true);
  if (page) page->ChapterFinisher().IsPlaying = false;
}

}  // namespace App::Ui
