#pragma once

#include "base/vector.h"
#include "engine/canvas/event_system.h"
#include "engine/core/component_class.h"
#include "engine/core/coroutine.h"

namespace App::Map {

class WorldMap;

// Lets a finger pull the region along. Far enough, and the next one comes.
class MapRegionSwiper final : public Engine::Component {
public:
  float EdgeSpringLength = 1;                                    // So far it gives way where the map ends,
  float SwipeAwayDistance = 2;                                   // and so far it has to go elsewhere.
  float SwipePixTreshold = Engine::EventSystem::TapTolerance();  // From here on it is no tap any longer.
  FIELDS(EdgeSpringLength, SwipeAwayDistance, SwipePixTreshold)

  bool IsAllowed = true;
  bool IsSwiping = false;  // Pins don't answer meanwhile.
  // By itself: +1 is towards the right, which brings the region before this one.
  void Swipe(int direction, bool instant = false);

  void Frame() override;

private:
  void DragTo(Vector2 pixel);
  void Release();
  void CancelSwipe();
  Engine::Coroutine Slide(float to, int direction, bool instant);
  WorldMap& Map() const;

  int finger = -1;
  Vector2 start;
  bool isSliding = false;
};

}  // namespace App::Map
