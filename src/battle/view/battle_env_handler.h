#pragma once

#include <vector>

#include "base/vector.h"

namespace Lib::Act {
class ActivityManager;
}

namespace App::Vis {

class BattleCam;

// Lets one finger push the field to and fro, and two pull it closer. A quick push slides on for a moment. The wheel does
// both, too.
class BattleEnvHandler {
public:
  BattleEnvHandler(BattleCam& camera, bool canSwipe, bool canZoom)
      : CanSwipe(canSwipe), CanZoom(canZoom), camera(camera) {}

  bool CanSwipe;
  bool CanZoom;
  const Lib::Act::ActivityManager* Scenes = nullptr;  // While one is played nobody can pinch.
  void StopSliding() { speed = 0; }

  void OnTouchDown(Vector2 place, int finger);
  void OnTouchMove(Vector2 place, Vector2 movement, int finger);
  void OnTouchUp(Vector2 place, int finger);
  void OnZoom(float delta, Vector2 center);
  void OnWheel(Vector2 steps);
  void Update();  // Every frame.

private:
  struct Sample {
    Vector2 Position;
    double Time;
  };
  float SpeedAt(Vector2 release) const;
  void Zoom(float pixels);

  BattleCam& camera;
  int fingerId = -1;             // The one that pushes.
  std::vector<int> fingersOnUi;  // Those that came down on a card or a button: they don't pinch.
  std::vector<Sample> samples;
  float direction = 0;
  float speed = 0;  // Units a frame.
};

}  // namespace App::Vis
