#pragma once

#include <set>
#include <vector>

#include "motion/time_controler.h"

namespace Quillon {

class TransformAnimatorUltimate;

// The clock for one property of a transform animator: rotation, scale or position.
struct TimingSettings {
  bool AdvancedTiming = false;  // If false, the animator's clock is used.
  TimeControler TimeSettings;
  FIELDS(AdvancedTiming, TimeSettings)
};

struct RotationSettings : TimingSettings {
  bool AngleSettings = false;      // If false, the object makes a full turn.
  bool ReverseRotation = true;     // True if a full turn is clockwise.
  Vector2 AngleRange = {90, -90};  // In degrees.
  float AngleShift = 0;
  bool UseLocalSpace = false;
  FIELDS_WITH_BASE(TimingSettings, AngleSettings, ReverseRotation, AngleRange, AngleShift, UseLocalSpace)
};

struct ScaleSettings : TimingSettings {
  enum class ScaleMode { Together, x, y, Separately };
  ScaleMode Mode = ScaleMode::Together;
  Vector2 ScaleRange = {1, 1.25f};
  Vector2 ScaleRangeX = {1, 1.25f};
  Vector2 ScaleRangeY = {1.25f, 1};
  FIELDS_WITH_BASE(TimingSettings, Named("ScaleMode", Mode), ScaleRange, ScaleRangeX, ScaleRangeY)
};
ENUM_NAMES(ScaleSettings::ScaleMode, Together, x, y, Separately)

struct PositionSettings : TimingSettings {
  enum class MoveModes { Both, X, Y, Off };
  enum class Shapes { Circle, Rectangle, RectangleUniform, Range, Position, PositionByTransform, Path };

  MoveModes MoveMode = MoveModes::Both;
  Shapes Shape = Shapes::Range;
  // The centre and the size of the circle or rectangle. For Shapes::Range, the object moves from StartPosition - Range
  // to StartPosition + Range / 2.
  Vector2 StartPosition;
  Vector2 Range;
  Vector2 From, To;  // The start and the end of the movement. Only for Shapes::Position.
  Ref<Engine::Object> StartTransform, EndTransform;
  std::vector<Vector3> Path;
  bool ContinueToStart = true;       // If true, the path wraps around at its end.
  bool RotationByDirection = false;  // Rotates the object to face the direction it moves in.
  float MinimalDistance = 0.35f;     // How far the object has to move before it is rotated again.
  // Mirrors the object vertically while it moves up, or while it moves down if InverseFlip is set.
  bool FlipScaleY = false;
  bool InverseFlip = false;
  FIELDS_WITH_BASE(TimingSettings, MoveMode, Shape, StartPosition, Range, From, To, StartTransform, EndTransform, Path,
                   ContinueToStart, RotationByDirection, MinimalDistance, FlipScaleY, InverseFlip)

  Vector2 PositionAt(float t) const;
};
ENUM_NAMES(PositionSettings::MoveModes, Both, X, Y, Off)
ENUM_NAMES(PositionSettings::Shapes, Circle, Rectangle, RectangleUniform, Range, Position, PositionByTransform, Path)

// An action triggered by an event, such as the start or the end of an animation. Changes the animator's own object, or
// controls other animators.
struct TransformAction {
  enum class Events { Enable, StartDelayFirstTime, Start, End, OnPlay };
  enum class Targets { Position, Rotation, Scale };
  enum class ActionTypes {
    Position,
    Rotation,
    Scale,
    Renderer,
    RendererWithChildrens,
    ResetTimer,
    ResetAllTimersChildren,
    Play,
    Stop
  };

  Events Event = Events::Enable;
  // The action is performed only if the animator animates this property. Both the animator's clock and the property's
  // own clock can trigger it.
  Targets Target = Targets::Position;
  ActionTypes ActionType = ActionTypes::ResetTimer;
  Vector2 Position;
  float Rotation = 0;
  Vector2 Scale;
  std::vector<Ref<Engine::Object>> Animators;  // The animators to control. Only for the last four action types.
  bool Active = true;                          // For the action types that show or hide renderers.
  FIELDS(Event, Target, ActionType, Position, Rotation, Scale, Animators, Active)
};
ENUM_NAMES(TransformAction::Events, Enable, StartDelayFirstTime, Start, End, OnPlay)
ENUM_NAMES(TransformAction::Targets, Position, Rotation, Scale)
ENUM_NAMES(TransformAction::ActionTypes, Position, Rotation, Scale, Renderer, RendererWithChildrens, ResetTimer,
           ResetAllTimersChildren, Play, Stop)

// Moves, rotates and scales an object repeatedly.
class TransformAnimatorUltimate final : public UpdateInEditorCore, public IResetTimers {
public:
  Ref<Engine::Object> Target;  // By default, the component's own object.
  TimeControler GlobalTimeSettings;
  bool Position = false, Rotation = false, Scale = false;
  Quillon::PositionSettings PositionSettings;
  Quillon::RotationSettings RotationSettings;
  Quillon::ScaleSettings ScaleSettings;
  std::vector<TransformAction> Actions;
  FIELDS(Target, GlobalTimeSettings, Position, Rotation, Scale, PositionSettings, RotationSettings, ScaleSettings,
         Actions)

  void Play();
  void Stop();
  void ResetTimers() override { Enabled(); }

  void Created() override;
  void Enabled() override;

protected:
  void OnUpdate() override;

private:
  void PerformActions(TransformAction::Events event, std::optional<TransformAction::Targets> property = {});
  void Perform(const TransformAction& action);
  bool IsAnimating(TransformAction::Targets target) const;
  std::set<TimeControler*> ActiveTimers();  // Returns all clocks that are in use.
  void ApplyPosition(float progress);
  void RotateByMovement();

  std::optional<Vector2> lastPosition;  // Where RotateByMovement last rotated the object.
};

}  // namespace Quillon
