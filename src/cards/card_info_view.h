#pragma once

#include <functional>
#include <string>

#include "cards/card_counter_bar.h"
#include "cards/card_view.h"
#include "ui/window.h"

namespace App::Ui {

// The visible part of "CardInfoWindow".
class CardInfoView final : public Lib::Ui::Window {
public:
  Ref<Engine::Object> FxContainer;  // XP particles fly from here to the HUD.
  Ref<Engine::Label> UnitName, RarityName, Level, UpgradePrice, SpecialText;
  std::vector<Ref<Engine::Label>> NewLevel;  // The labels in LevelEffect and EvolutionEffect.
  Ref<Engine::Image> CardRibbon, Frame, Background;
  Ref<Lib::Ui::Comp::CButton> CloseButton, UpgradeButton, ArButton;
  Ref<CardCounterBar> CardCounter;
  Ref<Engine::Animator> EvolutionEffect, LevelEffect;
  Ref<Engine::Object> LevelUpEffect;
  FIELDS_WITH_BASE(Window, FxContainer, UnitName, RarityName, Level, NewLevel, UpgradePrice, SpecialText, CardRibbon,
                   Frame, Background, CloseButton, UpgradeButton, ArButton, CardCounter, EvolutionEffect, LevelEffect,
                   LevelUpEffect)

  void SetName(std::string_view text) { UnitName->SetText(text); }
  void SetRarityName(std::string_view text) { RarityName->SetText(text); }
  void SetRarityColor(const std::string& rarity);
  void SetLevelText(std::string_view text);  // An empty string hides the label.
  // Shows `text` instead of the level, the card counter and the upgrade button.
  void ShowSpecialText(std::string_view text);
  void SetNewLevel(std::string_view text) {
    for (const auto& label : NewLevel) label->SetText(text);
  }
  void ShowLevel(bool show) { Level->SetEnabled(show); }

  void ShowUpgradeSection(bool show);
  void SetCounterValues(int actual, int required) { CardCounter->SetValues(actual, required); }
  void SetUpgradeButtonAction(std::function<void()> action, const std::string& unitId);
  void SetUpgradeButtonActive(bool active, bool hasEnoughMoney);
  void SetToMaxLevel(bool isMaxed);
  void SetUpgradePrice(int price);

  void SetCloseButtonAction(std::function<void()> action);
  void SetCloseButtonActive(bool active);  // Also enables or disables the device's back key.
  void SetArButtonVisible(bool show) {
    if (ArButton) ArButton->Owner()->SetActive(show);
  }
  void SetArButtonAction(std::function<void()> action);

  void ShowEvolutionEffect(bool show) { EvolutionEffect->Owner()->SetActive(show); }
  void ShowLevelEffect(bool show) { LevelEffect->Owner()->SetActive(show); }
  Engine::Coroutine PlayConsumeCardAnim();  // Counts down the copies consumed by the level-up.

  void Reset();
  void Created() override { CardCounter->ShowConsumesParticles(false); }
};

}  // namespace App::Ui
