/*
 * Creates the skill buttons that belong to the cards and keeps them in step with the battle.
 * AddSkill instantiates a button for a card's skill model and stores it in skillButtons, the list
 * that the controller's other methods search or walk through. In Frame, a button copies
 * availability and charge from its model to its view. While a skill is being aimed,
 * ShowSpellCancel turns its button into a cancel button and deactivates the others, until
 * HideSpellCancel resets them.
 */
#include "battle/hud/unit_skills.h"

#include <algorithm>

#include "engine/core/templates.h"
#include "res/async_resource_factory.h"
#include "ui/game.h"

namespace App::Ui {

void UnitSkillButtonView::SetChargeState(float charge) {
  // The overlay covers the part that is still missing: a charge of 0.25 gives a fill of 0.75, and
  // a full charge gives 0.
  if (CooldownOverlay) CooldownOverlay->Get<Engine::Image>()->SetFill(1 - charge);
}

void UnitSkillButtonView::TriggerAnimation(const char* trigger) {
  if (Ref<Engine::Animator> animator = Button->Get<Engine::Animator>()) animator->Trigger(trigger);
}

void UnitSkillButtonController::Init(const Param& param) {
  const std::string& skill = param.BattleButton->ImageName;
  View->Button->SetName("BtnSkill_" + skill);
  // Captures the view's reference instead of `this` and tests it, because the icon can arrive
  // after the button has been destroyed.
  auto showIcon = [view = View](Ref<const Engine::Sprite> icon) {
    if (view) view->SetUnitIcon(icon);
  };
  Game().AsyncFactory->GetUnitSkillIcon(skill, showIcon, View->ImgUnitIcon);
  // `dragThreshold` is a fraction of the screen height, and `tapThreshold` a squared distance.
  constexpr float dragThreshold = 0.35f, tapThreshold = 1;
  InitButton(param, dragThreshold, tapThreshold);
}

void UnitSkillButtonController::Bump() {
  // The charge is checked because the cancel action also calls this when Frame has ended the
  // aiming for lack of charge.
  if (Params.BattleButton->ChargeState() >= 1) static_cast<UnitSkillButtonView&>(*View).PlayBump();
}

void UnitSkillButtonController::StopBump() { static_cast<UnitSkillButtonView&>(*View).StopBump(); }

void UnitSkillButtonController::Frame() {
  if (IsLocked || !Params.BattleButton) return;
  View->SetAvailable(Params.BattleButton->Available());
  View->SetChargeState(Params.BattleButton->ChargeState());
  // Stop aiming if the skill can no longer be used.
  if (InCancelMode && Params.BattleButton->ChargeState() < 1) View->Cancel->Clicked();
}

UnitSkillsController::Button UnitSkillsController::AddSkill(const BattleButtonController& card, size_t slot) {
  Battle::BattleUiButtonModel* skill = card.Params.BattleButton->SkillButtonModel;
  if (!skill || !SkillButtonRes || slot >= UnitSkillSlots.size()) return nullptr;
  Button button = Engine::Instantiate(SkillButtonRes, UnitSkillSlots[slot])->Get<UnitSkillButtonController>();
  // Init calls Game() to load the icon, so the context has to be injected first.
  button->InjectUiContext(&Game());
  button->Init({.BattleButton = skill,
                .CardIndex = BattleButtonController::Skill,
                .Session = card.Params.Session,
                .Owner = card.Params.Owner});
  skillButtons.push_back(button);
  return button;
}

UnitSkillsController::Button UnitSkillsController::GetSkillButtonCntr(const Battle::BattleUiButtonModel& model) const {
  // Models are compared by address, so an equal copy of a model isn't found.
  auto found =
      std::ranges::find_if(skillButtons, [&](const Button& button) { return button->Params.BattleButton == &model; });
  return found == skillButtons.end() ? nullptr : *found;
}

bool UnitSkillsController::ExistsSpellCancel() const {
  return std::ranges::any_of(skillButtons, [](const Button& button) { return button->InCancelMode; });
}

void UnitSkillsController::SetSpellCancelInactive() {
  for (const Button& button : skillButtons) button->SetCancelModeInactive();
}

void UnitSkillsController::ShowSpellCancel(int entity, const std::function<void()>& onCancel) {
  for (const Button& button : skillButtons) {
    if (button->Params.BattleButton->Entity != entity) {
      button->SetToInActiveMode(true);
      continue;
    }
    button->SetToCancelMode(true);
    // The action outlives this call, so it holds its own copy of `onCancel`. It tests the button
    // only after calling `onCancel`, which might destroy it.
    button->SetCancelAction([onCancel, self = button] {
      onCancel();
      if (self) self->Bump();  // The skill can be used again.
    });
    button->StopBump();
  }
}

void UnitSkillsController::HideSpellCancel() {
  for (const Button& button : skillButtons) {
    button->SetToCancelMode(false);
    button->SetCancelAction({});
    button->SetToInActiveMode(false);
  }
}

}  // namespace App::Ui
