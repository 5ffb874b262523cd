#pragma once

#include <set>
#include <vector>

#include "motion/time_controler.h"

namespace Quillon {

class TransformAnimatorUltimate;

// What each part of a transform animator can have for itself: a clock of its own.
struct TimingSettings {
  bool AdvancedTiming = false;  // Else it goes by the animator's clock.
  TimeControler TimeSettings;
  FIELDS(AdvancedTiming, TimeSettings)
};

struct RotationSettings : TimingSettings {
  bool AngleSettings = false;      // Else all around,
  bool ReverseRotation = true;     // clockwise.
  Vector2 AngleRange = {90, -90};  // Degrees.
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
  Vector2 StartPosition;  // Of the first four shapes the middle,
  Vector2 Range;          // and their size.
  Vector2 From, To;       // Of Position.
  Ref<Engine::Object> StartTransform, EndTransform;
  std::vector<Vector3> Path;
  bool ContinueToStart = true;       // Beyond its end the path begins anew.
  bool RotationByDirection = false;  // It looks where it goes,
  float MinimalDistance = 0.35f;     // and turns after so much of the way.
  bool FlipScaleY = false;           // Going left it stands on its head, unless it's flipped.
  bool InverseFlip = false;
  FIELDS_WITH_BASE(TimingSettings, MoveMode, Shape, StartPosition, Range, From, To, StartTransform, EndTransform, Path,
                   ContinueToStart, RotationByDirection, MinimalDistance, FlipScaleY, InverseFlip)

  Vector2 At(float t) const;
};
ENUM_NAMES(PositionSettings::MoveModes, Both, X, Y, Off)
ENUM_NAMES(PositionSettings::Shapes, Circle, Rectangle, RectangleUniform, Range, Position, PositionByTransform, Path)

// Something that happens once when an animator begins or ends. It acts on the animator's own object, or on other
// animators.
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
  Targets Target = Targets::Position;  // Only while the animator moves this; the clocks of the others don't count.
  ActionTypes ActionType = ActionTypes::ResetTimer;
  Vector2 Position;
  float Rotation = 0;
  Vector2 Scale;
  std::vector<Ref<Engine::Object>> Animators;  // For the last four.
  bool Active = true;                          // For pictures.
  FIELDS(Event, Target, ActionType, Position, Rotation, Scale, Animators, Active)
};
ENUM_NAMES(TransformAction::Events, Enable, StartDelayFirstTime, Start, End, OnPlay)
ENUM_NAMES(TransformAction::Targets, Position, Rotation, Scale)
ENUM_NAMES(TransformAction::ActionTypes, Position, Rotation, Scale, Renderer, RendererWithChildrens, ResetTimer,
           ResetAllTimersChildren, Play, Stop)

// Moves, turns and scales an object, over and over.
class TransformAnimatorUltimate final : public UpdateInEditorCore, public IResetTimers {
public:
  Ref<Engine::Object> Target;  // Its own, unless the template says otherwise.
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
  void Raise(TransformAction::Events event, std::optional<TransformAction::Targets> only = {});
  void Process(const TransformAction& action);
  bool IsAnimating(TransformAction::Targets target) const;
  std::set<TimeControler*> ActiveTimers();  // Those that anything goes by.
  void FaceDirection();

  std::optional<Vector2> lastPosition;  // Where it last turned.
};

}  // namespace Quillon
