/*
 * Applies changes to the widgets of the versus window, while the decisions come from its
 * controller and loader. Init hides what the player's features don't include. The fight button has
 * two looks, ready and loading: SwitchFightButtonToLoading sets the second, and Reset restores
 * most of the first, because the window is reused. The button's effects are governed by a flag
 * that LateFrame enforces.
 */
#include "battle/screens/versus_view.h"

#include "common/experimentation.h"
#include "data/user.h"
#include "ui/game.h"
#include "ui/text_ext.h"
#include "ui_common/text_utils.h"

namespace App::Ui {

using Lib::Ui::Translate;

static bool HasFeature(std::string_view feature) { return Player().HasFeature(feature); }

// A full image is the look of the idle button. Loading restarts it at 0.
void VersusWindowView::Created() { BattleLoadingImage->SetFill(1); }

void VersusWindowView::Init(const std::any& param) {
  Window::Init(param);
  MakeFullscreen();
  for (const auto& button : {NextTeamButton, PreviousTeamButton})
    button->Owner()->SetActive(HasFeature(Experimentation::MultiDecks));
  for (const Side* side : {&Player, &Enemy})
    side->Power->Owner()->SetActive(HasFeature(Experimentation::ShowTeamPower));
}

void VersusWindowView::LateFrame() {
  // Repeated on each call while the flag is set, so the container is hidden again even if
  // something else has switched it on.
  if (FightButtonEffectsContainer && fightButtonEffectsDisabled) FightButtonEffectsContainer->SetActive(false);
}

void VersusWindowView::SetTeamTitle(int partyIndex) {
  PlayerTeamTxt->Owner()->SetActive(HasFeature(Experimentation::MultiDecks));
  // Teams are counted from 0 but shown from 1, so index 0 reads as 1.
  PlayerTeamTxt->SetText(Translate("STR_PARTY") + " " + std::to_string(partyIndex + 1));
}

void VersusWindowView::ShowTitleBanner(const std::string& mainTitle, const std::string& subTitle) {
  TitleBanner->SetActive(true);
  MainTitle->SetText(mainTitle);
  SubTitle->SetText(subTitle);
}

void VersusWindowView::SetChangeOpponentCost(const Db::Cost& cost) {
  // Soft takes precedence. With Soft = 0 and Hard = 5, this shows 5 and the gem image below.
  ChangeOpponentResValue->SetText(TextUtils::GetNumberWithSpacing(cost.Soft > 0 ? cost.Soft : cost.Hard));
  // If there is no price, the images stay as they were.
  if (cost.Soft < 1 && cost.Hard < 1) return;
  ChangeOpponentCoinsImage->SetActive(cost.Soft >= 1);
  ChangeOpponentGemsImage->SetActive(cost.Soft < 1);
}

void VersusWindowView::SetTeamButtonsEnabled(bool enabled) {
  NextTeamButton->SetEnabled(enabled);
  PreviousTeamButton->SetEnabled(enabled);
}

void VersusWindowView::SwitchFightButtonToLoading() {
  BattleButton->SetEnabled(false);
  TeamManagementBtn->SetEnabled(false);
  BattleLoadingImage->SetFill(0);
  BattleText->SetText(Translate("STR_LOADING"));
  for (const auto& animator : FightButtonAnimators) animator->SetEnabled(false);
  SetFightButtonEffectsActive(false);
}

// Leaves the battle button's text and enabled state alone. The controller's Refresh sets both
// before each battle.
void VersusWindowView::Reset() {
  DifficultyMeter->ResetMeter();
  SetTeamButtonsEnabled(true);
  BtnBack->SetEnabled(true);
  BtnBack->SetInteractable(true);
  BattleButton->SetInteractable(true);
  BattleLoadingImage->SetFill(1);
  for (const auto& animator : FightButtonAnimators) animator->SetEnabled(true);
  SetFightButtonEffectsActive(true);
  // Needed in addition to the flag: clearing that only stops LateFrame from hiding the container,
  // and doesn't show it again.
  if (FightButtonEffectsContainer) FightButtonEffectsContainer->SetActive(true);
}

}  // namespace App::Ui
