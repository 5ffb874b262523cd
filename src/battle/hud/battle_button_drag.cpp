#include "battle/hud/battle_button_drag.h"

#include <algorithm>

#include "battle/hud/battle_button.h"
#include "battle/sim/battle_logic.h"
#include "battle/sim/manual_targeting.h"
#include "battle/view/battle_env.h"
#include "battle/view/battle_visual.h"
#include "engine/core/animator.h"
#include "engine/core/frame_time.h"
#include "engine/core/world.h"
#include "res/sound_manager.h"
#include "ui/event.h"

namespace App::Ui {

using Engine::PointerEvent;
using Lib::Ui::DragComponent;

static float GetRelativeHeight(const PointerEvent& event) { return event.Position.y / float(Engine::Screen.Height); }
static float GetSquaredLength(Vector2 vector) { return (vector.x * vector.x) + (vector.y * vector.y); }
// Returns the distance, in pixels, from which the finger counts as having left the card. It rarely slips that far
// during a tap.
static float GetLeaveDistance() { return 0.1f * float(Engine::Screen.Height); }

// A dragged card is enlarged over the hand, and shrinks as it moves up over the battlefield.
static constexpr float MinDragScale = 0.8f, MaxDragScale = 1.2f;

void BattleButtonDrag::Init(float newDragThreshold, float newTapThreshold) {
  dragThreshold = newDragThreshold;
  tapThreshold = newTapThreshold;
  card = Get<BattleButtonController>();
  drag = Get<DragComponent>();
  const Battle::ComponentLookup& lookup = card->Params.Session->BattleLogic()->Lookup;
  int entity = card->Params.BattleButton->Entity;
  const auto& stats = lookup.Stats[entity];
  bool isSpellOrSkill = stats->EffectOnly;
  isPlaceable = isSpellOrSkill || stats->Placeable;
  effectRange = lookup.EffectStats.Has(entity) ? lookup.EffectStats[entity]->Range : 1;

  drag->UseDragRestriction = true;
  // A spell that is waiting to be aimed after a tap can also be dragged.
  drag->CustomRestrictionFunc = [this](const PointerEvent&) { return card->InCancelMode || CanBePlayed(); };
  drag->BeginDragAction.Add<&BattleButtonDrag::BeginDragAction>(this);
  drag->DragAction.Add<&BattleButtonDrag::DragAction>(this);
  drag->EndDragAction.Add<&BattleButtonDrag::EndDragAction>(this);
  drag->EndRefusedDragAction.Add<&BattleButtonDrag::EndEarlyDrag>(this);
}

bool BattleButtonDrag::CanBePlayed() const {
  const Engine::Button& button = *card->View->Button;
  return !card->Params.Session->BattleLogic()->GameOver && card->Params.BattleButton->Available() &&
         button.IsEnabled() && button.IsInteractable();
}

void BattleButtonDrag::Frame() {
  if (!card || !card->Params.BattleButton) return;
  bool isOver = card->Params.Session->BattleLogic()->GameOver;
  bool isRecharging = card->Params.BattleButton->ChargeState() < 1;
  if (isDragging && (isOver || isRecharging)) UnDrag();
  if (isOver) drag->SetEnabled(false);
  if (cancelNext && card->CancelAction) {  // The player dragged the spell back to the hand.
    cancelNext = false;
    std::function<void()> cancel = card->CancelAction;  // Copied, because cancelling resets CancelAction.
    cancel();
    HideIndicator();
  }
}

void BattleButtonDrag::EnableDrag(bool enable) {
  UnDrag();
  drag->SetEnabled(enable);
}

// Returns true while the touch is still short enough to be a tap. Checks both the number of movement events and the
// time, because a resting finger doesn't generate any events.
bool BattleButtonDrag::CanStillBeTap() const {
  return framesFromTap < tapFrames && Engine::Time.UnscaledNow - dragStartTime < tapSeconds;
}

// Returns true if the finger is on the battlefield and has moved away from where the touch began. The battlefield
// begins so low on the screen that a tap on a card can slip onto it, so checking the height isn't enough.
bool BattleButtonDrag::IsOnField(const PointerEvent& event) const {
  bool hasLeft = (event.Position - event.PressPosition).Length() >= GetLeaveDistance();
  return hasLeft && GetRelativeHeight(event) >= dragThreshold;
}

// Ends the drag as if the card had been released at the bottom of the screen. A touch that can still be a tap counts as
// one.
void BattleButtonDrag::UnDrag() {
  if (isDragging) drag->OnEndDrag({});
}

void BattleButtonDrag::HideIndicator() {
  if (indicator) indicator->SetActive(false);
}

void BattleButtonDrag::Destroyed() {
  if (indicator) indicator->Destroy();
}

void BattleButtonDrag::BeginDragAction(DragComponent&, const PointerEvent&) {
  isDragging = true;
  cancelNext = false;  // EndDragAction sets this if the spell has to be cancelled.
  if (isPlaceable) {
    card->CallUseAction();  // From now on, the spell is waiting to be aimed, and can be cancelled.
    // The cancel button isn't needed, because players cancel the spell by dragging it back.
    card->View->Cancel->Owner()->SetActive(false);
    Lib::Ui::Evt::Event{Lib::Ui::Evt::Types::Click, card->View->Button->Owner()->Name}.Send();
  }
  initialScale = Owner()->LocalScale().x;
  startPos = drag->OriginalPos();
  Owner()->SetLocalScale(initialScale * MaxDragScale);
  // If the card became ready during the gesture, the finger may already have left it. In that case, the touch can't be
  // a tap.
  framesFromTap = drag->Reach() < GetLeaveDistance() ? 0 : tapFrames;
  dragStartTime = Engine::Time.UnscaledNow;
  tapRegister = false;  // DragAction sets this as soon as the touch can no longer be a tap.
}

void BattleButtonDrag::DragAction(DragComponent&, const PointerEvent& event) {
  Vector2 movement = (Owner()->Position() - startPos).xy();  // DragComponent has already moved the card to the finger.
  bool hasMovedAway = GetSquaredLength(movement) >= tapThreshold;  // The threshold is also a squared length.
  // Despite its name, tapRegister is true once the touch can no longer be a tap. From then on, the card follows the
  // finger.
  tapRegister = tapRegister || hasMovedAway || !CanStillBeTap();
  if (tapRegister) {
    float height = std::max(GetRelativeHeight(event), 0.001f);  // Avoids a division by zero.
    float dragScale = std::clamp(dragThreshold * MaxDragScale / height, MinDragScale, MaxDragScale);
    Owner()->SetLocalScale(initialScale * dragScale);
    card->View->SetDragOffset({});
  } else {  // While the touch can still be a tap, the card stays in its slot and only leans towards the finger.
    constexpr float leanFactor = 0.3f;
    Owner()->SetPosition(startPos);
    Owner()->SetLocalScale(initialScale);
    card->View->SetDragOffset((Owner()->ToLocal(startPos + Vector3(movement)) * leanFactor).xy());
  }
  // DragComponent resets the card at the end of the drag, so remember where to animate it from.
  lastPos = card->View->Button->Owner()->Position();
  lastScale = Owner()->LocalScale().x / initialScale;
  if (isPlaceable && IsOnField(event)) ShowIndicator(event);
  else HideIndicator();
  framesFromTap++;
}

// Called when the card is released. DragComponent has already returned the card to its slot.
void BattleButtonDrag::EndDragAction(DragComponent&, const PointerEvent& event) {
  isDragging = false;
  HideIndicator();
  card->View->SetDragOffset({});
  bool isOnField = IsOnField(event), isTap = CanStillBeTap();
  if (isOnField && isPlaceable) {
    Engine::Run(card, DelayDrop(event));
  } else if (!isPlaceable && (isOnField || isTap)) {
    UseReleasedCard(event);
  } else {
    card->View->AnimateFrom(lastPos, lastScale);  // The card wasn't played, so it flies back.
    if (!isPlaceable) return;
    if (isTap) card->View->Cancel->Owner()->SetActive(card->InCancelMode);  // The spell is still waiting to be aimed.
    else cancelNext = bool(card->CancelAction);  // Another finger may have aimed the spell in the meantime.
  }
}

// Called when the finger is lifted after a drag that was refused because the card can't be played yet. If the card is
// the player's early choice, it is played as soon as it is ready, and a spell is cast where it was dropped. Dropping the
// card in the hand cancels the choice.
void BattleButtonDrag::EndEarlyDrag(DragComponent&, const PointerEvent& event) {
  if (IsOnField(event)) card->AimEarlyChoice(GetFieldCamera()->ToWorld(event.Position, 0).xy());
  else if (drag->Reach() >= GetLeaveDistance()) card->CancelEarlyChoice();
}

// Plays the card. It disappears where it was released, and grows back in its slot if it's still in the hand.
void BattleButtonDrag::UseReleasedCard(const PointerEvent&) {
  card->View->CreatePressParticle(lastPos);
  card->View->AnimateFrom(card->View->Owner()->Position(), 0);
  card->CallUseAction();
  Lib::Ui::Evt::Event{Lib::Ui::Evt::Types::Click, card->View->Button->Owner()->Name}.Send();
}

Engine::Coroutine BattleButtonDrag::DelayDrop(PointerEvent event) {
  Vector3 releasePosition = lastPos;
  card->View->AnimateFrom(card->View->Owner()->Position(), 0);
  co_await Engine::EndOfFrame();
  card->View->CreatePressParticle(releasePosition);
  const Vis::IBattleSession& session = *card->Params.Session;
  Battle::BattleLogic& logic = *session.BattleLogic();
  // Another spell has to be aimed first.
  if (logic.Lookup.TargetingTracker->Next() != card->Params.BattleButton) co_return;
  logic.ManualTargetting(session.BattleVisual()->Aim(GetFieldCamera()->ToWorld(event.Position, 0).x));
}

Ref<Engine::Camera> BattleButtonDrag::GetFieldCamera() const {
  return card->Params.Session->BattleVisual()->Context.Env->BattleCamera->Main();
}

void BattleButtonDrag::ShowIndicator(const PointerEvent& event) {
  if (!indicator) {
    indicator = Engine::Instantiate(Engine::World::Current().Templates.Load("Prefabs/Battle/Effects/RangeEffect"));
    if (Ref<Engine::Animator> animator = indicator->Get<Engine::Animator>()) animator->SetEnabled(false);
    constexpr float widthPerRange = 3.28f, heightPerRange = 0.8f;  // The scale of the template for a range of 1.
    indicator->SetLocalScale(Vector3(widthPerRange * effectRange, heightPerRange * effectRange, 1));
  }
  indicator->SetActive(true);
  indicator->SetPosition(
      {GetFieldCamera()->ToWorld(event.Position, 0).x, card->Params.Session->BattleVisual()->Context.Env->PathY(), 0});
}

}  // namespace App::Ui
