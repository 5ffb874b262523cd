#include "engine/core/animator.h"

#include <algorithm>
#include <cmath>

#include "engine/core/world.h"
#include "engine/system/log.h"

namespace Engine {

namespace {

float ClipTime(const Animation::Clip& clip, float time) {
  return clip.IsLooping ? std::fmod(time, clip.Length) : std::min(time, clip.Length);
}

// Sends all events after `reported` up to `time`. If the clip has looped in between, they are sent for each loop. Stops
// when `send` returns false.
template <class Send>
void SendEvents(const Animation::Clip& clip, float& reported, float time, const Send& send) {
  if (clip.Events.empty()) {
    reported = time;
    return;
  }
  float reportedBefore = reported;
  float loopStart = clip.IsLooping ? std::floor(std::max(reported, 0.f) / clip.Length) * clip.Length : 0;
  do {
    for (const ClipEvent& event : clip.Events) {
      float eventTime = loopStart + event.Time;
      if (eventTime <= reportedBefore || eventTime > time) continue;
      reported = eventTime;
      if (!send(event)) return;
    }
    loopStart += clip.Length;
  } while (clip.IsLooping && loopStart <= time);
  reported = time;
}

}  // namespace

void AnimatorBase::Enabled() {
  AnimatorList& list = World::Current().Animations;
  animationSlot = int(list.all.size());
  list.all.push_back(this);
}

void AnimatorBase::Disabled() {
  AnimatorList& list = World::Current().Animations;
  list.all[size_t(animationSlot)] = nullptr;
  list.isCompact = false;
}

void AnimatorBase::Send(const ClipEvent& event) {
  if (Owner()->Call(event)) return;
  World::Current().ReportProblem("no component on " + Owner()->Path() + " handles the event " + event.Call +
                                 " of the clip " + event.Clip);
}

void AnimatorList::Run() {
  if (!isCompact || firstNew < all.size()) {
    std::erase(all, nullptr);
    std::ranges::sort(all, {}, [](AnimatorBase* animated) { return animated->Order(); });
    for (size_t i = 0; i < all.size(); i++) all[i]->animationSlot = int(i);
    isCompact = true;
  }
  firstNew = all.size();
  for (size_t i = 0; i < firstNew; i++) {
    if (all[i]) all[i]->Advance(Time.Step);
  }
}

void AnimatorList::PoseNew() {
  for (; firstNew < all.size(); firstNew++) {
    if (all[firstNew]) all[firstNew]->ApplyFirstPose();
  }
}

void Animator::Enabled() {
  AnimatorBase::Enabled();
  ResetIfHidden();
  if (!Animation || state) return;
  pose.Bind(*Owner(), *Animation);
  Enter(*Animation->Start);
  isNew = true;
}

void Animator::Disabled() {
  AnimatorBase::Disabled();
  ResetIfHidden();
}

// Starts over if the object has been hidden since the last call. Otherwise, a unit that has died would still be in its
// death animation when its pool reuses it.
void Animator::ResetIfHidden() {
  int oldHideCount = std::exchange(hideCount, Owner()->HideCount());
  if (hideCount == oldHideCount) return;
  pose.Release(nullptr);
  state = nullptr;
  triggers.clear();
}

void Animator::Rebind() {
  pose.Release(nullptr);
  pose = {};
  state = nullptr;
  triggers.clear();
  if (!IsEnabledInScene() || !Animation) return;
  pose.Bind(*Owner(), *Animation);
  Enter(*Animation->Start);
  WritePose();
}

void Animator::Trigger(std::string_view name) {
  if (Animation && !Animation->HasTrigger(name)) {
    World::Current().ReportProblem("the animation " + Animation->Path + " has no trigger \"" + std::string(name) +
                                   "\", which was set on " + Owner()->Path());
    return;
  }
  ResetIfHidden();
  triggers.emplace_back(name);
}

void Animator::ClearTrigger(std::string_view name) { std::erase(triggers, name); }
void Animator::SetFloat(std::string_view name, float value) { floats.Set(name, value); }

float Animator::GetFloat(std::string_view name) const {
  const float* value = floats.Find(name);
  return value ? *value : 1;
}

void Animator::ProcessTriggers() {
  for (size_t i = 0; i < triggers.size();) {
    const auto* next = Animation->NextState(*state, triggers[i]);
    if (!next) {
      i++;  // The trigger waits for a state that accepts it.
      continue;
    }
    triggers.erase(triggers.begin() + std::ptrdiff_t(i));
    Enter(*next);
    isNew = true;
    if (!state) return;
  }
}

void Animator::NotifyRelay(const Engine::Animation::State& state,
                           Event<StateRelay&, const StateInfo&> StateRelay::*event) {
  if (state.Relay.empty()) return;
  for (const auto& relay : Relays()) {
    if (relay->Name != state.Relay) continue;
    RunGuarded([&] { return "state relay " + relay->Name; }, [&] { ((*relay).*event)(*relay, State()); });
  }
}

void Animator::Enter(const Engine::Animation::State& next, float atTime) {
  int thisEntry = ++enterCount;
  bool isBlending = state && next.Clip && Animation->BlendSeconds > 0;
  if (state) NotifyRelay(*state, &StateRelay::Left);
  if (thisEntry != enterCount) return;  // A handler of the event has already started another state.
  state = &next;
  time = atTime;
  lastEventTime = atTime > 0 ? atTime : -1;
  pose.Release(next.Clip, isBlending);
  NotifyRelay(next, &StateRelay::Entered);
}

void Animator::Play(std::string_view name, float normalizedTime) {
  const auto* next = Animation ? Animation->FindState(name) : nullptr;
  if (!next) {
    World::Current().ReportProblem("there is no animation state \"" + std::string(name) + "\" on " + Owner()->Path());
    return;
  }
  pose.Bind(*Owner(), *Animation);
  Enter(*next, next->Clip ? normalizedTime * next->Clip->Length : 0);
  pose.BlendProgress = 1;
  isNew = true;
  WritePose();
}

StateInfo Animator::State() const {
  const auto* current = state || !Animation ? state : Animation->Start;
  if (!current) return {};
  if (!current->Clip) return {.Name = current->Name};
  float length = current->Clip->Length;
  return {current->Name, length, length > 0 ? time / length : 1, current->Clip->IsLooping};
}

const std::vector<std::unique_ptr<StateRelay>>& Animator::Relays() {
  if (relays.empty() && Animation) {
    for (const auto& eachState : Animation->States) {
      if (eachState.Relay.empty()) continue;
      relays.push_back(std::make_unique<StateRelay>());
      relays.back()->Name = eachState.Relay;
    }
  }
  return relays;
}

float Animator::CurrentSpeed() const {
  return Speed * state->Speed * (state->SpeedParameter.empty() ? 1 : GetFloat(state->SpeedParameter));
}

void Animator::WritePose() {
  if (state && state->Clip) pose.Write(*state->Clip, ClipTime(*state->Clip, time));
}

void Animator::ApplyFirstPose() {
  if (!Animation || !state) return;
  ProcessTriggers();
  WritePose();
}

void Animator::Advance(float seconds) {
  if (!Animation || !state) return;
  ProcessTriggers();
  bool wasNew = std::exchange(isNew, false);
  if (!wasNew && state) {
    time += seconds * CurrentSpeed();
    if (pose.BlendProgress < 1)
      pose.BlendProgress = std::min(pose.BlendProgress + seconds * CurrentSpeed() / Animation->BlendSeconds, 1.f);
  }

  // A long frame can pass through several states.
  for (int transitions = 0; state && state->Clip && transitions < 10; transitions++) {
    const auto& current = *state;
    int thisEntry = enterCount;
    bool hasEnded = !current.Next.empty() && time >= current.Clip->Length;
    SendEvents(*current.Clip, lastEventTime, hasEnded ? current.Clip->Length : time, [&](const ClipEvent& event) {
      Send(event);
      return thisEntry == enterCount && IsEnabledInScene();
    });
    if (!IsEnabledInScene()) return;
    if (thisEntry != enterCount) continue;
    if (!hasEnded) break;
    float excess = time - current.Clip->Length;
    Enter(*Animation->FindState(current.Next));
    time = excess;
  }
  WritePose();
}

void ClipPlayer::Enabled() {
  AnimatorBase::Enabled();
  if (!Automatic.empty()) Play(Automatic);
}

void ClipPlayer::Disabled() {
  AnimatorBase::Disabled();
  if (!Owner()->IsActive()) playing = nullptr;
}

void ClipPlayer::Play(std::string_view name, float normalizedTime) {
  if (!Animation) return;
  if (name.empty()) name = Automatic;
  const auto* clip = name.empty() && !Animation->Clips.empty() ? &Animation->Clips[0] : Animation->FindClip(name);
  if (!clip) {
    World::Current().ReportProblem("there is no clip \"" + std::string(name) + "\" on " + Owner()->Path());
    return;
  }
  playCount++;
  playing = clip;
  time = normalizedTime * clip->Length;
  lastEventTime = time > 0 ? time : -1;
  isNew = true;
  pose.Bind(*Owner(), *Animation);
}

void ClipPlayer::Stop() {
  playCount++;
  playing = nullptr;
}

bool ClipPlayer::IsPlaying(std::string_view clip) const { return playing && (clip.empty() || playing->Name == clip); }

void ClipPlayer::ApplyFirstPose() {
  if (playing) pose.Write(*playing, ClipTime(*playing, time));
}

void ClipPlayer::Advance(float seconds) {
  if (!playing) return;
  bool wasNew = std::exchange(isNew, false);
  if (!wasNew) time += seconds * Speed;
  const auto& clip = *playing;
  int thisPlay = playCount;
  pose.Write(clip, ClipTime(clip, time));
  SendEvents(clip, lastEventTime, time, [&](const ClipEvent& event) {
    Send(event);
    return thisPlay == playCount && playing;
  });
  if (thisPlay == playCount && !clip.IsLooping && time >= clip.Length) playing = nullptr;
}

}  // namespace Engine
