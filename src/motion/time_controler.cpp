#include "motion/time_controler.h"

#include <algorithm>
#include <cmath>

#include "engine/core/random.h"
#include "motion/math_helper.h"

namespace Quillon {

void BasicT::SetSettings(int newLoops, float newFirstDelay, float newDelay, bool randomFirstTimeDelay,
                         bool randomDelay) {
  loops = newLoops;
  delayTime = newDelay;
  firstTimeDelay = firstDelayLeft = newFirstDelay;
  Restart();
  if (randomFirstTimeDelay) firstDelayLeft = (1 - Engine::Random.Float(0, 1)) * firstTimeDelay;
  if (randomDelay) t = startT = Engine::Random.Float(0, 1);  // Start at a random point in the loop.
}

void BasicT::Restart() {
  loopsLeft = loops;
  delayLeft = delayTime;
  t = startT = 0;
  isEndNotified = isStartNotified = isCompleted = false;
}

void BasicT::EndLoop() {
  t = 1;
  isEndNotified = true;
  isStartNotified = false;
  Notify(ActionTypes::ProcessEnd);
  if (loopsLeft != 1) return;  // This wasn't the last loop.
  isCompleted = true;
  Notify(ActionTypes::ProgressCompleted);
}

void BasicT::StartNextLoop() {
  t = startT = 0;
  isEndNotified = false;
  loopsLeft--;
  delayLeft = delayTime;
}

float BasicT::Update(float increment, float deltaTime) {
  if (isCompleted || loops == 0) {
    isCompleted = true;
    return GetT();
  }
  // No time has passed since the initial delay was set, so it starts now.
  if (firstDelayLeft != 0 && firstDelayLeft == firstTimeDelay) Notify(ActionTypes::FirstTimeDelayStart);
  firstDelayLeft -= deltaTime;
  if (firstDelayLeft > 0) return GetT();

  if (t > 1) {  // The loop has ended. Wait for the next one.
    delayLeft -= deltaTime;
    if (!isEndNotified) EndLoop();
    bool hasMoreLoops = loopsLeft != 0 && loopsLeft != 1;  // Negative means forever.
    if (delayLeft <= 0 && hasMoreLoops) StartNextLoop();
  }
  if (!isStartNotified && t == startT) {
    isStartNotified = true;
    Notify(ActionTypes::ProgressStart);
  }
  t += increment;
  return GetT();
}

void SequenceT::SetSettings(int loops, float loopDelay, float firstDelay, int newRepeats, float repeatDelay,
                            bool randomFirstDelay, bool randomDelay) {
  repeats = repeatsLeft = newRepeats;
  delay = delayLeft = repeatDelay;
  Run.SetSettings(loops, firstDelay, loopDelay, randomFirstDelay, randomDelay);
}

float SequenceT::Update(float increment, float deltaTime) {
  if (!Run.IsCompleted()) return Run.Update(increment, deltaTime);
  auto hasMoreRepeats = [this] { return repeatsLeft > 0 || repeats == -1; };  // -1 means forever.
  if (!hasMoreRepeats()) return Run.GetT();
  delayLeft -= deltaTime;
  if (delayLeft <= 0) {
    repeatsLeft--;
    delayLeft = hasMoreRepeats() ? delay : 0;
    Run.Restart();
  }
  return Run.GetT();
}

float TimeControler::Update(float delta) {
  Duration = std::max(Duration, MINIMAL_DURATION);
  originalT = sequence.Update(delta / Duration, delta);
  easedT = GetT(completed ? 1 : originalT);
  if (!completed && sequence.IsCompleted()) {
    if (TIMING_COMPETED) TIMING_COMPETED();
    completed = true;
  }
  return easedT;
}

void TimeControler::Play() {
  bool isOnce = Mode == PlayMode::FromBeginOnce || Mode == PlayMode::RandomInTimeOnce;
  if (isOnce && startTimeSet) return;  // Resume the animation instead of restarting it.
  bool isRandom = Mode == PlayMode::RandomInTime || Mode == PlayMode::RandomInTimeOnce;
  bool shouldShortenFirstDelay = isRandom && FirstDelay != 0;
  bool shouldStartInMiddle = isRandom && FirstDelay == 0;
  Reset(shouldShortenFirstDelay, shouldStartInMiddle);
  startTimeSet = true;
  if (RESET_FROM_ENABLE) RESET_FROM_ENABLE();
}

void TimeControler::Reset(bool randomFirstDelay, bool randomDelay) {
  completed = startTimeSet = false;
  sequence.SetSettings(Loops, Delay, FirstDelay, SequenceLoops, SequenceLoopDelay, randomFirstDelay, randomDelay);
}

void TimeControler::Stop() {
  completed = startTimeSet = false;
  sequence.SetSettings(0, Delay, FirstDelay, SequenceLoops, SequenceLoopDelay, false, false);
}

float TimeControler::Ease(float t) const {
  return EaseCurve.Keys.empty() ? GetTByFunction(t, EaseFunction) : EaseCurve.At(t);
}

// Eases each step separately, and pauses after it.
float TimeControler::EaseInSteps(float t) const {
  float stepLength = 1 / float(TDimension.TSplit);
  // The end of a step still belongs to that step, so subtract a little.
  float stepIndex = std::trunc((t - MathHelper::Epsilon) / stepLength);
  // The length of a step without the pause after it. Like `stepLength`, a fraction of the whole animation.
  float movingLength =
      MathHelper::GetDistribution(TDimension.TSplit, TDimension.TSplitPercentDelay).ProgressDistribution;
  float progressInStep = movingLength == 0 ? 1 : std::min(1.f, MathHelper::Modulo(t, stepLength) / movingLength);
  return stepLength * stepIndex + stepLength * Ease(progressInStep);
}

float TimeControler::GetT(float t) const {
  using MathHelper::Modulo;
  const TimeDimension& dimension = TDimension;
  bool isSplit = dimension.TSplit >= 2;
  if (isSplit) t = dimension.TSplitEaseCurve.At(t);

  // With YoyoEmulation, the animation reaches its end after half the time and then returns to its start.
  float progress = dimension.YoyoEmulation ? 2 * t : t;
  bool isReturning = dimension.YoyoEmulation && progress > 1;
  if (isReturning) progress = Modulo(progress, 1);
  float eased = isSplit ? EaseInSteps(progress) : Ease(progress);
  if (isReturning) eased = 1 - eased;

  auto [start, end] = dimension.TRange;
  float result = start + (end - start) * eased;
  if (dimension.TShift != 0) {  // Shift the result within the range, and wrap around at the end.
    float length = std::abs(start - end);
    float distanceFromStart = Modulo(eased * length + length * dimension.TShift, length);
    result = std::min(start, end) + distanceFromStart;
    if (start > end) result = start + end - result;  // The range is descending.
  }

  bool isAtEnd = MathHelper::IsEqual(t, 1);
  if (!isAtEnd) return result;
  switch (dimension.TEndValue) {
    case TimeDimension::TimeEndValue::Custom: return dimension.TEndValueCustom;
    case TimeDimension::TimeEndValue::Start:
      return dimension.TShift == 0 ? start : result;  // With a shift, the animation ends where it began anyway.
    default: return result;
  }
}

// Applies an easing function to `t`. The values of pi are rounded, so HalfSin doesn't quite return to its start.
float TimeControler::GetTByFunction(float t, EaseFunctions easeFunction) {
  t = std::clamp(t, 0.f, 1.f);
  switch (easeFunction) {
    case EaseFunctions::Linear: return t;
    case EaseFunctions::QuaterSin: return std::sin(t * 1.57079f);
    case EaseFunctions::HalfSin: return std::sin(t * 3.1415f);
    case EaseFunctions::Sin: return (std::cos(std::fmod(t + 0.5f, 1.f) * 6.283f) + 1) * 0.5f;
    case EaseFunctions::OutQuint: return std::pow(t - 1, 5.f) + 1;
    case EaseFunctions::OutElastic: return std::pow(2.f, -10 * t) * std::sin((t - 0.0875f) * 6.2831855f / 0.35f) + 1;
    case EaseFunctions::InOutCubic: return t < 0.5f ? 8 * std::pow(t, 4.f) : 1 - 8 * std::pow(t - 1, 4.f);
    case EaseFunctions::InCubic: return t * t * t;
    default: return t < 0.5f ? 1.f : 0.f;
  }
}

void TimeAnimatorEngine::Enabled() {
  GlobalTimeSettings.Play();
  UpdateProgress(0, /*turnOff*/ false);
  UpdateInEditorCore::Enabled();
}

void TimeAnimatorEngine::Disabled() {
  UpdateProgress(0, /*turnOff*/ true);
  UpdateInEditorCore::Disabled();
}

void TimeAnimatorEngine::OnUpdate() {
  progressValue = GlobalTimeSettings.Update(GetDeltaTime());
  bool isAtRest = GlobalTimeSettings.IsCompleted() || !GlobalTimeSettings.IsLoopingProgressing();
  UpdateProgress(progressValue, /*turnOff*/ Optimalization && isAtRest);
}

void TimeAnimatorEngine::ResetTimers() {
  if (!IsEnabledInScene()) return;
  Enabled();
  ResetAnimation();
}

void TimeAnimatorEngine::ResetAllTimers() {
  for (const Ref<IResetTimers>& animation : Owner()->Root()->FindAllInChildren<IResetTimers>())
    animation->ResetTimers();
}

}  // namespace Quillon
