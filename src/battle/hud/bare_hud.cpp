/*
 * Builds one card per unit button of the player's model, then copies energy and availability from
 * that model on each Frame call. Taps go the other way, from a card to UnitUseAction. Frame does
 * nothing until Init has stored the model.
 */
#include "battle/hud/bare_hud.h"

#include <algorithm>

#include "battle/sim/battle_ui_model.h"
#include "engine/canvas/image.h"
#include "engine/core/world.h"
#include "figure/paths.h"
#include "ui/button.h"

namespace App::Vis {

using Lib::Ui::Comp::CButton;

void BareHud::Init(IBattleSession& session, Battle::BattleUiModel& own, Battle::BattleUiModel&) {
  hand = &own;
  Ref<Engine::Object> original = Cards->Child(0);
  for (Battle::BattleUiButtonModel* button : own.UnitButtons()) {
    Ref<Engine::Object> card = cards.emplace_back(Engine::Instantiate(original, Cards));
    card->SetActive(true);
    card->Name = "BtnUnit_" + std::to_string(cards.size() - 1);
    card->FindPath("Picture/Who")->Get<Engine::Image>()->SetPicture(Engine::World::Current().Assets.Load<Engine::Sprite>(Paths::ProfileSpriteDir + button->ImageName));
    card->FindPath("Cost/Text")->Get<Engine::Label>()->SetText(std::to_string(button->Cost));
    card->Get<CButton>()->Clicked.Add(this, [this, button] { UnitUseAction(*button); });
  }
  // Holds the session by reference, so the session must outlive this handler.
  BtnPause->Clicked.Add(this, [&session] { session.IsPaused() ? session.Resume() : session.Pause(false); });
}

void BareHud::ShowSpellCancel(int, std::function<void()> cancel) {
  // Drops the previous spell's action, so that a tap runs only the latest one.
  BtnCancel->Clicked.Clear();
  BtnCancel->Clicked.Add(this, std::move(cancel));
  // Undoes SetSpellCancelInactive, which may have disabled the button earlier.
  BtnCancel->SetInteractable(true);
  BtnCancel->Owner()->SetActive(true);
}

void BareHud::Frame() {
  if (!hand) return;
  const Battle::Components::Charging& energy = hand->Energy();
  // The cast drops fractions: 3.9 shows as 3.
  Energy->FindPath("Drop/Text")->Get<Engine::Label>()->SetText(std::to_string(static_cast<int>(energy.CurrentCharge)));
  // A maximum of 0 counts as 1, which avoids dividing by zero.
  Energy->FindPath("Room/Fill")->Get<Engine::Image>()->SetFill(energy.CurrentCharge / static_cast<float>(std::max(1, energy.MaxCharge)));
  // Relies on UnitButtons keeping the order and length it had in Init.
  for (size_t i = 0; i < cards.size(); i++) cards[i]->Get<CButton>()->SetEnabled(hand->UnitButtons()[i]->Available());
}

}  // namespace App::Vis
