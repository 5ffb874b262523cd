#pragma once

#include <vector>

#include "base/vector.h"

namespace Lib::Act {
class ActivityManager;
}

namespace App::Vis {

class BattleCam;

// Lets the player scroll the field with one finger and zoom with two. After a quick swipe, the field scrolls on for a
// moment. The mouse wheel can do both, too.
class BattleEnvHandler {
public:
  BattleEnvHandler(BattleCam& camera, bool canSwipe, bool canZoom)
      : CanSwipe(canSwipe), CanZoom(canZoom), camera(camera) {}

  bool CanSwipe;
  bool CanZoom;
  const Lib::Act::ActivityManager* CutScenes = nullptr;  // While a cut scene runs, the player can't zoom.
  void StopSliding() { speed = 0; }                      // Ends the movement after a swipe.

  void OnTouchDown(Vector2 position, int finger);
  void OnTouchMove(Vector2 position, Vector2 movement, int finger);
  void OnTouchUp(Vector2 position, int finger);
  void OnZoom(float pixels, Vector2 center);
  void OnWheel(Vector2 steps);
  void Update();  // Call this in every frame.

private:
  struct Sample {
    Vector2 Position;
    double Time;
  };
  float GetSwipeSpeed(Vector2 releasePosition) const;
  void Zoom(float pixels);

  BattleCam& camera;
  int fingerId = -1;             // The finger that scrolls, or -1.
  std::vector<int> fingersOnUi;  // Fingers that touched a card or a button first. They block zooming.
  std::vector<Sample> samples;   // The movement of the finger that scrolls.
  float direction = 0;           // 1 if the camera slides to the right, -1 to the left.
  float speed = 0;               // In units per frame.
};

}  // namespace App::Vis
