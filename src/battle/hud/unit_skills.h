#pragma once

#include <functional>
#include <vector>

#include "battle/hud/battle_button.h"

namespace App::Ui {

class UnitSkillButtonView final : public BattleButtonView {
public:
  void SetChargeState(float charge) override;  // Sets the overlay's fill instead of its height.
  void PlayBump() { TriggerAnimation("Bump"); }
  void StopBump() { TriggerAnimation("Stop"); }

private:
  void TriggerAnimation(const char* trigger);
};

// The skill button for a card's units. The skill is aimed like a spell, unless it chooses its own target
// (EffectStats::Autoaim).
class UnitSkillButtonController final : public BattleButtonController {
public:
  using BattleButtonController::Init;
  void Init(const Param& param) override;
  void Bump();  // Shows that the skill can be used.
  void StopBump();
  void Frame() override;
};

// Creates and manages the skill buttons.
class UnitSkillsController final : public Engine::Component {
public:
  Ref<Engine::Object> SkillButtonRes;
  std::vector<Ref<Engine::Object>> UnitSkillSlots;  // One for each card.
  FIELDS(SkillButtonRes, UnitSkillSlots)

  using Button = Ref<UnitSkillButtonController>;
  Button AddSkill(const BattleButtonController& card, size_t slot);  // Null if the card has no skill or no slot for it.
  Button GetSkillButtonCntr(const Battle::BattleUiButtonModel& model) const;

  bool ExistsSpellCancel() const;
  void SetSpellCancelInactive();
  void ShowSpellCancel(int entity, const std::function<void()>& onCancel);
  void HideSpellCancel();

private:
  std::vector<Button> skillButtons;
};

}  // namespace App::Ui
