#pragma once

#include "base/vector.h"
#include "engine/canvas/event_system.h"
#include "engine/core/component_class.h"
#include "engine/core/coroutine.h"

namespace App::Map {

class WorldMap;

// Lets the player swipe between regions: dragging the current one far enough to the side reveals the next or previous
// one.
class MapRegionSwiper final : public Engine::Component {
public:
  float EdgeSpringLength = 1;   // How far the region can be dragged in a direction with no other region to reveal.
  float SwipeAwayDistance = 2;  // How far the region has to be dragged to switch to another one.
  float SwipePixTreshold = Engine::EventSystem::TapTolerance();  // Touches that move further than this aren't taps.
  FIELDS(EdgeSpringLength, SwipeAwayDistance, SwipePixTreshold)

  bool IsAllowed = true;
  bool IsSwiping = false;  // True from the start of a swipe until the region has settled. Blocks taps on the map.
  // Switches to another region. If `direction` is 1, the map slides to the right and the previous region appears. If it
  // is -1, the map slides to the left and the next region appears.
  void Swipe(int direction, bool instant = false);

  void Frame() override;

private:
  void DragRegion(Vector2 touchPosition);
  void EndSwipe();
  void CancelSwipe();
  // Moves the region to `targetX`. Then shows the previous region if `direction` is 1, or the next one if it is -1.
  Engine::Coroutine SlideRegion(float targetX, int direction, bool instant);
  WorldMap& GetMap() const;

  int draggingFinger = -1;  // The ID of the finger dragging the region, or -1.
  Vector2 dragStart;
  bool isSliding = false;
};

}  // namespace App::Map
