/*
 * Keeps the state of one card and passes its looks on to the view and to a counter for the copies.
 * Init connects the button, SetId stores the unit, and taps go through OnClick to whatever
 * SelectAction holds at that moment. The counter exists only while it is needed: functions that
 * set values create it, and hiding it destroys it. Reset returns the card to its neutral look, so
 * special states such as SetToInUse are applied after it.
 */
#include "cards/card_controller.h"

#include "cards/card_info_param.h"
#include "data/user.h"
#include "engine/core/templates.h"
#include "framework/scene_objects.h"
#include "motion/visual_utils.h"
#include "ui/drag.h"
#include "ui/game.h"
#include "ui/kv_ui_config.h"
#include "ui/ui_manager.h"

namespace App::Ui {

using Lib::Ui::UiManager;

void CardController::Created() {
  // If this object was cloned from another card, it may already contain a counter.
  counter = CounterContainer->FindInChildren<App::Ui::CardCounterBar>(Engine::Include::Inactive);
}

void CardController::Init() {
  // Init runs again each time CreateCard hands out a pooled card. Without clearing, one tap would
  // call OnClick several times.
  View->CardButton->Clicked.Clear();
  View->CardButton->Clicked.Add<&CardController::OnClick>(this);
}

void CardController::SetId(const std::string& unitId, const Usr::Data::CardInfo* unitInfo) {
  id = unitId;
  definition = &Player().Data.Units[id];
  // Keeps its own copy, so later changes to the player's data don't show in Info until SetId is
  // called again.
  info = unitInfo ? std::optional(*unitInfo) : std::nullopt;
  View->CardButton->SetName("Btn_" + id);
}

void CardController::SetOwned(bool isOwned) {
  owned = isOwned;
  ShowCardCounter(isOwned);
}

void CardController::SetDraggable(bool isDraggable) {
  if (Ref<Lib::Ui::DragComponent> drag = Get<Lib::Ui::DragComponent>()) drag->SetEnabled(isDraggable);
}

// The number of copies

Ref<CardCounterBar> CardController::CardCounterBar() {
  if (!counter) {
    counter = Engine::Instantiate(View->CardCounterBarPrefab, CounterContainer)->Get<App::Ui::CardCounterBar>();
    counter->Get<Engine::Rectangle>()->Fill();
    counter->UpdateMaxFillWidth();  // Fill changed the counter's size.
    for (const auto& image : counter->Owner()->FindAllInChildren<Engine::Image>(Engine::Include::Inactive))
      image->CatchesTouches = true;  // Touches on the counter have to reach the card's button, which contains it.
  }
  return counter;
}

void CardController::ShowCardCounter(bool show) {
  // `counter` isn't assigned when the counter is destroyed, so CardCounterBar relies on a
  // reference to a destroyed object testing as null.
  if (show) CardCounterBar();  // Creates the counter if it doesn't exist.
  else if (counter) counter->Owner()->DestroyNow();
}

void CardController::SetCardCounter(int have, int need) {
  CardCounterBar()->SetValues(have, need);
  // `counter` can't be null here, because the line above has created it if necessary.
  counter->PlayForUpgradeAnims(have >= need);
}

void CardController::SetCardCounterToMax() { CardCounterBar()->SetToMax(); }

void CardController::TurnOffAnims() {
  if (counter) counter->PlayForUpgradeAnims(false);
}

// States

void CardController::SetToInUse() {
  constexpr float fadedAlpha = 0.2f;
  // Must come first, because it makes the card opaque and draggable and shows its level, all of
  // which is undone below. It also clears SelectAction, so a tap action has to be set after this
  // call.
  Reset();
  ShowCardCounter(false);
  View->ShowEnergyEgg(false);
  View->ShowLevel(false);
  View->ShowShieldWall(false);
  SetDraggable(false);
  Kelvar::SetAlpha(Owner(), fadedAlpha);
  // The fade above covers the whole card. The frames get their full opacity back, so only the rest
  // looks faded.
  for (const Ref<Engine::Image>& frame : {View->FrameImg, View->UltimateFrameImg}) {
    if (frame) frame->Color.a = 1;
  }
}

void CardController::SetToMapMode(int order) {
  Lib::Vis::Utils::ShowInWorldSpace(*Owner(), /*show*/ true, order);
  constexpr bool isLocked = false, updateEnergyCost = false;
  View->ShowLock(isLocked, updateEnergyCost);
  View->ShowEnergyEgg(false);
  ShowCardCounter(false);
}

void CardController::ShowDetail(bool enemyUnit, const std::string& specialText, const std::string& source) {
  CardInfoParam param{.UnitId = id,
                      .SpecialText = specialText,
                      .Source = source,
                      .EnemyUnit = enemyUnit,
                      .UnitDefintion = definition,
                      .CardInfo = info};
  UiManager::Current()->WindowManager.OpenWindow(KvUiConfig::Window::CardInfoWindow, param);
}

void CardController::OnClick() {
  if (auto action = SelectAction) action(*this);  // Call a copy, because the action may replace SelectAction.
}

void CardController::Reset() {
  View->CardButton->SetInteractable(true);
  View->CardButton->SetEnabled(true);
  SelectAction = nullptr;
  NotUpgradable = false;
  SetDraggable(true);
  ShowCardCounter(false);
  View->ShowLevel(true);
  Kelvar::SetAlpha(Owner(), 1, true);  // Include inactive objects, because the page with the card may be hidden.
  View->Reset();
}

}  // namespace App::Ui
