#include "framework/animation_help.h"

#include "engine/core/frame_time.h"
#include "engine/core/random.h"

// Takes the callback by value, because it may replace itself while it runs.
template <class Listener, class... Args>
static void Notify(Listener listener, const Args&... args) {
  if (listener) listener(args...);
}

void AnimationHelpController::OnAnimationEnd() { Notify(OnAnimEnd); }
void AnimationHelpController::OnAnimationEvent(int index) { Notify(OnEventWithIndex, index); }
void AnimationHelpController::OnAnimationStringEvent(const std::string& text) { Notify(OnEventWithString, text); }

void AnimationRandomizer::Started() {
  SetAnimationSpeed(GetSpeed());
  PlayFromPosition(Engine::Random.Float(0, 1));
}

void AnimationRandomizer::Frame() {
  elapsedTime += Engine::Time.Step;
  if (elapsedTime <= Interval) return;
  elapsedTime = 0;
  SetAnimationSpeed(GetSpeed());
}

// Blends a random speed between 0 and 1 with the constant `SpeedUp`. `Variation` is the weight of the random speed.
float AnimationRandomizer::GetSpeed() const {
  return Engine::Random.Float(0, 1) * Variation + (1 - Variation) * SpeedUp;
}

void AnimationRandomizer::SetAnimationSpeed(float speed) {
  if (Ref<Engine::Animator> animator = Randomized->Get<Engine::Animator>()) animator->Speed = speed;
  else if (Ref<Engine::ClipPlayer> clipPlayer = Randomized->Get<Engine::ClipPlayer>()) clipPlayer->Speed = speed;
}

void AnimationRandomizer::PlayFromPosition(float normalizedTime) {
  if (Ref<Engine::Animator> animator = Randomized->Get<Engine::Animator>()) {
    animator->Play(std::string(animator->State().Name), normalizedTime);
  } else if (Ref<Engine::ClipPlayer> clipPlayer = Randomized->Get<Engine::ClipPlayer>()) {
    clipPlayer->Play({}, normalizedTime);
  }
}
