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
      Up(touch.Position, touch.Finger);
    } else if (touch.Phase == TouchPhase::Moved) {
      Move(touch.Position, touch.Finger, Input.Touches().size() == 1);
    } else if (touch.Phase == TouchPhase::Began) {
      Down(touch.Position, touch.Finger);
    }
  }
  if (Vector2 steps(Input.HorizontalWheel(), Input.Wheel()); steps != Vector2()) WheelAction(steps);
}

// Treats all fingers as lifted, because this can't detect when they are lifted while it is disabled.
void TouchManager::ReleaseAllTouches() {
  while (!lastPositions.empty()) {
    auto [id, position] = *lastPositions.begin();
    Up(position, id);
  }
}

void TouchManager::Down(Vector2 position, int id) {
  lastPositions[id] = position;
  if (moving < 0) moving = id;
  auto free = std::ranges::find(pinching, -1, &Finger::Id);
  if (free != std::end(pinching)) *free = {id, position, position};
  TouchDownAction(position, id);
}

void TouchManager::Up(Vector2 position, int id) {
  lastPositions.erase(id);
  if (moving == id) moving = -1;
  auto finger = std::ranges::find(pinching, id, &Finger::Id);
  if (finger != std::end(pinching)) finger->Id = -1;
  TouchUpAction(position, id);
}

void TouchManager::Move(Vector2 position, int id, bool isAlone) {
  auto [last, isNew] = lastPositions.try_emplace(id, position);  // New if the finger came down while this was disabled.
  Vector2 movement = position - last->second;
  last->second = position;
  TouchMoveAction(position, movement, id);
  if (isAlone && moving == id) MoveGestureAction(position, movement, id);

  auto finger = std::ranges::find(pinching, id, &Finger::Id);
  if (finger == std::end(pinching)) return;
  finger->Previous = finger->Last;
  finger->Last = position;
  auto [first, second] = pinching;
  if (first.Id < 0 || second.Id < 0) return;
  float previousDistance = (first.Previous - second.Previous).Length();
  float distance = (first.Last - second.Last).Length();
  ZoomGestureAction(previousDistance - distance, second.Last);
}

void BattleEnvPicker::Update() {
  if (!Enabled) return;
  Ref<Engine::EventSystem> ui = Engine::EventSystem::Current();
  auto touch = std::ranges::find_if(Input.Touches(), [&](const Engine::Touch& candidate) {
    return candidate.Phase == TouchPhase::Began && !(ui && ui->IsPointerOver(candidate.Finger));
  });
  if (touch == Input.Touches().end()) return;
  Vector2 world = camera->ToWorld(touch->Position, 0).xy();
  if (BattleFieldTouchAction) BattleFieldTouchAction(world);
  if (!VisualTouchAction) return;
  std::vector<Ref<Visual>> touched = FindTouchedVisuals(world);
  if (!touched.empty()) VisualTouchAction(touched);
}

std::vector<Ref<Visual>> BattleEnvPicker::FindTouchedVisuals(Vector2 world) const {
  std::vector<Ref<Visual>> touched;
  for (const Ref<Visual>& view : units.VisualEntities()) {
    if (view && (!VisualFilter || VisualFilter(*view)) && VisualTouchedQuery(*view, world)) touched.push_back(view);
  }
  if (VisualSorter) VisualSorter(touched);
  return touched;
}

bool BattleEnvPicker::VisualBoxHit(Visual& view, Vector2 world) {
  Rect box = view.Box();
  return Utils::IsPointInsideBox(box.Center(), box.Size(), world);
}

}  // namespace App::Vis
