/*
 * Draws the tiles of the lobby's home page from their models. A chapter or arena tile changes only
 * when one of its methods is called, while an event tile also listens to its model and updates its
 * countdown in every frame. The tiles share the click handling, button names and locked look of
 * the base class.
 */
#include "menu/landing_items.h"

#include "common/experimentation.h"
#include "data/user.h"
#include "res/sound_manager.h"
#include "ui/game.h"
#include "ui/resource_lists.h"
#include "ui/text_ext.h"
#include "ui/ui_manager.h"
#include "ui_common/text_utils.h"
#include "ui_common/time_utils.h"

namespace App::Ui {

using Lib::Ui::Translate;
using Lib::Ui::UiManager;

static bool HasChapterInfo() {
  const Ref<Usr::User>& player = Game().User;
  return player && player->HasFeature(Experimentation::LandingChapterInfo);
}

// The handlers look up the actions at the time of the click, so these can be assigned or replaced
// after creation. A click without an action does nothing.
void LandingItem::Created() {
  MainButton->Clicked.Add(this, [this] {
    if (ClickAction) ClickAction();
  });
  if (!InfoButton) return;
  InfoButton->Clicked.Add(this, [this] {
    if (InfoClickAction) InfoClickAction();
  });
  ShowInfoButton(HasChapterInfo());
}

void LandingItem::SetId(const std::string& newId) {
  id = newId;
  MainButton->SetName("BtnLanding_" + id);
  if (InfoButton) InfoButton->SetName("BtnInfo_" + id);
}

// The feature check has the last word: even ShowInfoButton(true) leaves the button hidden for a
// player without the feature.
void LandingItem::ShowInfoButton(bool isVisible) {
  if (InfoButton) InfoButton->Owner()->SetActive(isVisible && HasChapterInfo());
}

void LandingItem::SetLocked(bool isLocked) {
  if (LockIcon) LockIcon->SetActive(isLocked);
  if (!MainImage) return;
  // A null material removes the greyscale again, so a tile can be unlocked without being
  // recreated.
  MainImage->SetMaterial(isLocked ? UiManager::Current()->Resources->GetSharedMaterial("UiGrayscale") : nullptr);
  constexpr ::Color violet = {0.62F, 0.58F, 0.82F, 1};  // Tints the grey image.
  MainImage->Color = isLocked ? violet : ::Color();
}

void LandingLeagueItem::Refresh(const LandingModel::LeagueModel& model) {
  // Must be stored first, because Show reads the names and mission counts from Model.
  Model = model;
  Show(Model.IsActive(), !Model.Unlocked, Model.Finished);
}

// Takes the state as parameters instead of reading it from Model, so that the finishing animation
// can show states that differ from the real one. The next Refresh replaces them.
void LandingLeagueItem::Show(bool isActive, bool isLocked, bool isFinished) {
  const Lib::Ui::ResourceLists& resources = *UiManager::Current()->Resources;
  TitleText->SetText(Model.Name);
  OtherTitleText->SetText(Model.Name);
  ActiveChapter->SetActive(isActive);
  if (isActive) Summoner->ShowPlayer();
  OtherChapter->SetActive(!isActive);
  CompletedText->SetActive(isFinished);
  MainImage->SetSprite(resources.GetSprite("landing", isActive ? Model.ImageName : Model.ImageName + "_far"));
  MissionRangeText->SetText(std::to_string(Model.FinishedMission) + "/" + std::to_string(Model.EndMission));
  // Winning 3 of 12 missions shows "3/12" and fills a quarter of the bar. Without missions, the
  // check avoids a division by zero.
  MissionRangeFill->SetFill(Model.EndMission > 0 ? float(Model.FinishedMission) / float(Model.EndMission) : 0);
  SetLocked(isLocked);
  const char* otherStyle = isLocked ? "tile grey" : "tile blue";
  PnlContent->Get<Engine::Image>()->SetStyle(isActive ? "tile gold" : otherStyle);
  Get<Engine::Rectangle>()->SetSize(isActive ? ActiveSize : OtherSize);
}

// Shows the chapter as it was just before it was finished. Its mission count is no longer available, but the progress
// bar is full, because all missions have been won.
void LandingLeagueItem::SetCompletingState() {
  constexpr bool isActive = true, isLocked = false, isFinished = false;
  Show(isActive, isLocked, isFinished);
  // These lines must follow Show, which writes the model's count and progress.
  MissionRangeText->SetText("");
  MissionRangeFill->SetFill(1);
  EndFinishedAnim();  // The last chapter still has the tick from the previous visit.
}

void LandingLeagueItem::PlayFinishedAnim() {
  // EndFinishedAnim deactivates this object, so it has to be activated again before the trigger.
  FinishAnimator->Owner()->SetActive(true);
  FinishAnimator->Trigger("Finish");
  Lib::Snd::SoundManager::Current()->PlaySfx("ChestImpact");
}

void LandingArenaItem::Refresh(const LandingModel::ArenaModel& model) {
  Model = model;
  OnLanguageChanged();
  SetLocked(!Model.Unlocked);
}

void LandingArenaItem::OnLanguageChanged() { TitleText->SetText(Translate(Model.ArenaName)); }

void LandingEventItem::Refresh(const EventModelPtr& model) {
  // Unsubscribes from the previous model first, so that refreshing with the same one doesn't
  // register the handler twice.
  if (Model) Model->OnUpdate.Remove<&LandingEventItem::OnModelChanged>(this);
  Model = model;
  Model->OnUpdate.Add<&LandingEventItem::OnModelChanged>(this);
  TitleText->SetText(Translate(Model->Data().Name));
  CountdownText->SetText("");
  StartsInText->SetText("");
  PnlRibbon->SetActive(Model->Active().Status == EventModel::Status::WAITING);
  // Shows the portal if the image can't be loaded.
  auto setPortalVisible = [panel = PnlPortal](bool isVisible) {
    if (panel) panel->SetActive(isVisible);
  };
  const std::string& icon = Model->Data().Icon;
  // An icon "dragon" becomes "dragon_landing". If the name contains a dot, the addition goes
  // before the suffix instead.
  std::string imageName =
      icon.find('.') == std::string::npos ? icon + "_landing" : TextUtils::InsertBeforeSuffix("_landing", icon);
  Picture->Show(
      "LiveOpsEvents", imageName, [setPortalVisible] { setPortalVisible(false); },
      [setPortalVisible] { setPortalVisible(true); });
}

void LandingEventItem::Frame() {
  if (!Model) return;
  float secondsToStart = Model->GetTimeLeftToStart();
  if (secondsToStart > 0) {
    wasInWaitingState = true;
    Countdown->SetActive(false);
    return StartsInText->SetText(TimeUtils::FormatTime(secondsToStart, TimeUtils::TimeMode::DD_HH_MM_SS));
  }
  // Hides the ribbon once, when the countdown to the start runs out, without waiting for another
  // Refresh.
  if (wasInWaitingState) PnlRibbon->SetActive(false);
  wasInWaitingState = false;
  float secondsLeft = Model->GetTimeLeftInSec();
  Countdown->SetActive(secondsLeft > 0);
  if (secondsLeft > 0) CountdownText->SetText(TimeUtils::FormatTime(secondsLeft, TimeUtils::TimeMode::DD_HH_MM_SS));
}

void LandingEventItem::OnModelChanged() {
  if (Model->Active().Status != EventModel::Status::CLOSED) return;
  // Runs before Destroy, while the callback can still use the tile.
  if (DestroyAction) DestroyAction(*this);
  Owner()->Destroy();
}

}  // namespace App::Ui
