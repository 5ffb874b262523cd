#pragma once

#include <functional>
#include <limits>
#include <optional>

#include "battle/hud/battle_button_drag.h"
#include "battle/hud/battle_button_view.h"
#include "battle/sim/battle_ui_model.h"
#include "battle/view/battle_session.h"

namespace App::Ui {

// The button of a card or skill in a battle. Shows its state in the simulation, and reports when the player uses it.
class BattleButtonController : public Lib::Ui::Controller, public Engine::PressTarget {
public:
  static constexpr int Next = -1, Skill = 99;
  struct Param {
    Battle::BattleUiButtonModel* BattleButton = nullptr;
    int CardIndex = 0;  // The index of the card's slot, or Next (the preview) or Skill.
    Vis::IBattleSession* Session = nullptr;
    Battle::BattleUiModel* Owner = nullptr;  // The summoner who pays for the card.
  };
  Ref<BattleButtonView> View;
  FIELDS(View)

  Param Params;  // Without a BattleButton, the card is inactive.
  ::Event<BattleButtonController&> UseAction;
  std::function<void()> CancelAction;  // Set while this card's spell has to be aimed.
  bool InCancelMode = false;
  bool IsLocked = false;  // Locked by the tutorial.

  using Controller::Init;
  virtual void Init(const Param& param);
  void OnEnergyBarProgress();  // Called in every frame. Updates what depends on the summoner's energy.
  void CallClickAction();
  void CallUseAction();

  void SetToCancelMode(bool enable);
  void SetCancelAction(std::function<void()> newAction);              // Empty when the spell no longer has to be aimed.
  void SetCancelModeInactive() { View->SetCancelModeActive(false); }  // Called when a tap has aimed the spell.
  void SetToInActiveMode(bool enable) { View->SetToInActiveMode(enable); }

  void EnableDrag(bool enable);
  void LockButton(bool shouldLock);
  void RemoveListeners() { View->Button->Clicked.Clear(); }

  void Frame() override;
  void OnPointerDown(const Engine::PointerEvent&) override;  // Only called if the card's own button is disabled.

protected:
  void InitButton(const Param& param, float dragThreshold, float tapThreshold);

private:
  void PlayEarlyChoice();
  void AimEarlyChoice(Vector2 fieldPosition);
  bool IsAnySpellWaiting() const;  // Returns true if any card or skill is waiting to be aimed.
  bool ContainsPixel(Vector2 pixel) const;
  float UpdateDisplayedCharge();
  float energyValue = 0;
  float lowestCharge = 0;  // The negative charge with which the tutorial has delayed the card, or 0.
  // The battle time until which a tap is remembered although the card was far from ready, or `never`.
  static constexpr int never = std::numeric_limits<int>::max();
  int rejectionEndTime = never;
  // Where the player has touched the battlefield since choosing this card too early.
  std::optional<Vector2> earlyTarget;
};

}  // namespace App::Ui
