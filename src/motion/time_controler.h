#pragma once

#include <functional>

#include "engine/core/curve.h"
#include "engine/core/template_requirements.h"
#include "motion/fast_update.h"

namespace Quillon {

// One run: a first wait, then so many passes from 0 to 1 with a wait between two of them.
class BasicT {
public:
  enum class ActionTypes { FirstTimeDelayStart, ProgressStart, ProcessEnd, ProgressCompleted };
  std::function<void(ActionTypes)> Action;

  void SetSettings(int loops, float firstTimeDelay, float delayTime, bool randomFirstTimeDelay, bool randomDelay);
  void Restart();  // From the first pass, without the first wait.
  float Update(float increment, float deltaTime);
  float GetT() const { return t < 1 ? t : 1; }
  bool IsProgressing() const { return isStartNotified && t != startT; }
  bool IsCompleted() const { return isCompleted; }

private:
  void Notify(ActionTypes what) const {
    if (Action) Action(what);
  }

  int loops = -1, loopsLeft = -1;  // Below 0: for ever.
  float delayTime = 0, delayLeft = 0;
  float firstTimeDelay = 0, firstDelayLeft = 0;
  float t = 0;       // Beyond 1 between two passes.
  float startT = 0;  // Where the pass began.
  bool isEndNotified = false, isStartNotified = false, isCompleted = false;
};

// Repeats a run.
class SequenceT {
public:
  BasicT Run;

  void SetSettings(int loops, float delay, float firstDelay, int repeats, float repeatDelay, bool randomFirstDelay,
                   bool randomDelay);
  float Update(float increment, float deltaTime);
  bool IsCompleted() const { return Run.IsCompleted() && repeatsLeft < 1 && repeats != -1 && delayLeft <= 0; }
  bool WaitingForSequenceDelay() const { return delayLeft > 0; }

private:
  int repeats = 0, repeatsLeft = 0;  // -1: for ever.
  float delay = 0, delayLeft = 0;
};

// What becomes of the progress on its way out.
struct TimeDimension {
  enum class TimeEndValue { Start, End, Custom };

  int TSplit = 1;                // Goes in so many steps,
  float TSplitPercentDelay = 0;  // rests this part of the time between them,
  Engine::Curve TSplitEaseCurve = Engine::Curve::Linear(0, 1, 1);
  bool YoyoEmulation = false;                  // comes back in the second half,
  Vector2 TRange = {0, 1};                     // runs from x to y,
  float TShift = 0;                            // begins this far into the range,
  TimeEndValue TEndValue = TimeEndValue::End;  // and is this at the very end.
  float TEndValueCustom = 0;
  FIELDS(TSplit, TSplitPercentDelay, TSplitEaseCurve, YoyoEmulation, TRange, TShift, TEndValue, TEndValueCustom)
};
ENUM_NAMES(TimeDimension::TimeEndValue, Start, End, Custom)

enum class PlayMode { FromBegin, FromBeginOnce, RandomInTime, RandomInTimeOnce, OnPlay };
ENUM_NAMES(PlayMode, FromBegin, FromBeginOnce, RandomInTime, RandomInTimeOnce, OnPlay)
enum class EaseFunctions { Linear, QuaterSin, HalfSin, Sin, OutQuint, OutElastic, InOutCubic, InCubic, Digital };
ENUM_NAMES(EaseFunctions, Linear, QuaterSin, HalfSin, Sin, OutQuint, OutElastic, InOutCubic, InCubic, Digital)

// The clock of an animation: tells every frame how far it is.
class TimeControler {
public:
  static constexpr float MINIMAL_DURATION = 0.0001f;

  float Duration = 1;  // Seconds of one pass.
  float FirstDelay = 0;
  float Delay = 0;
  int Loops = -1;  // For ever.
  float SequenceLoopDelay = 0;
  int SequenceLoops = 0;  // So many more times the whole of it; -1 is for ever.
  PlayMode Mode = PlayMode::FromBegin;
  Engine::Curve EaseCurve;  // Else the function.
  EaseFunctions EaseFunction = EaseFunctions::QuaterSin;
  TimeDimension TDimension;
  FIELDS(Duration, FirstDelay, Delay, Loops, SequenceLoopDelay, SequenceLoops, Named("PlayMode", Mode), EaseCurve,
         EaseFunction, TDimension)

  std::function<void()> TIMING_COMPETED;    // Once.
  std::function<void()> RESET_FROM_ENABLE;  // It begins anew.
  std::function<void(BasicT::ActionTypes)>& Action() { return sequence.Run.Action; }

  float Update(float delta);
  void Play();  // As its mode wants it.
  void Stop();
  void Reset(bool randomFirstDelay = false, bool randomDelay = false);

  float GetT(float t) const;  // The way out for any progress.
  static float GetTByFunction(float t, EaseFunctions easeFunction);
  float GetTFromFunction() const { return easedT; }
  float GetTOriginal() const { return originalT; }
  bool IsCompleted() const { return completed; }
  bool IsLoopingCompleted() const { return sequence.IsCompleted(); }
  bool IsLoopingProgressing() const { return sequence.Run.IsProgressing(); }

private:
  SequenceT sequence;
  float originalT = 0, easedT = 0;
  bool completed = false;
  bool startTimeSet = false;
};

// Whoever can be told to begin anew with all others around it.
class IResetTimers {
public:
  virtual ~IResetTimers() = default;
  virtual void ResetTimers() = 0;
};

// A component that changes something with time.
class TimeAnimatorEngine : public UpdateInEditorCore, public IResetTimers {
public:
  TimeControler GlobalTimeSettings;
  bool Optimalization = true;  // What nobody sees move may be switched off.
  FIELDS(GlobalTimeSettings, Optimalization)

  void ResetAnimation() { GlobalTimeSettings.Reset(); }
  void ResetTimers() override;
  void ResetAllTimers();  // In the whole tree that it stands in.

  void Enabled() override;
  void Disabled() override;

protected:
  void OnUpdate() override;
  virtual void UpdateProgress(float progress, bool turnOff) = 0;
  float progressValue = 0;
};

}  // namespace Quillon
