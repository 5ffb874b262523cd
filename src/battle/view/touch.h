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

// The fingers on the battlefield, as swipes and pinches. Places are pixels from the lower left.
class TouchManager {
public:
  bool Enabled = true;  // Else it doesn't look at them.

  Event<Vector2 /*place*/, int /*finger*/> TouchDownAction;
  Event<Vector2, int> TouchUpAction;
  Event<Vector2, Vector2 /*movement*/, int> TouchMoveAction;
  Event<Vector2, Vector2, int> MoveGestureAction;                         // Of one finger alone.
  Event<float /*how much nearer*/, Vector2 /*place*/> ZoomGestureAction;  // Of two. They move apart: below 0.
  Event<Vector2 /*steps to the right and away*/> WheelAction;             // Or two fingers on a touchpad.

  void Update();  // Every frame.

private:
  struct Finger {
    int Id = -1;
    Vector2 Last, Previous;
  };
  void LiftAll();
  void Down(Vector2 place, int id);
  void Up(Vector2 place, int id);
  void Move(Vector2 place, int id, bool isAlone);

  std::map<int, Vector2> lastPositions;
  int moving = -1;  // The finger of the move gesture.
  Finger pinching[2];
};

// Tells what a finger touches on the battlefield, at the moment when it comes down beside the UI.
class BattleEnvPicker {
public:
  BattleEnvPicker(Ref<Engine::Camera> camera, BattleVisualManager& units) : camera(camera), units(units) {}

  bool Enabled = true;
  std::function<void(Vector2 world)> BattleFieldTouchAction;
  std::function<void(const std::vector<Ref<Visual>>&)> VisualTouchAction;  // Those touched; not called for none.
  std::function<bool(const Visual&)> VisualFilter;                         // Who can be touched at all.
  std::function<void(std::vector<Ref<Visual>>&)> VisualSorter;
  std::function<bool(Visual&, Vector2 world)> VisualTouchedQuery = VisualBoxHit;

  void Update();  // Every frame.
  std::vector<Ref<Visual>> FindTouchedVisuals(Vector2 world) const;
  static bool VisualBoxHit(Visual& view, Vector2 world);

private:
  Ref<Engine::Camera> camera;
  BattleVisualManager& units;
};

}  // namespace App::Vis
