#pragma once

#include <functional>

#include "engine/core/curve.h"
#include "engine/core/template_requirements.h"
#include "motion/fast_update.h"

namespace Quillon {

// The progress of an animation: after an initial delay, it goes from 0 to 1 in each loop, with a delay between loops.
class BasicT {
public:
  enum class ActionTypes { FirstTimeDelayStart, ProgressStart, ProcessEnd, ProgressCompleted };
  std::function<void(ActionTypes)> Action;

  void SetSettings(int loops, float firstTimeDelay, float delayTime, bool randomFirstTimeDelay, bool randomDelay);
  void Restart();  // Starts over from the first loop, without the initial delay.
  float Update(float increment, float deltaTime);
  float GetT() const { return t < 1 ? t : 1; }
  bool IsProgressing() const { return isStartNotified && t != startT; }
  bool IsCompleted() const { return isCompleted; }

private:
  void EndLoop();
  void StartNextLoop();
  void Notify(ActionTypes type) const {
    if (Action) Action(type);
  }

  int loops = -1, loopsLeft = -1;  // Negative means forever.
  float delayTime = 0, delayLeft = 0;
  float firstTimeDelay = 0, firstDelayLeft = 0;
  float t = 0;       // Greater than 1 between two loops.
  float startT = 0;  // The value of `t` at the start of the loop.
  bool isEndNotified = false, isStartNotified = false, isCompleted = false;
};

// Repeats all loops of a BasicT several times, with a delay before each repetition.
class SequenceT {
public:
  BasicT Run;

  void SetSettings(int loops, float delay, float firstDelay, int repeats, float repeatDelay, bool randomFirstDelay,
                   bool randomDelay);
  float Update(float increment, float deltaTime);
  bool IsCompleted() const { return Run.IsCompleted() && repeatsLeft < 1 && repeats != -1 && delayLeft <= 0; }
  bool WaitingForSequenceDelay() const { return delayLeft > 0; }

private:
  int repeats = 0, repeatsLeft = 0;  // -1 means forever.
  float delay = 0, delayLeft = 0;
};

// Transforms the progress of an animation.
struct TimeDimension {
  enum class TimeEndValue { Start, End, Custom };

  int TSplit = 1;                // Divides the progress into this number of steps.
  float TSplitPercentDelay = 0;  // The fraction of the time spent in pauses between the steps.
  Engine::Curve TSplitEaseCurve = Engine::Curve::Linear(0, 1, 1);
  bool YoyoEmulation = false;                  // Returns to the start in the second half.
  Vector2 TRange = {0, 1};                     // The result goes from x to y.
  float TShift = 0;                            // The offset of the start, as a fraction of the range. Wraps around.
  TimeEndValue TEndValue = TimeEndValue::End;  // The value at the very end.
  float TEndValueCustom = 0;
  FIELDS(TSplit, TSplitPercentDelay, TSplitEaseCurve, YoyoEmulation, TRange, TShift, TEndValue, TEndValueCustom)
};
ENUM_NAMES(TimeDimension::TimeEndValue, Start, End, Custom)

enum class PlayMode { FromBegin, FromBeginOnce, RandomInTime, RandomInTimeOnce, OnPlay };
ENUM_NAMES(PlayMode, FromBegin, FromBeginOnce, RandomInTime, RandomInTimeOnce, OnPlay)
enum class EaseFunctions { Linear, QuaterSin, HalfSin, Sin, OutQuint, OutElastic, InOutCubic, InCubic, Digital };
ENUM_NAMES(EaseFunctions, Linear, QuaterSin, HalfSin, Sin, OutQuint, OutElastic, InOutCubic, InCubic, Digital)

// The clock of an animation. Update returns the current progress.
class TimeControler {
public:
  static constexpr float MINIMAL_DURATION = 0.0001f;

  float Duration = 1;  // Seconds per loop.
  float FirstDelay = 0;
  float Delay = 0;
  int Loops = -1;  // -1 means forever.
  float SequenceLoopDelay = 0;
  int SequenceLoops = 0;  // How many times all loops are repeated. -1 means forever.
  PlayMode Mode = PlayMode::FromBegin;
  Engine::Curve EaseCurve;  // Used instead of EaseFunction if it has keys.
  EaseFunctions EaseFunction = EaseFunctions::QuaterSin;
  TimeDimension TDimension;
  FIELDS(Duration, FirstDelay, Delay, Loops, SequenceLoopDelay, SequenceLoops, Named("PlayMode", Mode), EaseCurve,
         EaseFunction, TDimension)

  std::function<void()> TIMING_COMPETED;    // Called once, at the end or after Stop.
  std::function<void()> RESET_FROM_ENABLE;  // Called when Play starts the animation.
  std::function<void(BasicT::ActionTypes)>& Action() { return sequence.Run.Action; }

  float Update(float delta);
  void Play();  // Starts the animation as defined by `Mode`.
  void Stop();
  void Reset(bool randomFirstDelay = false, bool randomDelay = false);

  float GetT(float t) const;  // Applies the easing and TDimension to `t`.
  static float GetTByFunction(float t, EaseFunctions easeFunction);
  float GetTFromFunction() const { return easedT; }
  float GetTOriginal() const { return originalT; }
  bool IsCompleted() const { return completed; }
  bool IsLoopingCompleted() const { return sequence.IsCompleted(); }
  bool IsLoopingProgressing() const { return sequence.Run.IsProgressing(); }

private:
  float Ease(float t) const;
  float EaseInSteps(float t) const;

  SequenceT sequence;
  float originalT = 0, easedT = 0;
  bool completed = false;
  bool startTimeSet = false;
};

// An animation that can be restarted together with others by ResetAllTimers.
class IResetTimers {
public:
  virtual ~IResetTimers() = default;
  virtual void ResetTimers() = 0;
};

// Base class for components that animate their object's appearance.
class TimeAnimatorEngine : public UpdateInEditorCore, public IResetTimers {
public:
  TimeControler GlobalTimeSettings;
  bool Optimalization = true;  // Lets the component turn off its effect while the animation is at rest.
  FIELDS(GlobalTimeSettings, Optimalization)

  void ResetAnimation() { GlobalTimeSettings.Reset(); }
  void ResetTimers() override;
  void ResetAllTimers();  // Restarts all active animations in the whole object tree.

  void Enabled() override;
  void Disabled() override;

protected:
  void OnUpdate() override;
  virtual void UpdateProgress(float progress, bool turnOff) = 0;
  float progressValue = 0;
};

}  // namespace Quillon
