/*
 * Provides what scenario steps have in common: passing data on, sending triggers, waiting before
 * they act, and handling failures. A step reports to the scenario on its own object, which then
 * selects the next step. Server commands also wait for the game to boot. They keep a flag while an
 * answer is expected, and whichever comes first, a response, a refusal or a restart, clears it, so
 * the others are ignored.
 */
#include "tools/test_state.h"

#include <map>

#include "engine/core/coroutine.h"
#include "engine/core/frame_time.h"
#include "net/session.h"
#include "tools/test_scenario.h"
#include "ui/game.h"
#include "ui/ui_manager.h"

namespace App::Ts {

// Belongs to the process and not to a game object, which is why the values outlast a restart.
static std::map<std::string, std::any>& SavedData() {
  static std::map<std::string, std::any> savedData;
  return savedData;
}

bool TransitionData::SaveData(const std::string& name, std::any data) {
  return SavedData().emplace(name, std::move(data)).second;
}
const std::any* TransitionData::LoadData(const std::string& name) {
  auto entry = SavedData().find(name);
  return entry == SavedData().end() ? nullptr : &entry->second;
}
bool TransitionData::RemoveData(const std::string& name) { return SavedData().erase(name) > 0; }
void TransitionData::Clear() { SavedData().clear(); }

std::string State::Name() const { return "App." + Class().Name; }
TestScenario& State::Scenario() const { return *Get<TestScenario>(); }

void State::SetInfo(std::string text) {
  info = std::move(text);
  Scenario().OnInfoChanged(info);
}

void State::TriggerTransition(const std::string& trigger) {
  if (!Supports(trigger))
    FailInternally<NotSupportedTransitionException>("Transition " + trigger + " from state " + Name() +
                                                    " is not supported");
  Scenario().Trigger(trigger);
}

void State::Fail(const std::string& error) {
  Scenario().Trigger("fail");
  Scenario().OnFailed(*this, error);
}

template <class Exception>
void State::FailInternally(const std::string& error) {
  // Set the trigger before throwing, so that a scenario that handles "internal_error" can continue
  // with another step.
  Scenario().Trigger("internal_error");
  throw Exception(error);
}

void State::SaveData(const std::string& name, std::any data) {
  if (!TransitionData::SaveData(name, std::move(data)))
    FailInternally<TransitionDataException>(" Could not save data " + name);
}

std::any State::TakeAny(const std::string& name) {
  const std::any* savedValue = TransitionData::LoadData(name);
  if (!savedValue) FailInternally<TransitionDataException>("No data with name " + name + " found");
  // Copy the value before removing it, because the pointer refers to the stored entry.
  std::any data = *savedValue;
  TransitionData::RemoveData(name);
  return data;
}

void Command::OnEnter() {
  if (TimeToWait() > 0) CallLater(this, TimeToWait(), [this] { Perform(); });
  else Perform();
}

void NetCommand::Perform() {
  Ref<Root> root = Root::Current();
  if (root && root->BootFinished) SendRequest();
  else CallLater(this, 0.5f, [this] { Perform(); });
}

void NetCommand::Update() {
  if (!isWaiting || subscribedRoot) return;
  // The root object that existed at the time of the request was destroyed by a restart, so the response is lost.
  Ref<Root> newRoot = Root::Current();
  if (!newRoot || !newRoot->BootFinished) return;
  // Clear the flag first, because OnResponseLost may send a new request, which sets it again.
  isWaiting = false;
  OnResponseLost();
}

void NetCommand::StartListening() {
  isWaiting = true;
  // A step can run once per loop. Without this check, each run would add more handlers to the same
  // session.
  if (subscribedRoot == Root::Current()) return;
  subscribedRoot = Root::Current();  // Each restart creates a new root and a new session, so subscribe again.
  Net::Session& session = *Game().Session;
  auto onRefused = [this](const std::string& reason) {
    // Errors that arrive when no answer is expected are ignored, and only the first refusal fails
    // the scenario.
    if (std::exchange(isWaiting, false)) Fail(reason);
  };
  session.OnOutdatedRequest.Add(this, onRefused);
  session.OnNetError.Add(this, [onRefused](const Net::NetError& error) {
    // This code means that the server has rejected the request. After most other errors, the request is retried, so the
    // scenario can continue.
    constexpr int refusedCode = 0;
    if (error.Code == refusedCode) onRefused(error.Message);
  });
}

void Condition::OnEnter() {
  CallLater(this, Delay, [this] { Perform(); });
}

void Condition::Perform() {
  Ref<TestScenario> scenario = Get<TestScenario>();
  // A true result becomes false if Reverse is set, and the other way round. IsAssert checks the
  // inverted result.
  bool isTrue = CustomOnTrue() != Reverse;
  if (!scenario->IsEnabledInScene()) return;  // CustomOnTrue called Fail, which ended the scenario.
  if (IsAssert && !isTrue) Fail("Failed on Assert condition");
  else TriggerTransition(isTrue ? "true" : "false");
}

bool Timer::Update() {
  if (Engine::Time.Now - lastTime <= checkInterval) return false;
  // The next interval starts now, not when the last one was due. With an interval of 1, a call at
  // 1.3 returns true, and the next can do so only after 2.3.
  lastTime = Engine::Time.Now;
  return true;
}

// Negative if the interval is over but Update hasn't been called yet.
float Timer::Remaining() const { return float(checkInterval - (Engine::Time.Now - lastTime)); }

}  // namespace App::Ts
