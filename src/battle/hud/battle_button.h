#pragma once

#include <functional>
#include <limits>
#include <optional>

#include "battle/hud/battle_button_drag.h"
#include "battle/hud/battle_button_view.h"
#include "battle/sim/battle_ui_model.h"
#include "battle/view/battle_session.h"

namespace App::Ui {

// The HUD button for a card or skill. Reflects its state in the simulation, and raises UseAction when it is used.
class BattleButtonController : public Lib::Ui::Controller, public Engine::PressTarget {
public:
  static constexpr int Next = -1, Skill = 99;
  struct Param {
    Battle::BattleUiButtonModel* BattleButton = nullptr;
    int CardIndex = 0;  // The slot index, Next for the preview card, or Skill for a skill button.
    Vis::IBattleSession* Session = nullptr;
    Battle::BattleUiModel* Owner = nullptr;  // The summoner whose energy pays for the card.
  };
  Ref<BattleButtonView> View;
  FIELDS(View)

  Param Params;  // The button does nothing while BattleButton is null.
  ::Event<BattleButtonController&> UseAction;
  std::function<void()> CancelAction;  // Set while this card's spell is waiting to be aimed.
  bool InCancelMode = false;
  bool IsLocked = false;  // Locked by the tutorial.

  using Controller::Init;
  virtual void Init(const Param& param);
  void OnEnergyBarProgress();  // Called every frame. Updates everything that depends on the summoner's energy.
  void CallClickAction();
  void CallUseAction();

  void SetToCancelMode(bool enable);
  void SetCancelAction(std::function<void()> newAction);              // Pass {} to remove the action.
  void SetCancelModeInactive() { View->SetCancelModeActive(false); }  // Called after a tap has aimed the spell.
  void SetToInActiveMode(bool enable) { View->SetToInActiveMode(enable); }

  // These do nothing unless this card is the player's early choice.
  void AimEarlyChoice(Vector2 fieldPosition);
  void CancelEarlyChoice();

  void EnableDrag(bool enable);
  void LockButton(bool shouldLock);
  void RemoveListeners() { View->Button->Clicked.Clear(); }

  void Frame() override;
  void OnPointerDown(const Engine::PointerEvent&) override;  // Only called while the card's button is disabled.

protected:
  void InitButton(const Param& param, float dragThreshold, float tapThreshold);

private:
  void PlayEarlyChoice();
  bool IsAnySpellWaiting() const;  // Returns true if any card or skill is waiting to be aimed.
  bool ContainsPixel(Vector2 pixel) const;
  float UpdateDisplayedCharge();
  float energyValue = 0;
  float lowestCharge = 0;  // The negative charge set by the tutorial to delay the card, or 0.
  // The battle time, in milliseconds, at which a tap on a card that was far from ready expires. `never` if there is no
  // such tap.
  static constexpr int never = std::numeric_limits<int>::max();
  int rejectionEndTime = never;
  // Where the player last touched the battlefield or dropped this card on it, since the card became the early choice.
  std::optional<Vector2> earlyTarget;
};

}  // namespace App::Ui
