#pragma once

#include <map>
#include <string>
#include <vector>

#include "base/event.h"
#include "base/fields.h"
#include "engine/core/frame_time.h"
#include "engine/core/object.h"
#include "engine/system/log.h"

namespace Engine {
class DebugGui;
class World;
}  // namespace Engine

namespace App {

namespace Ts {
class State;
}

// The game plays itself by a file. Each step names what it does (test_commands.cpp, test_conditions.cpp) and, for each
// trigger, the step that follows. The first one begins:
//
//   {"Name": "Three battles", "Type": "Looped", "Loops": 3, "Steps": {
//     "start": {"Do": "NetStartBattle", "On": {"finish": "win"}},
//     "win": {"Do": "NetWinBattle", "With": {"NetDelay": 1}, "On": {"finish": "count"}},
//     "count": {"Do": "IncrementLoop", "On": {"finish": "start"}}}}
class TestScenario final : public Engine::Component {
public:
  // What ends it: so many loops, the time, or the step "FinishScenario".
  enum class Type { Looped, Timed, FinishCommand };

  std::string Name;
  Type EndCondition = Type::Looped;
  int Loops = 1;
  float Time = 0;  // Seconds.
  FIELDS(Required(Name), Named("Type", EndCondition), Loops, Time)

  void Load(JsonView text);  // An Error that names the step.

  void Trigger(const std::string& name);  // The next step comes with the next frame.
  void IncrementLoop();
  void OnFinish();
  void OnFailed(const Ts::State& state, const std::string& error);
  void OnInfoChanged(const std::string& text) { info = text; }

  float Progress() const;  // From 0 to 1.
  std::string Describe() const;

  void Enabled() override;
  void Disabled() override;
  void Frame() override;

private:
  struct Step {
    Ref<Ts::State> State;
    std::map<std::string, std::string> On;
  };
  void Enter(const std::string& step);
  void Leave();
  void MoveToNext();
  void ShowProgress(Engine::DebugGui& gui);

  std::map<std::string, Step> steps;
  std::string entry;
  std::string next;  // Empty to stay.
  Step* current = nullptr;
  std::string info;
  double startTime = -1;
  int loopsCounter = 0;
};
ENUM_NAMES(TestScenario::Type, Looped, Timed, FinishCommand)

// Hurries the game as long as it is on.
class SpeedUp final : public Engine::Component {
public:
  float TimeScale = 1;
  FIELDS(TimeScale)
  void Frame() override { Engine::Time.Scale = TimeScale; }
};

// Plays scenarios one after the other and reports how they went. It outlives restarts of the game, and they with it.
class TestManager final : public Engine::Component {
public:
  // Everything that testers want to know, and for which of their channels.
  static inline ::Event<const std::string& /*channel*/, const std::string& /*text*/> Reported;
  static void Report(const std::string& channel, const std::string& text);
  static std::string TesterName();

  static Ref<TestManager> Make(Engine::World& world);  // Or the one that there is.

  struct ScenarioConfig {
    bool Enabled = true;
    Ref<TestScenario> Scenario;
  };
  std::vector<ScenarioConfig> Scenarios;
  void Add(JsonView scenario);

  void ToggleTests() { EnableTests(!testsEnabled); }
  void EnableTests(bool enable);
  void OnTestScenarioFinished(const TestScenario& scenario);
  std::string Describe() const;  // "Three battles: 33%, Actions.StartMission l01_t01_pve02", or "FINISHED".

  void Destroyed() override { Engine::Logged.Remove(logHook); }

private:
  void LogCallBack(const std::string& log, const std::string& trace, Engine::Severity severity);
  void Unhook();

  size_t currentScenarioIndex = 0;  // The one that runs, or ran last.
  bool testsEnabled = false;
  std::string lastReport;
  Subscription logHook = Subscription::None;
};

}  // namespace App
