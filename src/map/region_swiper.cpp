#include "map/region_swiper.h"

#include <algorithm>
#include <cmath>

#include "engine/core/frame_time.h"
#include "engine/core/input.h"
#include "engine/draw/camera.h"
#include "map/world_map.h"
#include "res/sound_manager.h"
#include "ui/ui_manager.h"

namespace App::Map {

using Engine::Input;

WorldMap& MapRegionSwiper::Map() const { return *Get<WorldMap>(); }

void MapRegionSwiper::Frame() {
  if (isSliding || !Map().Region()) return;
  if (!IsAllowed || !Map().Active()) return CancelSwipe();
  Ref<Engine::EventSystem> eventSystem = Engine::EventSystem::Current();
  if (!eventSystem) return;  // Touch input is disabled.
  for (const Engine::Touch& touch : Input.Touches()) {
    if (touch.Phase == Engine::TouchPhase::Began && eventSystem->IsPointerOver(touch.Finger)) {
      // The player has touched the UI. Stop dragging and leave the region where it is until the next touch.
      finger = -1;
    } else if (touch.Phase == Engine::TouchPhase::Began && finger < 0 && Map().CanProcessTouchOnTheMap()) {
      finger = touch.Finger;
      dragStart = touch.Position;
    } else if (touch.Finger == finger) {
      DragTo(touch.Position);
      if (touch.IsOver()) Release();
    }
  }
}

// Moves the region back if the player was dragging it, for example when the map is covered.
void MapRegionSwiper::CancelSwipe() {
  if (finger < 0) return;
  finger = -1;
  Engine::Run(this, Slide(0, 0, true));
}

void MapRegionSwiper::DragTo(Vector2 pixel) {
  Ref<Engine::Camera> camera = Map().Camera;
  float distance = camera->ToWorld(pixel, 0).x - camera->ToWorld(dragStart, 0).x;
  float width = Map().Region()->Width();
  float maxLeft = Map().CanShow(true) ? width : EdgeSpringLength;
  float maxRight = Map().CanShow(false) ? width : EdgeSpringLength;
  Map().Region()->Owner()->SetLocalX(std::clamp(distance, -maxLeft, maxRight));
  if ((pixel - dragStart).Length() <= SwipePixTreshold) return;
  IsSwiping = true;
  Lib::Ui::UiManager::Current()->PopoverManager.Close();  // The popover belongs to something that moves away.
}

void MapRegionSwiper::Release() {
  finger = -1;
  float x = Map().Region()->Owner()->LocalPosition().x;
  if (std::abs(x) >= SwipeAwayDistance) Swipe(x > 0 ? 1 : -1);
  else Engine::Run(this, Slide(0, 0, false));
}

void MapRegionSwiper::Swipe(int direction, bool instant) {
  Lib::Snd::SoundManager::Current()->PlaySfx("Swipe");
  Rect view = Map().Camera->View();
  Engine::Run(this, Slide(float(direction) * (view.width + Map().Region()->Width()) / 2, direction, instant));
}

Engine::Coroutine MapRegionSwiper::Slide(float to, int direction, bool instant) {
  float seconds = instant ? 0 : 0.1F;
  isSliding = true;
  Ref<Engine::Object> region = Map().Region()->Owner();
  float from = region->LocalPosition().x;
  for (float t = 0; t < 1 && region;) {
    t = seconds > 0 ? std::min(1.0F, t + Engine::Time.Step / seconds) : 1;
    region->SetLocalX(from + (to - from) * t);
    co_await Engine::NextFrame();
  }
  isSliding = false;
  if (region && direction != 0) Map().ShowNeighbour(direction < 0);
  IsSwiping = false;
}

}  // namespace App::Map
