#pragma once

#include <string>
#include <vector>

#include "figure/visual.h"

// Small components for JSON templates. They determine where an object appears, or when it is visible.
namespace App::Vis {

// Defines the attachment point that an effect appears at. Part of the effect's template.
class PoiList final : public Engine::Component {
public:
  std::string PoiName;
  FIELDS(PoiName)
};

// Positions an object by a certain point, for example its foot: SetPosition moves that point to the given position.
class Pivot final : public Engine::Component {
public:
  Vector3 PivotPos;  // Relative to the object.
  FIELDS(PivotPos)
  void SetPosition(Vector3 position) { Owner()->SetPosition(position - PivotPos); }
};

// Follows another object, which can be anywhere in the scene.
class PositionKeeper final : public Engine::Component {
public:
  Ref<Engine::Object> ParentTransform;
  Vector3 Offset;
  bool RespectScale = false;  // Multiplies the offset by the other object's scale.
  FIELDS(ParentTransform, Offset, RespectScale)
  void LateFrame() override;
};

// Moves its object to a random position nearby when it is created.
class PositionRandomizer final : public Engine::Component {
public:
  Vector3 RandomizedShift;  // The size of the area. The original position is its centre.
  FIELDS(RandomizedShift)
  void Created() override;
};

// Keeps its object at the same position or size on the screen while the main camera moves and zooms.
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
  float originalCamHeight = 0;  // The camera's Size when the position was set, or in the first frame.
};

// A part of a unit, such as a flag or a crack, that is visible only while the unit's health is within a range.
class ActiveLimit final : public Engine::Component {
public:
  int From = 0, To = 100;  // In percent, inclusive.
  FIELDS(From, To)
};

// Shows and hides all parts of a unit that have an ActiveLimit.
class ActiveLimitRoot final : public Engine::Component, public IValueChangeReactor {
public:
  void Init(int value, Visual& visual, Ref<IEffectManager> effectManager) override;
  void ValueChanged(int value) override;

private:
  std::vector<Ref<ActiveLimit>> limits;
};

}  // namespace App::Vis
