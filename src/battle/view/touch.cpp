/*
 * Turns touches into callbacks. TouchManager follows each finger from touching down to lifting,
 * and reports the raw touches, a move gesture for a single finger and a zoom gesture for a pair.
 * BattleEnvPicker looks at new touches outside the UI, converts one to a world position, and
 * reports first that position and then the bodies found there.
 */
#include "battle/view/touch.h"

#include <algorithm>

#include "battle/view/battle_visual.h"
#include "engine/canvas/event_system.h"
#include "engine/core/input.h"
#include "engine/draw/camera.h"
#include "figure/visual.h"
#include "motion/visual_utils.h"

namespace App::Vis {

using Engine::Input;
using Engine::TouchPhase;
using Lib::Vis::Utils;

void TouchManager::Update() {
  if (!Enabled) return ReleaseAllTouches();
  for (const Engine::Touch& touch : Input.Touches()) {
    if (touch.IsOver()) {
      OnFingerUp(touch.Position, touch.Finger);
    } else if (touch.Phase == TouchPhase::Moved) {
      OnFingerMoved(touch.Position, touch.Finger, /*isAlone*/ Input.Touches().size() == 1);
    } else if (touch.Phase == TouchPhase::Began) {
      OnFingerDown(touch.Position, touch.Finger);
    }
  }
  if (Vector2 wheelSteps(Input.HorizontalWheel(), Input.Wheel()); wheelSteps != Vector2()) WheelAction(wheelSteps);
}

// Treats all fingers as lifted, because the TouchManager can't detect when they are lifted while it is disabled.
void TouchManager::ReleaseAllTouches() {
  // OnFingerUp erases the entry, which ends the loop. The id and position are copies, so they
  // outlive it.
  while (!lastPositions.empty()) {
    auto [id, position] = *lastPositions.begin();
    OnFingerUp(position, id);
  }
}

void TouchManager::OnFingerDown(Vector2 position, int id) {
  lastPositions[id] = position;
  // A negative value means that no finger controls the move gesture. Later fingers don't replace
  // the current one.
  if (movingFinger < 0) movingFinger = id;
  auto freeSlot = std::ranges::find(pinchingFingers, -1, &Finger::Id);
  // Both positions start at the touchdown point, so the first movement is measured from there. A
  // third finger finds no free slot and doesn't affect the zoom.
  if (freeSlot != std::end(pinchingFingers)) *freeSlot = {id, position, position};
  TouchDownAction(position, id);
}

void TouchManager::OnFingerUp(Vector2 position, int id) {
  lastPositions.erase(id);
  // A finger that is still down doesn't take over. The next one to touch down does.
  if (movingFinger == id) movingFinger = -1;
  auto finger = std::ranges::find(pinchingFingers, id, &Finger::Id);
  if (finger != std::end(pinchingFingers)) finger->Id = -1;
  TouchUpAction(position, id);
}

void TouchManager::OnFingerMoved(Vector2 position, int id, bool isAlone) {
  // The finger is new if it touched down while the TouchManager was disabled.
  auto [lastPosition, isNew] = lastPositions.try_emplace(id, position);
  // Zero for a new finger, because try_emplace has just stored its current position. For a known
  // finger, it leaves the stored position unchanged.
  Vector2 movement = position - lastPosition->second;
  lastPosition->second = position;
  TouchMoveAction(position, movement, id);
  if (isAlone && movingFinger == id) MoveGestureAction(position, movement, id);

  auto finger = std::ranges::find(pinchingFingers, id, &Finger::Id);
  if (finger == std::end(pinchingFingers)) return;
  finger->Previous = finger->Last;
  finger->Last = position;
  auto [first, second] = pinchingFingers;
  if (first.Id < 0 || second.Id < 0) return;
  float previousDistance = (first.Previous - second.Previous).Length();
  float distance = (first.Last - second.Last).Length();
  // Positive when the fingers approach each other: if the distance shrinks from 200 to 180, the
  // value is 20.
  ZoomGestureAction(previousDistance - distance, second.Last);
}

void BattleEnvPicker::Update() {
  if (!Enabled) return;
  Ref<Engine::EventSystem> ui = Engine::EventSystem::Current();
  // At most one touch is handled per update: the first that has just begun and isn't over the UI.
  auto touch = std::ranges::find_if(Input.Touches(), [&](const Engine::Touch& candidate) {
    return candidate.Phase == TouchPhase::Began && !(ui && ui->IsPointerOver(candidate.Finger));
  });
  if (touch == Input.Touches().end()) return;
  Vector2 worldPosition = camera->ToWorld(touch->Position, 0).xy();
  // A handler for the field replaces UnhandledTouchAction, but doesn't prevent the search for
  // bodies below.
  if (BattleFieldTouchAction) BattleFieldTouchAction(worldPosition);
  else UnhandledTouchAction(worldPosition);
  if (!VisualTouchAction) return;
  std::vector<Ref<Visual>> touchedBodies = FindTouchedVisuals(worldPosition);
  if (!touchedBodies.empty()) VisualTouchAction(touchedBodies);
}

std::vector<Ref<Visual>> BattleEnvPicker::FindTouchedVisuals(Vector2 worldPosition) const {
  std::vector<Ref<Visual>> touchedBodies;
  for (const Ref<Visual>& body : bodies.VisualEntities()) {
    // Without a filter, all bodies are candidates. The null check has to come first, because the
    // filter and the query dereference the body.
    if (body && (!VisualFilter || VisualFilter(*body)) && VisualTouchedQuery(*body, worldPosition))
      touchedBodies.push_back(body);
  }
  if (VisualSorter) VisualSorter(touchedBodies);
  return touchedBodies;
}

bool BattleEnvPicker::VisualBoxHit(Visual& body, Vector2 worldPosition) {
  Rect box = body.Box();
  return Utils::IsPointInsideBox(box.Center(), box.Size(), worldPosition);
}

}  // namespace App::Vis
