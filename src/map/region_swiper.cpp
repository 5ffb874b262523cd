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

WorldMap& MapRegionSwiper::GetMap() const { return *Get<WorldMap>(); }

void MapRegionSwiper::Frame() {
  if (isSliding || !GetMap().Region()) return;
  if (!IsAllowed || !GetMap().Active()) return CancelSwipe();
  Ref<Engine::EventSystem> eventSystem = Engine::EventSystem::Current();
  if (!eventSystem) return;  // Touch input is disabled.
  for (const Engine::Touch& touch : Input.Touches()) {
    if (touch.Phase == Engine::TouchPhase::Began && eventSystem->IsPointerOver(touch.Finger)) {
      // The player touched the UI. Stop dragging and leave the region where it is until the next touch.
      draggingFinger = -1;
    } else if (touch.Phase == Engine::TouchPhase::Began && draggingFinger < 0 && GetMap().CanProcessTouchOnTheMap()) {
      draggingFinger = touch.Finger;
      dragStart = touch.Position;
    } else if (touch.Finger == draggingFinger) {
      DragRegion(touch.Position);
      if (touch.IsOver()) EndSwipe();
    }
  }
}

// Stops dragging and moves the region back, for example because something covers the map.
void MapRegionSwiper::CancelSwipe() {
  if (draggingFinger < 0) return;
  draggingFinger = -1;
  Engine::Run(this, SlideRegion(/*targetX*/ 0, /*direction*/ 0, /*instant*/ true));
}

void MapRegionSwiper::DragRegion(Vector2 touchPosition) {
  Ref<Engine::Camera> camera = GetMap().Camera;
  float distance = camera->ToWorld(touchPosition, 0).x - camera->ToWorld(dragStart, 0).x;
  float regionWidth = GetMap().Region()->Width();
  bool canShowNext = GetMap().CanShow(/*isNext*/ true);
  bool canShowPrevious = GetMap().CanShow(/*isNext*/ false);
  // In a direction with no other region to reveal, the current one can only be dragged a little.
  float maxLeft = canShowNext ? regionWidth : EdgeSpringLength;
  float maxRight = canShowPrevious ? regionWidth : EdgeSpringLength;
  GetMap().Region()->Owner()->SetLocalX(std::clamp(distance, -maxLeft, maxRight));
  if ((touchPosition - dragStart).Length() <= SwipePixTreshold) return;
  IsSwiping = true;
  Lib::Ui::UiManager::Current()->PopoverManager.Close();  // The object that the popover explains is moving away.
}

void MapRegionSwiper::EndSwipe() {
  draggingFinger = -1;
  float offset = GetMap().Region()->Owner()->LocalPosition().x;
  if (std::abs(offset) >= SwipeAwayDistance) Swipe(offset > 0 ? 1 : -1);
  else Engine::Run(this, SlideRegion(/*targetX*/ 0, /*direction*/ 0, /*instant*/ false));  // Back to the middle.
}

void MapRegionSwiper::Swipe(int direction, bool instant) {
  Lib::Snd::SoundManager::Current()->PlaySfx("Swipe");
  Rect view = GetMap().Camera->View();
  float targetX = float(direction) * (view.width + GetMap().Region()->Width()) / 2;  // Just out of view.
  Engine::Run(this, SlideRegion(targetX, direction, instant));
}

Engine::Coroutine MapRegionSwiper::SlideRegion(float targetX, int direction, bool instant) {
  float duration = instant ? 0 : 0.1F;
  isSliding = true;
  Ref<Engine::Object> region = GetMap().Region()->Owner();
  float startX = region->LocalPosition().x;
  float progress = 0;
  while (progress < 1 && region) {
    progress = duration > 0 ? std::min(1.0F, progress + Engine::Time.Step / duration) : 1;
    region->SetLocalX(startX + (targetX - startX) * progress);
    co_await Engine::NextFrame();
  }
  isSliding = false;
  // A region that leaves to the left makes room for the next one. With a direction of 0, it stays.
  bool isNext = direction < 0;
  if (region && direction != 0) GetMap().ShowNeighbour(isNext);
  IsSwiping = false;
}

}  // namespace App::Map
