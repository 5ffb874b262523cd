#include "battle/hud/battle_button.h"

#include <algorithm>
#include <utility>

#include "battle/sim/battle_logic.h"
#include "battle/sim/manual_targeting.h"
#include "battle/view/battle_visual.h"
#include "battle/view/touch.h"
#include "common/experimentation.h"
#include "data/user.h"
#include "engine/canvas/canvas.h"
#include "engine/core/input.h"
#include "res/async_resource_factory.h"
#include "res/sound_manager.h"
#include "ui/game.h"
#include "ui/text_ext.h"
#include "ui_common/text_utils.h"

namespace App::Ui {

void BattleButtonController::Init(const Param& param) {
  const Battle::BattleUiButtonModel& card = *param.BattleButton;
  const auto& stats = param.Session->BattleLogic()->Lookup.Stats[card.Entity];
  View->SetCost(card.Cost);
  View->SetLevel(Lib::Ui::Translate("STR_LEVEL") + " " + std::to_string(stats->Level));
  if (const Db::UnitDefinition* unit = param.Session->BattleConfig()->Data.Units.Find(stats->Id)) {
    View->SetRarity(unit->Rarity);
    if (View->LblName) View->LblName->SetText(TextUtils::GetUnitName(unit->Name, card.Stars));
  }
  if (View->ShieldWall) View->ShieldWall->SetActive(stats->ProjectileBlocker);
  if (!card.ImageName.empty()) {
    Ref<AsyncResourceFactory> factory = Game().AsyncFactory;
    auto showPortrait = [view = View](Ref<const Engine::Sprite> portrait) {
      if (view) view->SetUnitIcon(portrait);
    };
    Engine::Run(factory, factory->GetCardPortrait(card.ImageName, card.Stars, showPortrait, View->ImgUnitIcon,
                                                  /*isSquare*/ true));
  }
  // `dragThreshold` is the upper edge of the hand's area, as a fraction of the screen height. It's set to where the
  // lane begins, so that cards can be dropped even close to a unit's feet. `tapThreshold` is a squared distance.
  constexpr float dragThreshold = 0.22f, tapThreshold = 3;
  InitButton(param, dragThreshold, tapThreshold);
}

// Connects the button to its card. The button stays disabled until the first frame, which checks whether the card can
// be played.
void BattleButtonController::InitButton(const Param& param, float dragThreshold, float tapThreshold) {
  Params = param;
  View->Button->SetEnabled(false);
  View->Button->Clicked.Add<&BattleButtonController::CallClickAction>(this);
  param.Session->BattleVisual()->Picker->UnhandledTouchAction.Add<&BattleButtonController::AimEarlyChoice>(this);
  SetToCancelMode(false);
  SetToInActiveMode(false);
  SetCancelAction({});
  const Ref<Usr::User>& user = Game().User;
  // The particles are only used in this experiment.
  if (!user || !user->HasFeature(Experimentation::ABEnergyPresets)) View->CooldownParticles = nullptr;
  Owner()->GetOrAdd<BattleButtonDrag>()->Init(dragThreshold, tapThreshold);
}

void BattleButtonController::Frame() {
  if (IsLocked || !Params.BattleButton) return;
  bool isPreview = Params.CardIndex < 0;
  View->SetAvailable(Params.BattleButton->Available() || isPreview);  // The preview is never greyed out.
  if (!InCancelMode) View->SetChargeState(isPreview ? 1 : UpdateDisplayedCharge());
  View->SetRechargeTime(Params.BattleButton->RemainingRechargeTime());
  View->SetRemainingUses(Params.BattleButton->RemainingUses());
  PlayEarlyChoice();
}

// Plays the card as soon as possible if it's the player's early choice. Until then, it's raised and glows, unless it
// was far from ready when it was tapped. If the card has to be aimed and the player has already touched the
// battlefield or dropped the card on it, casts it there. If the player is still dragging the card, doesn't play it, but
// lets it follow the finger.
void BattleButtonController::PlayEarlyChoice() {
  bool isChosen = Params.Owner->EarlyChoice == Params.BattleButton;
  if (isChosen && Params.Session->BattleLogic()->PlayTime > rejectionEndTime) {
    Params.Owner->EarlyChoice = nullptr;
    isChosen = false;
  }
  if (!isChosen) {
    rejectionEndTime = never;
    earlyTarget.reset();
  }
  View->IsChosen = isChosen && rejectionEndTime == never;
  if (!isChosen || !View->IsPlayable()) return;
  Params.Owner->EarlyChoice = nullptr;
  View->IsChosen = false;
  std::optional<Vector2> target = std::exchange(earlyTarget, std::nullopt);
  if (Get<Lib::Ui::DragComponent>()->RetryRefusedDrag()) return;
  View->Button->OnPointerClick({});  // Counts as a normal tap, including for the tutorial.
  bool needsAim = Params.Session->BattleLogic()->Lookup.TargetingTracker->Next() == Params.BattleButton;
  if (target && needsAim) Params.Session->BattleVisual()->Picker->BattleFieldTouchAction(*target);
}

void BattleButtonController::AimEarlyChoice(Vector2 fieldPosition) {
  if (Params.Owner->EarlyChoice == Params.BattleButton) earlyTarget = fieldPosition;
}

void BattleButtonController::CancelEarlyChoice() {
  if (Params.Owner->EarlyChoice == Params.BattleButton) Params.Owner->EarlyChoice = nullptr;
}

// Returns the charge to display, from 0 to 1. The tutorial can delay a card by giving it a negative charge. In that
// case, the displayed charge rises linearly from 0 over the whole delay. With random decks, cards recharge quickly, so
// the displayed charge also takes missing energy into account.
float BattleButtonController::UpdateDisplayedCharge() {
  const Battle::BattleUiButtonModel& card = *Params.BattleButton;
  float charge = card.ChargeState();
  lowestCharge = charge < 1 ? std::min(lowestCharge, charge) : 0;
  charge = (charge - lowestCharge) / (1 - lowestCharge);
  if (!Params.Session->BattleLogic()->Lookup.GlobalParams->RandomDecks) return charge;
  float energyShare = card.Cost > 0 ? energyValue / float(card.Cost) : 1;
  return std::min(energyShare, charge);
}

void BattleButtonController::OnEnergyBarProgress() {
  const Battle::Components::Charging& energy = Params.Owner->Energy();
  energyValue = energy.CurrentCharge;
  constexpr float almostFull = 0.99f;
  bool isEnergyFull = energyValue / float(std::max(1, energy.MaxCharge)) > almostFull;
  if (View->CooldownParticles)  // Visible while the energy is full but the card itself is still recharging.
    View->CooldownParticles->SetActive(isEnergyFull && Params.BattleButton->ChargeState() < almostFull);
  bool isPreview = Params.CardIndex < 0;
  View->ShakeEnabled = isEnergyFull && !IsLocked && !isPreview && Params.BattleButton->Available();
}

bool BattleButtonController::IsAnySpellWaiting() const {
  return Params.Session->BattleVisual()->UiGame->ExistsSpellCancel();
}

void BattleButtonController::CallClickAction() {
  if (!InCancelMode) View->CreatePressParticle(View->Button->Owner()->Position());
  CallUseAction();
}

void BattleButtonController::CallUseAction() {
  if (!IsLocked) UseAction(*this);
}

// Handles taps on a card that can't be played yet. Only called if the button is disabled, because otherwise the button
// itself handles the touch.
void BattleButtonController::OnPointerDown(const Engine::PointerEvent&) {
  if (IsLocked || !Params.BattleButton) return;
  // False if the tutorial asks for another action, or if the card is still moving into the hand. In the latter case,
  // this may be the second tap of a double tap on the previous card.
  bool canBeChosen = Params.CardIndex != Skill && View->Button->IsInteractable();
  bool isReadySoon = canBeChosen && Params.BattleButton->IsAvailableSoon();
  // Energy jumps when the summoner takes damage, so a rejected card may still become ready within a second. Remember
  // it, unless a spell is being aimed, which the card would interrupt.
  bool isRemembered = isReadySoon || (canBeChosen && !IsAnySpellWaiting());
  Params.Owner->EarlyChoice = isRemembered ? Params.BattleButton : nullptr;
  constexpr int second = 1000;
  rejectionEndTime = isReadySoon ? never : Params.Session->BattleLogic()->PlayTime + second;
  if (isReadySoon) Lib::Snd::SoundManager::Current()->PlaySfx("CardTake");
  else View->PlayRejectAnimation();
}

void BattleButtonController::SetToCancelMode(bool enable) {
  View->SetToCancelMode(enable);
  InCancelMode = enable;
}

// Sets the action of the card's cancel button. An empty `newAction` removes the action. If the cancel button has just
// appeared or disappeared under the finger, ignores the second tap of a double tap, because the player meant to tap the
// card.
void BattleButtonController::SetCancelAction(std::function<void()> newAction) {
  bool hasCancelButtonChanged = bool(newAction) != bool(CancelAction);
  if (hasCancelButtonChanged && ContainsPixel(Engine::Input.Pointer())) {
    // Taps outside the card still count, because the battlefield begins right above it.
    auto isBesideCard = [self = Ref<BattleButtonController>(this)](Vector2 pixel) {
      return !self || !self->ContainsPixel(pixel);
    };
    // Both durations are equal, so that further taps don't extend the half second.
    constexpr float ignoredSeconds = 0.5f, requiredPause = ignoredSeconds;
    Engine::Input.DebounceTaps(ignoredSeconds, requiredPause, isBesideCard);
  }
  View->Cancel->Clicked.Clear();
  CancelAction = std::move(newAction);
  if (CancelAction) View->Cancel->Clicked.Add(this, CancelAction);
}

bool BattleButtonController::ContainsPixel(Vector2 pixel) const {
  const Engine::Rectangle& cardArea = *View->Button->Get<Engine::Rectangle>();
  std::optional<Vector2> localPosition = Engine::Canvas::ToLocal(cardArea, pixel);
  return localPosition && cardArea.Area().Contains(*localPosition);
}

void BattleButtonController::EnableDrag(bool enable) {
  if (Ref<BattleButtonDrag> drag = Get<BattleButtonDrag>()) drag->EnableDrag(enable);
}

void BattleButtonController::LockButton(bool shouldLock) {
  IsLocked = shouldLock;
  if (shouldLock) {
    View->SetAvailable(false);
    View->IsChosen = false;
    CancelEarlyChoice();
  }
  // An unlocked card stays inactive while another spell is waiting to be aimed.
  SetToInActiveMode(shouldLock || (IsAnySpellWaiting() && !InCancelMode));
}

}  // namespace App::Ui
