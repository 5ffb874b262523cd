/*
 * Applies the controller's values to the widgets of the card window, and plays the effects for
 * consumed copies. Several methods switch the same widgets on and off, so the last call wins:
 * ShowUpgradeSection and SetToMaxLevel both control the upgrade button, and SetLevelText and
 * ShowSpecialText both control the level label. Reset makes the window ready for another card.
 */
#include "cards/card_info_view.h"

#include "base/text.h"
#include "engine/core/world.h"
#include "res/sound_manager.h"
#include "ui_common/text_utils.h"

namespace App::Ui {

// Clears the old handlers first, because the controller sets the upgrade action on every refresh.
// Otherwise, a single tap would run the action several times.
static void SetClickHandler(const Ref<Lib::Ui::Comp::CButton>& button, std::function<void()> action) {
  button->Clicked.Clear();
  button->Clicked.Add(std::move(action));
}

void CardInfoView::SetUpgradePrice(int price) { UpgradePrice->SetText(TextUtils::GetNumberWithSpacing(price)); }

void CardInfoView::SetRarityColor(const std::string& rarity) {
  if (!CardSettings::GetRaritySettings(rarity)) return;  // Unknown rarity: keep the current colours.
  std::string styleName = Extensions::ToLower(rarity);
  Background->SetSprite(Engine::World::Current().Assets.Load<const Engine::Sprite>("Sprites/Cards/stage_" + styleName));
  Frame->SetStyle("tray " + styleName);
  CardRibbon->SetStyle("ribbon " + styleName);
}

void CardInfoView::SetLevelText(std::string_view text) {
  ShowLevel(!text.empty());
  Level->SetText(text);
}

// Must come after SetLevelText, which shows the level label again if its text isn't empty.
void CardInfoView::ShowSpecialText(std::string_view text) {
  SpecialText->SetEnabled(true);
  SpecialText->SetText(text);
  ShowUpgradeSection(false);
  ShowLevel(false);
}

void CardInfoView::ShowUpgradeSection(bool show) {
  CardCounter->Owner()->SetActive(show);
  UpgradeButton->Owner()->SetActive(show);
}

void CardInfoView::SetUpgradeButtonAction(std::function<void()> action, const std::string& unitId) {
  UpgradeButton->SetName("BtnUpgrade_" + unitId);  // The tutorial finds the button by this name.
  SetClickHandler(UpgradeButton, std::move(action));
}

// The two arguments are independent. With enough copies but too few coins, the button stays
// enabled, and a tap leads to the message about missing coins.
void CardInfoView::SetUpgradeButtonActive(bool active, bool hasEnoughMoney) {
  UpgradeButton->SetEnabled(active);
  UpgradeButton->GreyUnless(active);
  UpgradePrice->SetStyle(hasEnoughMoney ? "title white" : "unaffordable");
}

// Must come after ShowUpgradeSection(true), which would show the button of a maxed card again.
void CardInfoView::SetToMaxLevel(bool isMaxed) {
  UpgradeButton->Owner()->SetActive(!isMaxed);
  if (isMaxed) CardCounter->SetToMax();
}

void CardInfoView::SetCloseButtonAction(std::function<void()> action) {
  SetCloseButtonActive(true);
  SetClickHandler(CloseButton, std::move(action));
}

void CardInfoView::SetCloseButtonActive(bool active) {
  CloseButton->BackKeyClick = active;
  CloseButton->SetEnabled(active);
  CloseButton->GreyUnless(active);
}

void CardInfoView::SetArButtonAction(std::function<void()> action) {
  if (ArButton) SetClickHandler(ArButton, std::move(action));
}

Engine::Coroutine CardInfoView::PlayConsumeCardAnim() {
  constexpr float duration = 0.5f;
  Lib::Snd::SoundManager::Current()->PlaySfx("ProgressLevel");
  if (LevelUpEffect) LevelUpEffect->SetActive(true);
  CardCounter->ShowConsumesParticles(true);
  // Waits for the countdown, so that the effects stay on until it ends and the caller only
  // continues afterwards.
  co_await CardCounter->ConsumeCoroutineAnim(duration);
  CardCounter->ShowConsumesParticles(false);
  if (LevelUpEffect) LevelUpEffect->SetActive(false);
}

// Mostly restores visibility; texts, colours and click handlers stay until they are set again. The
// special text must be hidden here, because the controller doesn't touch it for a card without
// one.
void CardInfoView::Reset() {
  SpecialText->SetEnabled(false);
  ShowUpgradeSection(true);
  ShowLevel(true);
  ShowEvolutionEffect(false);
  ShowLevelEffect(false);
  SetToMaxLevel(false);
}

}  // namespace App::Ui
