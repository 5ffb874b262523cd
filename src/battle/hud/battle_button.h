#pragma once

#include <functional>

#include "battle/hud/battle_button_drag.h"
#include "battle/hud/battle_button_view.h"
#include "battle/sim/battle_ui_model.h"
#include "battle/view/battle_session.h"

namespace App::Ui {

// One of the player's cards in a battle. It shows what the battle says about it, and tells when the player uses it.
class BattleButtonController : public Lib::Ui::Controller, public Engine::PressTarget {
public:
  static constexpr int Next = -1, Skill = 99;
  struct Param {
    Battle::BattleUiButtonModel* BattleButton = nullptr;
    int CardIndex = 0;  // 0 to 3 lie in the hand, 4 and up are hidden, Next comes next; or it is a Skill.
    Vis::IBattleSession* Session = nullptr;
    const Battle::BattleUiModel* Owner = nullptr;  // Whose energy pays for it.
  };
  Ref<BattleButtonView> View;
  FIELDS(View)

  Param Params;  // Its battle and its place. Without a card it rests.
  ::Event<BattleButtonController&> UseAction;
  std::function<void()> CancelAction;  // While its spell waits for an aim.
  bool InCancelMode = false;
  bool IsLocked = false;  // By a lesson.

  using Controller::Init;
  virtual void Init(const Param& param);
  void OnEnergyBarProgress();  // Every frame: what its summoner can pay.
  void CallClickAction();
  void CallUseAction();

  void SetToCancelMode(bool set);
  void SetCancelAction(std::function<void()> action);
  void SetCancelModeInactive() { View->SetCancelModeActive(false); }  // Once the spell is aimed.
  void SetToInActiveMode(bool set) { View->SetToInActiveMode(set); }

  void EnableDrag(bool enable);
  void LockButton(bool lock);
  void RemoveListeners() { View->Button->Clicked.Clear(); }

  void Frame() override;
  void OnPointerDown(const Engine::PointerEvent&) override;  // Only when the card itself doesn't listen.

protected:
  void InitButton(const Param& param, float dragThreshold, float tapThreshold);

private:
  bool IsSpellWaiting() const;  // Any card's.
  bool ContainsPixel(Vector2 pixel) const;
  float GetDisplayedCharge();
  float energyValue = 0;
  float lowestCharge = 0;  // The charge, below 0, at which a lesson began to hold it.
};

}  // namespace App::Ui
