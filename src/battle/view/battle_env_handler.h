#pragma once

#include <vector>

#include "base/vector.h"

namespace Lib::Act {
class ActivityManager;
}

namespace App::Vis {

class BattleCam;

// Lets the player scroll the field with one finger and zoom with two, or do both with the mouse wheel. After a quick
// swipe, the field keeps scrolling for a moment.
class BattleEnvHandler {
public:
  BattleEnvHandler(BattleCam& camera, bool canSwipe, bool canZoom)
      : CanSwipe(canSwipe), CanZoom(canZoom), camera(camera) {}

  bool CanSwipe;
  bool CanZoom;
  const Lib::Act::ActivityManager* CutScenes = nullptr;  // While a cut scene runs, the player can't zoom.
  void StopSliding() { speed = 0; }                      // Stops the field if it is still scrolling after a swipe.

  void OnTouchDown(Vector2 position, int finger);
  void OnTouchMove(Vector2 position, Vector2 movement, int finger);
  void OnTouchUp(Vector2 position, int finger);
  void OnZoom(float pixels, Vector2 center);
  void OnWheel(Vector2 steps);
  void Update();  // Call this every frame.

private:
  struct Sample {
    Vector2 Position;
    double Time;
  };
  float GetSwipeSpeed(Vector2 releasePosition) const;
  void Zoom(float pixels);

  BattleCam& camera;
  int fingerId = -1;             // The finger that scrolls, or -1.
  std::vector<int> fingersOnUi;  // Fingers that touched down on the UI, for example on a card. They block zooming.
  std::vector<Sample> samples;   // The positions of the scrolling finger since it touched down.
  float direction = 0;           // 1 if the camera keeps moving to the right after a swipe, -1 to the left.
  float speed = 0;               // The camera's speed after a swipe, in units per frame.
};

}  // namespace App::Vis
