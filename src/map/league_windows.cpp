/*
 * Runs the windows and the animation that mark a new league or chapter. The portal window is
 * driven by animation events and passes the caller's callback on to the chest window, or calls it
 * itself if there is no reward. The introduction shows the next chapter or congratulations, then
 * waits for a tap. The arena window reads the player's current league itself, and LeagueIntro
 * switches the cameras off for as long as it exists.
 */
#include "map/league_windows.h"

#include "base/if_alive.h"
#include "data/data.h"
#include "data/globals.h"
#include "data/user.h"
#include "engine/core/input.h"
#include "engine/core/world.h"
#include "progress/arena_utils.h"
#include "progress/world_map_utils.h"
#include "res/async_resource_factory.h"
#include "res/sound_manager.h"
#include "ui/game.h"
#include "ui/resource_lists.h"
#include "ui/text_ext.h"
#include "ui/ui_manager.h"
#include "ui_common/chest_params.h"
#include "ui_common/ui_message_box.h"

namespace App::Ui {

using Lib::Ui::Translate;

void FinishLeagueRewController::Init(const std::any& param) {
  // The window is meant to outlast a change of scene during the flight.
  DestroyOnSceneLoad = false;
  // Copied into a member, because the portal's events need it long after Init has returned.
  chapterParams = std::any_cast<const FinishChapterParams&>(param);
  WhiteOut->Owner()->SetActive(false);
  // Closing hangs on the white light alone, so the window stays open unless the light has been
  // activated by its event and has played to its end.
  WhiteOut->OnAnimEnd = [this] { Context->WindowManager->CloseWindow(Name()); };
  Portal->OnEventWithIndex = [this](int index) { OnPortalTransitionEvent(index); };
  Context->SoundManager->PlaySfx("PortalFlyThrough");
}

void FinishLeagueRewController::OnPortalTransitionEvent(int index) {
  constexpr int lightAppears = 0, flightEnds = 1;
  // The two events are handled apart: 0 only switches on the light and returns below, 1 ends the
  // flight.
  if (index == lightAppears) WhiteOut->Owner()->SetActive(true);
  if (index != flightEnds) return;
  Portal->Owner()->SetActive(false);
  if (chapterParams.Reward.HasReward()) {
    ChestParams chest;
    // The callback takes one of two ways: with a reward it goes along to the chest window, without
    // one it is called here directly. It is never both passed on and called.
    chest.OnWindowClose = chapterParams.OnWindowClose;
    constexpr int chestStars = 1;
    UiMessageBox::OpenNewChestWindow(chapterParams.Reward, chapterParams.ChestVisual, chestStars, chest);
  } else if (chapterParams.OnWindowClose) {
    chapterParams.OnWindowClose();
  }
}

void LeagueIntroWindowController::Init(const std::any& param) {
  // The parameter is only used within Init, so a reference is enough here.
  const auto& intro = std::any_cast<const LeagueIntroParam&>(param);
  ImgWhiteOut->SetActive(intro.OpenedFromChest);
  LastChapterPanel->SetActive(intro.LastChapter);
  Land->SetActive(!intro.LastChapter);
  // Stays false after the last chapter, which hides the card panel and the unlock text below.
  bool hasHeroes = false;
  if (intro.LastChapter) {
    Title->SetText(Translate("STR_CONGRATULATIONS"));
    LandName->SetText("");
    LeagueName->SetText("");
  } else {
    // The parameter brings only the league's name; the chapter number comes from the player's
    // progress.
    int chapter = Map::WorldMapUtils::GetCurrentLeague();
    ShowLand(chapter);
    LeagueName->SetText(intro.LeagueName);
    const std::vector<Ref<CardController>>& heroes = CardPanel->Show(chapter);
    // The list belongs to CardPanel and is valid until its next Show, so the cards are adjusted
    // right away.
    for (const Ref<CardController>& hero : heroes) hero->View->ShowEnergyEgg(false);
    hasHeroes = !heroes.empty();
  }
  NextLeagueUnlock->SetText(hasHeroes ? Translate("STR_NEXT_CHAPTER_UNLOCKED") : "");
  CardPanel->Owner()->SetActive(hasHeroes);
  Engine::Run(this, WaitForTouch());
}

void LeagueIntroWindowController::ShowLand(int chapter) {
  LandName->SetText(Map::WorldMapUtils::GetLeagueName(chapter));
  // The chapter counts from 1, the list from 0. A chapter outside the list throws.
  const std::string& icon = Player().Data.MapLeagueRewards.at(size_t(chapter - 1)).Icon;
  auto show = [this](Ref<const Engine::Sprite> image) {
    ImgLand->SetSprite(image);
    ImgLand->SetEnabled(bool(image));  // Without an image, the rays behind it stay visible.
  };
  // Must come before the request: if the answer came at once, switching off afterwards would hide
  // the new image.
  ImgLand->SetEnabled(false);
  Context->AsyncFactory->GetEpisodeIntro(icon, icon + "_intro", IfAlive(this, show), ImgLand);
}

Engine::Coroutine LeagueIntroWindowController::WaitForTouch() {
  TapToContinue->SetEnabled(false);
  co_await Engine::Seconds(TimeToTapAppears);
  // Input is first looked at after the delay, so a tap during the first seconds doesn't close the
  // window before it can be read.
  TapToContinue->SetEnabled(true);
  while (!Engine::Input.WasReleased()) co_await Engine::NextFrame();
  Context->WindowManager->CloseWindow(Name());
}

void LeagueTransitionController::Created() {
  WindowController::Created();
  DestroyOnSceneLoad = false;
  BtnOk->Clicked.Add(this, [this] { Context->WindowManager->CloseWindow(Name()); });
}

// Takes no parameter; league and icon follow from the player's current arena league.
void LeagueTransitionController::Init(const std::any&) {
  constexpr std::string_view arena = Db::Globals::FIRST_ARENA;
  const Db::LeagueDefinition& league =
      ArenaUtils::GetLeaguesDefinition(arena).at(size_t(ArenaUtils::GetCurrentLeagueIndex(arena)));
  Subtitle->SetText(Translate("STR_ARENA_TIER_UP_TITLE", {{"leagueName", Translate(league.LeagueName)}}));
  ImgLeagueIcon->SetSprite(Context->UiManager->Resources->GetSprite("pvp_leagues", "league_" + league.League));
  Context->SoundManager->PlaySfx("Promotion");
}

void LeagueIntro::Created() {
  Engine::World& world = Engine::World::Current();
  Ref<Engine::Object> cameraObject = world.FindTagged("MainCamera");
  // Either camera may be missing. Both are kept in members, since Destroyed has to switch the same
  // ones on again.
  mainCamera = cameraObject ? cameraObject->Get<Engine::Camera>() : nullptr;
  uiCamera = world.FindTagged("UiCamera");
  // The animation fills the screen, so nothing else has to be drawn until it ends.
  if (mainCamera) mainCamera->SetEnabled(false);
  // Here the whole object is switched off, while of the main camera only the component is.
  if (uiCamera) uiCamera->SetActive(false);
  Engine::Run(this, WaitForFinish());
}

Engine::Coroutine LeagueIntro::WaitForFinish() {
  // Reads the length of the animator's current state once, at the start, so an animator must lie
  // on this object.
  co_await Engine::Seconds(Get<Engine::Animator>()->State().Length);
  Owner()->Destroy();
}

void LeagueIntro::Destroyed() {
  // Done here and not at the end of the wait, so that the cameras also return if the object is
  // destroyed early. Each is checked, as it may be gone by then.
  if (mainCamera) mainCamera->SetEnabled(true);
  if (uiCamera) uiCamera->SetActive(true);
}

}  // namespace App::Ui
