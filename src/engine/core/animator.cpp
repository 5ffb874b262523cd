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

// Sends all events after `lastSentTime` up to `time`. If the clip has looped in between, they are sent for each loop.
// Stops when `send` returns false.
template <class Send>
void SendEvents(const Animation::Clip& clip, float& lastSentTime, float time, const Send& send) {
  if (clip.Events.empty()) {
    lastSentTime = time;
    return;
  }
  float previousSentTime = lastSentTime;
  float loopStart = clip.IsLooping ? std::floor(std::max(lastSentTime, 0.f) / clip.Length) * clip.Length : 0;
  do {
    for (const ClipEvent& event : clip.Events) {
      float eventTime = loopStart + event.Time;
      if (eventTime <= previousSentTime || eventTime > time) continue;
      lastSentTime = eventTime;
      if (!send(event)) return;
    }
    loopStart += clip.Length;
  } while (clip.IsLooping && loopStart <= time);
  lastSentTime = time;
}

}  // namespace

void AnimatorBase::Enabled() {
  AnimatorList& list = World::Current().Animations;
  animationSlot = int(list.animators.size());
  list.animators.push_back(this);
}

void AnimatorBase::Disabled() {
  AnimatorList& list = World::Current().Animations;
  list.animators[size_t(animationSlot)] = nullptr;
  list.isCompact = false;
}

void AnimatorBase::Send(const ClipEvent& event) {
  if (Owner()->Call(event)) return;
  World::Current().ReportProblem("no component on " + Owner()->Path() + " handles the event " + event.Call +
                                 " of the clip " + event.Clip);
}

void AnimatorList::Run() {
  // Close the gaps left by disabled animators, and sort the new ones into the list.
  if (!isCompact || firstNew < animators.size()) {
    std::erase(animators, nullptr);
    std::ranges::sort(animators, {}, [](AnimatorBase* animator) { return animator->Order(); });
    for (size_t i = 0; i < animators.size(); i++) animators[i]->animationSlot = int(i);
    isCompact = true;
  }
  firstNew = animators.size();  // Animators added from now on are handled by PoseNewAnimators.
  for (size_t i = 0; i < firstNew; i++) {
    if (animators[i]) animators[i]->Advance(Time.Step);
  }
}

void AnimatorList::PoseNewAnimators() {
  for (; firstNew < animators.size(); firstNew++) {
    if (animators[firstNew]) animators[firstNew]->ApplyFirstPose();
  }
}

void Animator::Enabled() {
  AnimatorBase::Enabled();
  ResetIfHidden();
  if (!Animation || state) return;  // If it already has a state, it continues there.
  pose.Bind(*Owner(), *Animation);
  EnterState(*Animation->Start);
  isNew = true;
}

void Animator::Disabled() {
  AnimatorBase::Disabled();
  ResetIfHidden();
}

// Starts over if the object has been hidden since the last call. Otherwise, a dead unit would still be in its death
// animation when it is reused from its pool.
void Animator::ResetIfHidden() {
  int oldHideCount = std::exchange(hideCount, Owner()->HideCount());
  if (hideCount == oldHideCount) return;
  pose.Release(/*keptClip*/ nullptr);
  state = nullptr;
  triggers.clear();
}

void Animator::Rebind() {
  pose.Release(/*keptClip*/ nullptr);
  pose = {};
  state = nullptr;
  triggers.clear();
  if (!IsEnabledInScene() || !Animation) return;
  pose.Bind(*Owner(), *Animation);
  EnterState(*Animation->Start);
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
    EnterState(*next);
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

void Animator::EnterState(const Engine::Animation::State& next, float startTime) {
  int entryNumber = ++enterCount;
  bool isBlending = state && next.Clip && Animation->BlendSeconds > 0;
  if (state) NotifyRelay(*state, &StateRelay::Left);
  if (entryNumber != enterCount) return;  // An event handler has already started another state.
  state = &next;
  time = startTime;
  lastEventTime = startTime > 0 ? startTime : -1;  // With -1, events at time 0 are also sent.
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
  EnterState(*next, next->Clip ? normalizedTime * next->Clip->Length : 0);
  pose.BlendProgress = 1;  // The new state appears without a transition.
  isNew = true;
  WritePose();
}

StateInfo Animator::State() const {
  const auto* current = state;
  if (!current && Animation) current = Animation->Start;  // The animator will start in this state.
  if (!current) return {};
  if (!current->Clip) return {.Name = current->Name};
  float length = current->Clip->Length;
  return {current->Name, length, length > 0 ? time / length : 1, current->Clip->IsLooping};
}

const std::vector<std::unique_ptr<StateRelay>>& Animator::Relays() {
  if (relays.empty() && Animation) {
    for (const auto& state : Animation->States) {
      if (state.Relay.empty()) continue;
      relays.push_back(std::make_unique<StateRelay>());
      relays.back()->Name = state.Relay;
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
  // A new state is shown from the start, so its time only begins to advance in the next frame.
  bool wasNew = std::exchange(isNew, false);
  if (!wasNew && state) {
    time += seconds * CurrentSpeed();
    if (pose.BlendProgress < 1)
      pose.BlendProgress = std::min(pose.BlendProgress + seconds * CurrentSpeed() / Animation->BlendSeconds, 1.f);
  }

  // A long frame can pass through several states.
  for (int transitions = 0; state && state->Clip && transitions < 10; transitions++) {
    const auto& current = *state;
    int entryNumber = enterCount;
    bool hasEnded = !current.Next.empty() && time >= current.Clip->Length;
    SendEvents(*current.Clip, lastEventTime, hasEnded ? current.Clip->Length : time, [&](const ClipEvent& event) {
      Send(event);
      return entryNumber == enterCount && IsEnabledInScene();
    });
    if (!IsEnabledInScene()) return;
    if (entryNumber != enterCount) continue;  // An event has started another state.
    if (!hasEnded) break;
    float timeAfterEnd = time - current.Clip->Length;
    EnterState(*Animation->FindState(current.Next));
    time = timeAfterEnd;
  }
  WritePose();
}

void ClipPlayer::Enabled() {
  AnimatorBase::Enabled();
  if (!Automatic.empty()) Play(Automatic);
}

void ClipPlayer::Disabled() {
  AnimatorBase::Disabled();
  // If only this component was disabled, the clip continues when it is enabled again, unless Automatic starts a clip.
  if (!Owner()->IsActive()) playingClip = nullptr;
}

void ClipPlayer::Play(std::string_view name, float normalizedTime) {
  if (!Animation) return;
  // Without a name, play the automatic clip, or the first one if there is none.
  if (name.empty()) name = Automatic;
  const auto* clip = name.empty() && !Animation->Clips.empty() ? &Animation->Clips[0] : Animation->FindClip(name);
  if (!clip) {
    World::Current().ReportProblem("there is no clip \"" + std::string(name) + "\" on " + Owner()->Path());
    return;
  }
  playCount++;
  playingClip = clip;
  time = normalizedTime * clip->Length;
  lastEventTime = time > 0 ? time : -1;  // With -1, events at time 0 are also sent.
  isNew = true;
  pose.Bind(*Owner(), *Animation);
}

void ClipPlayer::Stop() {
  playCount++;
  playingClip = nullptr;
}

bool ClipPlayer::IsPlaying(std::string_view clip) const {
  return playingClip && (clip.empty() || playingClip->Name == clip);
}

void ClipPlayer::ApplyFirstPose() {
  if (playingClip) pose.Write(*playingClip, ClipTime(*playingClip, time));
}

void ClipPlayer::Advance(float seconds) {
  if (!playingClip) return;
  bool wasNew = std::exchange(isNew, false);
  if (!wasNew) time += seconds * Speed;
  const auto& clip = *playingClip;
  int playNumber = playCount;  // `playCount` changes if an event starts or stops a clip.
  pose.Write(clip, ClipTime(clip, time));
  SendEvents(clip, lastEventTime, time, [&](const ClipEvent& event) {
    Send(event);
    return playNumber == playCount && playingClip;
  });
  if (playNumber == playCount && !clip.IsLooping && time >= clip.Length) playingClip = nullptr;
}

}  // namespace Engine
