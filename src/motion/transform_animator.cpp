/*
 * Turns the progress of up to four clocks into the position, rotation and scale of Target.
 * Creation gives the clocks callbacks that run matching actions, and enabling starts the clocks
 * and, unless the mode is OnPlay, applies a first pose. Each update then advances the shared clock
 * once, plus the own clock of each animated property that has one, and writes the resulting
 * values. lastPosition is kept between updates as the reference point for turning the object along
 * its movement.
 */
#include "motion/transform_animator.h"

#include <ranges>

#include "engine/canvas/graphic.h"
#include "engine/draw/renderer.h"
#include "motion/math_helper.h"

namespace Quillon {

using namespace MathHelper;
using Events = TransformAction::Events;

Vector2 PositionSettings::PositionAt(float t) const {
  // The offsets for both rectangle shapes are added to this corner, not to the centre. With
  // StartPosition (0, 0) and Range (4, 2) it is (-2, 1).
  Vector2 corner = {StartPosition.x - Range.x * 0.5f, StartPosition.y + Range.y * 0.5f};
  switch (Shape) {
    case Shapes::Circle: return GetCirclePosition(Range.x * 0.5f, Range.y * 0.5f, t) + StartPosition;
    case Shapes::Rectangle: return GetRectPosition(Range.x, Range.y, t) + corner;
    case Shapes::RectangleUniform: return GetRectPositionUniform(Range.x, Range.y, t) + corner;
    case Shapes::Range:
      // With StartPosition.x = 0 and Range.x = 2, x goes from -2 to 1, so t = 0.5 gives -0.5 and
      // not StartPosition.
      return Lerp(StartPosition - Range, StartPosition + Range * 0.5f, t);  // The range isn't symmetrical.
    case Shapes::Position: return Lerp(From, To, t);
    case Shapes::PositionByTransform:
      // Both ends are read on each call, so the movement follows ends that move themselves. If
      // either is missing, the result is (0, 0).
      return StartTransform && EndTransform
                 ? Lerp(StartTransform->LocalPosition(), EndTransform->LocalPosition(), t).xy()
                 : Vector2();
    case Shapes::Path: return GetLinePosition(Path, t, ContinueToStart).xy();
  }
  return {};
}

void TransformAnimatorUltimate::Created() {
  if (!Target) Target = Owner();
  auto connectActions = [this](TimeControler& clock, std::optional<TransformAction::Targets> property) {
    // A clock holds a single callback, so this replaces any earlier one. ProcessEnd triggers no
    // actions.
    clock.Action() = [this, property](BasicT::ActionTypes type) {
      if (type == BasicT::ActionTypes::FirstTimeDelayStart) PerformActions(Events::StartDelayFirstTime, property);
      if (type == BasicT::ActionTypes::ProgressStart) PerformActions(Events::Start, property);
      if (type == BasicT::ActionTypes::ProgressCompleted) PerformActions(Events::End, property);
    };
  };
  // The shared clock passes no property, so its events reach the actions of every animated
  // property. The other three clocks reach only the actions whose Target is their own property.
  connectActions(GlobalTimeSettings, {});
  connectActions(PositionSettings.TimeSettings, TransformAction::Targets::Position);
  connectActions(RotationSettings.TimeSettings, TransformAction::Targets::Rotation);
  connectActions(ScaleSettings.TimeSettings, TransformAction::Targets::Scale);
}

void TransformAnimatorUltimate::Enabled() {
  UpdateInEditorCore::Enabled();
  // Unlike Play, this starts all four clocks, whether or not a property uses them.
  for (TimeControler* clock : {&GlobalTimeSettings, &PositionSettings.TimeSettings, &ScaleSettings.TimeSettings,
                               &RotationSettings.TimeSettings})
    clock->Play();
  PerformActions(Events::Enable);
  // Only the mode of the shared clock is checked here, but Stop also stops the own clocks that are
  // in use. In the other modes, the immediate update applies the pose without waiting for the next
  // one.
  if (GlobalTimeSettings.Mode == PlayMode::OnPlay) Stop();  // Until Play is called.
  else OnUpdate();
}

// Properties without AdvancedTiming share one clock, and the set keeps it from being listed twice.
// If rotation and position share it and scale has its own, the result has two clocks, and Play
// starts each of them once.
std::set<TimeControler*> TransformAnimatorUltimate::ActiveTimers() {
  std::set<TimeControler*> clocks;
  auto addClock = [&](bool isUsed, TimingSettings& settings) {
    if (isUsed) clocks.insert(settings.AdvancedTiming ? &settings.TimeSettings : &GlobalTimeSettings);
  };
  addClock(Rotation, RotationSettings);
  addClock(Position, PositionSettings);
  addClock(Scale, ScaleSettings);
  return clocks;
}

void TransformAnimatorUltimate::Play() {
  std::set<TimeControler*> clocks = ActiveTimers();
  for (TimeControler* clock : clocks) clock->Play();
  // The actions run after the clocks have started, so an action that stops this animator isn't
  // undone by the loop above.
  if (!clocks.empty()) PerformActions(Events::OnPlay);
}
void TransformAnimatorUltimate::Stop() {
  for (TimeControler* clock : ActiveTimers()) clock->Stop();
}

static void ApplyRotation(Engine::Object& target, const RotationSettings& settings, float progress) {
  Vector2 range(0, settings.ReverseRotation ? -360 : 360);
  // The shift moves both ends: a range of 90 to -90 with a shift of 30 goes from 120 to -60.
  // ReverseRotation has no effect in this case.
  if (settings.AngleSettings) range = settings.AngleRange + Vector2(settings.AngleShift, settings.AngleShift);
  float angle = Lerp(range.x, range.y, progress);
  if (settings.UseLocalSpace) target.SetLocalRotation(angle);
  else target.SetRotation(angle);
}

static void ApplyScale(Engine::Object& target, const ScaleSettings& settings, float progress) {
  using Mode = ScaleSettings::ScaleMode;
  auto scaleAt = [&](Vector2 range) { return Lerp(range.x, range.y, progress); };
  // Starting from the current scale keeps z, and in the single-axis modes also the other axis.
  Vector3 scale = target.LocalScale();
  if (settings.Mode == Mode::Together) {
    scale.x = scale.y = scaleAt(settings.ScaleRange);
  } else {
    // Separately passes both checks, while x and y each fail one of them.
    if (settings.Mode != Mode::y) scale.x = scaleAt(settings.ScaleRangeX);
    if (settings.Mode != Mode::x) scale.y = scaleAt(settings.ScaleRangeY);
  }
  target.SetLocalScale(scale);
}

void TransformAnimatorUltimate::OnUpdate() {
  float step = GetDeltaTime();
  // Updated once here and not in updateClock, because several properties may share this clock and
  // each further call would advance it again.
  float globalProgress = GlobalTimeSettings.Update(step);
  // Returns nullopt if the property has its own clock and that clock isn't running.
  auto updateClock = [&](TimingSettings& settings) -> std::optional<float> {
    if (!settings.AdvancedTiming) return globalProgress;
    float ownProgress = settings.TimeSettings.Update(step);
    // During the initial delay of its own clock, a property isn't written at all, so it keeps the
    // value it had.
    return settings.TimeSettings.IsLoopingProgressing() ? std::optional(ownProgress) : std::nullopt;
  };

  if (Rotation) {
    if (std::optional<float> progress = updateClock(RotationSettings))
      ApplyRotation(*Target, RotationSettings, *progress);
  }
  if (Scale) {
    if (std::optional<float> progress = updateClock(ScaleSettings)) ApplyScale(*Target, ScaleSettings, *progress);
  }
  if (!Position) return;
  // RotateByMovement dereferences this, so it must be set before the first movement. It also makes
  // the first step count as movement.
  if (!lastPosition) lastPosition = Target->LocalPosition().xy();
  // Position comes last, so that turning and flipping by movement act on top of the rotation and
  // scale written above.
  if (std::optional<float> progress = updateClock(PositionSettings)) ApplyPosition(*progress);
}

void TransformAnimatorUltimate::ApplyPosition(float progress) {
  using enum Quillon::PositionSettings::MoveModes;
  Vector2 newPosition = PositionSettings.PositionAt(progress), currentPosition = Target->LocalPosition().xy();
  if (PositionSettings.MoveMode == X) newPosition.y = currentPosition.y;
  if (PositionSettings.MoveMode == Y) newPosition.x = currentPosition.x;
  // With Off, the object isn't moved here, but it can still be turned along a movement that comes
  // from elsewhere.
  if (PositionSettings.MoveMode != Off) Target->SetLocalPosition(newPosition);
  if (PositionSettings.RotationByDirection) RotateByMovement();
}

void TransformAnimatorUltimate::RotateByMovement() {
  Vector2 position = Target->LocalPosition().xy();
  // lastPosition stays unchanged on this return, so that short steps add up. With a minimum of
  // 0.35 and straight steps of 0.1, the object turns on the fourth step.
  if ((position - *lastPosition).Length() < PositionSettings.MinimalDistance) return;
  float angle = AngleDirectionFromPosition(*lastPosition, position);
  Target->SetRotation(angle);
  if (PositionSettings.FlipScaleY) {
    Vector3 scale = Target->LocalScale();
    // InverseFlip swaps the two cases: an angle of 30 mirrors the object only if it is false. The
    // absolute value below keeps repeated calls from flipping the scale back and forth.
    bool isMirrored = (angle > 0) != PositionSettings.InverseFlip;
    Target->SetLocalScale({scale.x, isMirrored ? -std::abs(scale.y) : std::abs(scale.y), scale.z});
  }
  lastPosition = position;
}

// ---------- Actions

bool TransformAnimatorUltimate::IsAnimating(TransformAction::Targets target) const {
  if (target == TransformAction::Targets::Position) return Position;
  return target == TransformAction::Targets::Rotation ? Rotation : Scale;
}

void TransformAnimatorUltimate::PerformActions(Events event, std::optional<TransformAction::Targets> property) {
  std::vector<TransformAction> actions = Actions;  // A copy, in case an action changes the list.
  // In reverse order, so that the first of two conflicting actions wins.
  for (const TransformAction& action : std::views::reverse(actions)) {
    // Without a property, the event applies to actions of any Target, but IsAnimating still drops
    // those whose property is switched off.
    bool isForProperty = !property || action.Target == *property;
    if (action.Event == event && isForProperty && IsAnimating(action.Target)) Perform(action);
  }
}

void TransformAnimatorUltimate::Perform(const TransformAction& action) {
  auto setEnabled = [&](const auto& renderers) {
    for (const auto& renderer : renderers) renderer->SetEnabled(action.Active);
  };
  auto forEachAnimator = [&](auto performOn) {
    for (const Ref<Engine::Object>& object : action.Animators) {
      // Empty references and objects without an animator are skipped.
      if (auto animator = object ? object->Get<TransformAnimatorUltimate>() : nullptr) performOn(*animator);
    }
  };
  switch (action.ActionType) {
    // Actions change the component's own object, even if Target is a different one.
    case TransformAction::ActionTypes::Position: return Owner()->SetLocalPosition(action.Position);
    case TransformAction::ActionTypes::Rotation: return Owner()->SetRotation(action.Rotation);
    case TransformAction::ActionTypes::Scale: return Owner()->SetLocalScale({action.Scale.x, action.Scale.y, 1});
    case TransformAction::ActionTypes::Renderer:
      setEnabled(Owner()->GetAll<Engine::Graphic>());
      return setEnabled(Owner()->GetAll<Engine::Renderer>());
    case TransformAction::ActionTypes::RendererWithChildrens:
      setEnabled(Owner()->FindAllInChildren<Engine::Graphic>());
      return setEnabled(Owner()->FindAllInChildren<Engine::Renderer>());
    case TransformAction::ActionTypes::ResetTimer:
      // ResetTimers goes through Enabled, so the Enable actions of that animator are performed
      // again too.
      return forEachAnimator([](auto& animator) { animator.ResetTimers(); });
    case TransformAction::ActionTypes::ResetAllTimersChildren:
      for (const Ref<Engine::Object>& object : action.Animators) {
        if (!object) continue;
        for (const auto& animator : object->FindAllInChildren<TransformAnimatorUltimate>()) animator->ResetTimers();
      }
      return;
    case TransformAction::ActionTypes::Play: return forEachAnimator([](auto& animator) { animator.Play(); });
    case TransformAction::ActionTypes::Stop: return forEachAnimator([](auto& animator) { animator.Stop(); });
  }
}

}  // namespace Quillon
