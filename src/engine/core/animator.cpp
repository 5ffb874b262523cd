#include "engine/core/animator.h"

#include <algorithm>
#include <cmath>

#include "engine/core/world.h"
#include "engine/system/log.h"

namespace Engine {

namespace {

float PictureTime(const Animation::Clip& clip, float time) {
  return clip.IsLooping ? std::fmod(time, clip.Length) : std::min(time, clip.Length);
}

// Sends all events after `reported` and up to `time`, of every pass; stops when `goOn` says so.
template <class Send>
void SendEvents(const Animation::Clip& clip, float& reported, float time, const Send& send) {
  if (clip.Events.empty()) {
    reported = time;
    return;
  }
  float before = reported, pass = clip.IsLooping ? std::floor(std::max(reported, 0.f) / clip.Length) * clip.Length : 0;
  do {
    for (const ClipEvent& event : clip.Events) {
      float at = pass + event.Time;
      if (at <= before || at > time) continue;
      reported = at;
      if (!send(event)) return;
    }
    pass += clip.Length;
  } while (clip.IsLooping && pass <= time);
  reported = time;
}

}  // namespace

void Animated::Enabled() {
  AnimatedList& list = World::Current().Animations;
  animationSlot = int(list.all.size());
  list.all.push_back(this);
}

void Animated::Disabled() {
  AnimatedList& list = World::Current().Animations;
  list.all[size_t(animationSlot)] = nullptr;
  list.isTidy = false;
}

void Animated::Send(const ClipEvent& event) {
  if (Owner()->Call(event)) return;
  World::Current().Complain("nothing on " + Owner()->Path() + " takes the event " + event.Call + " of the clip " +
                            event.Clip);
}

void AnimatedList::Run() {
  if (!isTidy || shown < all.size()) {
    std::erase(all, nullptr);
    std::ranges::sort(all, {}, [](Animated* animated) { return animated->Order(); });
    for (size_t i = 0; i < all.size(); i++) all[i]->animationSlot = int(i);
    isTidy = true;
  }
  shown = all.size();
  for (size_t i = 0; i < shown; i++) {
    if (all[i]) all[i]->Advance(Time.Step);
  }
}

void AnimatedList::ShowNew() {
  for (; shown < all.size(); shown++) {
    if (all[shown]) all[shown]->ShowFirst();
  }
}

void Animator::Enabled() {
  Animated::Enabled();
  BeginAnew();
  if (!Animation || state) return;
  pose.Begin(*Owner(), *Animation);
  Enter(*Animation->Start);
  isNew = true;
}

void Animator::Disabled() {
  Animated::Disabled();
  BeginAnew();
}

// A unit that comes back from its pool must not start dead.
void Animator::BeginAnew() {
  if (std::exchange(timesHidden, Owner()->TimesHidden()) == Owner()->TimesHidden()) return;
  pose.Release(nullptr);
  state = nullptr;
  triggers.clear();
}

void Animator::Rebind() {
  pose.Release(nullptr);
  pose = {};
  state = nullptr;
  triggers.clear();
  if (!IsOn() || !Animation) return;
  pose.Begin(*Owner(), *Animation);
  Enter(*Animation->Start);
  WritePose();
}

void Animator::Trigger(std::string_view name) {
  if (Animation && !Animation->KnowsTrigger(name)) {
    World::Current().Complain("the animation " + Animation->Path + " has no trigger \"" + std::string(name) +
                              "\", wanted on " + Owner()->Path());
    return;
  }
  BeginAnew();
  triggers.emplace_back(name);
}

void Animator::ClearTrigger(std::string_view name) { std::erase(triggers, name); }
void Animator::SetFloat(std::string_view name, float value) { floats.Set(name, value); }

float Animator::GetFloat(std::string_view name) const {
  const float* value = floats.Find(name);
  return value ? *value : 1;
}

void Animator::TakeTriggers() {
  for (size_t i = 0; i < triggers.size();) {
    const auto* next = Animation->After(*state, triggers[i]);
    if (!next) {
      i++;  // It waits for a state that wants it.
      continue;
    }
    triggers.erase(triggers.begin() + std::ptrdiff_t(i));
    Enter(*next);
    isNew = true;
    if (!state) return;
  }
}

void Animator::Report(const Engine::Animation::State& which, Event<StateRelay&, const StateInfo&> StateRelay::*what) {
  if (which.Relay.empty()) return;
  for (const auto& relay : Relays()) {
    if (relay->Name != which.Relay) continue;
    Guard([&] { return "state relay " + relay->Name; }, [&] { ((*relay).*what)(*relay, State()); });
  }
}

void Animator::Enter(const Engine::Animation::State& next, float atTime) {
  int entry = ++entries;
  bool goesOver = state && next.Clip && Animation->Blend > 0;
  if (state) Report(*state, &StateRelay::Left);
  if (entry != entries) return;  // Somebody who heard it wanted something else.
  state = &next;
  time = atTime;
  reported = atTime > 0 ? atTime : -1;
  pose.Release(next.Clip, goesOver);
  Report(next, &StateRelay::Entered);
}

void Animator::Play(std::string_view name, float normalizedTime) {
  const auto* next = Animation ? Animation->FindState(name) : nullptr;
  if (!next) {
    World::Current().Complain("there is no animation state \"" + std::string(name) + "\" on " + Owner()->Path());
    return;
  }
  pose.Begin(*Owner(), *Animation);
  Enter(*next, next->Clip ? normalizedTime * next->Clip->Length : 0);
  pose.Gone = 1;
  isNew = true;
  WritePose();
}

StateInfo Animator::State() const {
  const auto* now = state || !Animation ? state : Animation->Start;
  if (!now) return {};
  if (!now->Clip) return {.Name = now->Name};
  float length = now->Clip->Length;
  return {now->Name, length, length > 0 ? time / length : 1, now->Clip->IsLooping};
}

const std::vector<std::unique_ptr<StateRelay>>& Animator::Relays() {
  if (relays.empty() && Animation) {
    for (const auto& known : Animation->States) {
      if (known.Relay.empty()) continue;
      relays.push_back(std::make_unique<StateRelay>());
      relays.back()->Name = known.Relay;
    }
  }
  return relays;
}

float Animator::SpeedNow() const {
  return Speed * state->Speed * (state->SpeedBy.empty() ? 1 : GetFloat(state->SpeedBy));
}

void Animator::WritePose() {
  if (state && state->Clip) pose.Write(*state->Clip, PictureTime(*state->Clip, time));
}

void Animator::ShowFirst() {
  if (!Animation || !state) return;
  TakeTriggers();
  WritePose();
}

void Animator::Advance(float seconds) {
  if (!Animation || !state) return;
  TakeTriggers();
  if (!std::exchange(isNew, false) && state) {
    time += seconds * SpeedNow();
    if (pose.Gone < 1) pose.Gone = std::min(pose.Gone + seconds * SpeedNow() / Animation->Blend, 1.f);
  }

  // A long frame may go through several states.
  for (int passed = 0; state && state->Clip && passed < 10; passed++) {
    const auto& now = *state;
    int entry = entries;
    bool isThrough = !now.Next.empty() && time >= now.Clip->Length;
    SendEvents(*now.Clip, reported, isThrough ? now.Clip->Length : time, [&](const ClipEvent& event) {
      Send(event);
      return entry == entries && IsOn();
    });
    if (!IsOn()) return;
    if (entry != entries) continue;
    if (!isThrough) break;
    float rest = time - now.Clip->Length;
    Enter(*Animation->FindState(now.Next));
    time = rest;
  }
  WritePose();
}

void ClipPlayer::Enabled() {
  Animated::Enabled();
  if (!Automatic.empty()) Play(Automatic);
}

void ClipPlayer::Disabled() {
  Animated::Disabled();
  if (!Owner()->IsActive()) playing = nullptr;
}

void ClipPlayer::Play(std::string_view name, float normalizedTime) {
  if (!Animation) return;
  if (name.empty()) name = Automatic;
  const auto* clip = name.empty() && !Animation->Clips.empty() ? &Animation->Clips[0] : Animation->FindClip(name);
  if (!clip) {
    World::Current().Complain("there is no clip \"" + std::string(name) + "\" on " + Owner()->Path());
    return;
  }
  plays++;
  playing = clip;
  time = normalizedTime * clip->Length;
  reported = time > 0 ? time : -1;
  isNew = true;
  pose.Begin(*Owner(), *Animation);
}

void ClipPlayer::Stop() {
  plays++;
  playing = nullptr;
}

bool ClipPlayer::IsPlaying(std::string_view clip) const { return playing && (clip.empty() || playing->Name == clip); }

void ClipPlayer::ShowFirst() {
  if (playing) pose.Write(*playing, PictureTime(*playing, time));
}

void ClipPlayer::Advance(float seconds) {
  if (!playing) return;
  if (!std::exchange(isNew, false)) time += seconds * Speed;
  const auto& clip = *playing;
  int play = plays;
  pose.Write(clip, PictureTime(clip, time));
  SendEvents(clip, reported, time, [&](const ClipEvent& event) {
    Send(event);
    return play == plays && playing;
  });
  if (play == plays && !clip.IsLooping && time >= clip.Length) playing = nullptr;
}

}  // namespace Engine
