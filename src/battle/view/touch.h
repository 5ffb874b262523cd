#pragma once

#include <functional>
#include <map>
#include <vector>

#include "base/event.h"
#include "base/vector.h"

namespace Engine {
class Camera;
}

namespace App::Vis {

class BattleVisualManager;
class Visual;

// Recognises swipes, pinches and the mouse wheel on the battlefield. Positions are in pixels from the lower left
// corner.
class TouchManager {
public:
  bool Enabled = true;  // If false, all fingers count as lifted.

  Event<Vector2 /*position*/, int /*finger*/> TouchDownAction;
  Event<Vector2, int> TouchUpAction;
  Event<Vector2, Vector2 /*movement*/, int> TouchMoveAction;
  Event<Vector2, Vector2, int> MoveGestureAction;                          // Only sent for a single finger.
  Event<float /*pixels closer*/, Vector2 /*position*/> ZoomGestureAction;  // Negative when two fingers move apart.
  Event<Vector2 /*steps to the right and up*/> WheelAction;                // Also sent when scrolling on a touchpad.

  void Update();  // Call this every frame.

private:
  struct Finger {
    int Id = -1;
    Vector2 Last, Previous;
  };
  void ReleaseAllTouches();
  void OnFingerDown(Vector2 position, int id);
  void OnFingerUp(Vector2 position, int id);
  void OnFingerMoved(Vector2 position, int id, bool isAlone);

  std::map<int, Vector2> lastPositions;
  int movingFinger = -1;  // The finger of the move gesture, or -1.
  Finger pinchingFingers[2];
};

// Reports which position and which bodies the player touches on the battlefield. Ignores touches on the UI.
class BattleEnvPicker {
public:
  BattleEnvPicker(Ref<Engine::Camera> camera, BattleVisualManager& bodies) : camera(camera), bodies(bodies) {}

  bool Enabled = true;
  std::function<void(Vector2 worldPosition)> BattleFieldTouchAction;
  Event<Vector2 /*worldPosition*/> UnhandledTouchAction;  // Sent if BattleFieldTouchAction isn't set.
  // Called with the touched bodies, if there are any.
  std::function<void(const std::vector<Ref<Visual>>&)> VisualTouchAction;
  std::function<bool(const Visual&)> VisualFilter;  // Returns false for bodies that can't be touched.
  std::function<void(std::vector<Ref<Visual>>&)> VisualSorter;
  std::function<bool(Visual&, Vector2 worldPosition)> VisualTouchedQuery = VisualBoxHit;

  void Update();  // Call this every frame.
  std::vector<Ref<Visual>> FindTouchedVisuals(Vector2 worldPosition) const;
  static bool VisualBoxHit(Visual& body, Vector2 worldPosition);

private:
  Ref<Engine::Camera> camera;
  BattleVisualManager& bodies;
};

}  // namespace App::Vis
