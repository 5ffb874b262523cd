#pragma once

#include <string>
#include <vector>

#include "figure/visual.h"

// Small things that templates carry to place parts of themselves, or to show them at the right time.
namespace App::Vis {

// On an effect's template: the point of a body to which it belongs.
class PoiList final : public Engine::Component {
public:
  std::string PoiName;
  FIELDS(PoiName)
};

// An object's foot, or whatever else of it shall be put somewhere.
class Pivot final : public Engine::Component {
public:
  Vector3 PivotPos;  // From the object's own place.
  FIELDS(PivotPos)
  void SetPosition(Vector3 place) { Owner()->SetPosition(place - PivotPos); }
};

// Follows another object at a distance, wherever the two hang in the tree.
class PositionKeeper final : public Engine::Component {
public:
  Ref<Engine::Object> ParentTransform;
  Vector3 Offset;
  bool RespectScale = false;  // A larger one is followed at a larger distance.
  FIELDS(ParentTransform, Offset, RespectScale)
  void LateFrame() override;
};

// Begins anywhere near its place.
class PositionRandomizer final : public Engine::Component {
public:
  Vector3 RandomizedShift;  // The size of the box around it.
  FIELDS(RandomizedShift)
  void Created() override;
};

// Stays at its place on the screen, while the main camera moves and zooms.
class ScreenPosition final : public Engine::Component {
public:
  bool KeepPosition = false;
  bool KeepScale = false;
  bool InCenterOfScreen = false;
  FIELDS(KeepPosition, KeepScale, InCenterOfScreen)
  void SetPosition(Vector2 pixel);
  void SetToCenterOfScreen();
  void Frame() override;

private:
  Vector2 pixel;
  float originalCamHeight = 0;  // When it was placed, or first seen.
};

// A part that is there only while the unit has so much health: a flag that falls, a crack.
class ActiveLimit final : public Engine::Component {
public:
  int From = 0, To = 100;  // Percent, both included.
  FIELDS(From, To)
};

// Shows and hides the ActiveLimits of a unit.
class ActiveLimitRoot final : public Engine::Component, public IValueChangeReactor {
public:
  void Init(int value, Visual& visual, Ref<IEffectManager> effectManager) override;
  void ValueChanged(int value) override;

private:
  std::vector<Ref<ActiveLimit>> limits;
};

}  // namespace App::Vis
