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

// Plays the game automatically. A scenario is a JSON file. Each of its steps runs a command (test_commands.cpp) or
// checks a condition (test_conditions.cpp), and then sends a trigger such as "finish". "On" maps these triggers to the
// steps that follow. The scenario starts with the first step in the file:
//
//   {"Name": "Three battles", "Type": "Looped", "Loops": 3, "Steps": {
//     "start": {"Do": "NetStartBattle", "On": {"finish": "win"}},
//     "win": {"Do": "NetWinBattle", "With": {"NetDelay": 1}, "On": {"finish": "count"}},
//     "count": {"Do": "IncrementLoop", "On": {"finish": "start"}}}}
class TestScenario final : public Engine::Component {
public:
  // What ends the scenario if no step fails: the number of loops, the time, or the step "FinishScenario".
  enum class Type { Looped, Timed, FinishCommand };

  std::string Name;
  Type EndCondition = Type::Looped;
  int Loops = 1;
  float Time = 0;  // In seconds.
  FIELDS(Required(Name), Named("Type", EndCondition), Loops, Time)

  void Load(JsonView scenario);  // Reads the scenario. Throws an Error if a step is invalid.

  void Trigger(const std::string& name);  // Selects the next step, which starts in the next frame.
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
  void EnterStep(const std::string& name);
  void LeaveStep();
  void EndScenario();
  void ShowProgress(Engine::DebugGui& gui);

  std::map<std::string, Step> steps;
  std::string firstStep;
  std::string nextStep;  // Empty to stay in the current step.
  Step* currentStep = nullptr;
  std::string info;  // What the current step is doing.
  double startTime = -1;
  int loopsCounter = 0;
};
ENUM_NAMES(TestScenario::Type, Looped, Timed, FinishCommand)

// Sets the speed of the game while the component is enabled. Disabling it doesn't restore the previous speed.
class SpeedUp final : public Engine::Component {
public:
  float TimeScale = 1;
  FIELDS(TimeScale)
  void Frame() override { Engine::Time.Scale = TimeScale; }
};

// Plays scenarios one after another and reports the results. The manager and its scenarios survive restarts of the
// game within the same process.
class TestManager final : public Engine::Component {
public:
  // Sent for each report to the testers, such as the result of a scenario. `channel` is the chat channel to post it in.
  static inline ::Event<const std::string& /*channel*/, const std::string& /*text*/> Reported;
  static void Report(const std::string& channel, const std::string& text);
  static std::string TesterName();

  static Ref<TestManager> GetOrCreate(Engine::World& world);

  struct ScenarioConfig {
    bool Enabled = true;
    Ref<TestScenario> Scenario;
  };
  std::vector<ScenarioConfig> Scenarios;
  void Add(JsonView definition);

  void ToggleTests() { EnableTests(!testsEnabled); }
  void EnableTests(bool enable);
  void OnTestScenarioFinished(const TestScenario& scenario);
  // Returns the progress of the running scenario, such as "Three battles: 33%, Actions.StartMission l01_t01_pve02". If
  // no scenario is running, returns the last report.
  std::string Describe() const;

  void Destroyed() override { Engine::Logged.Remove(logSubscription); }

private:
  void LogCallBack(const std::string& log, const std::string& trace, Engine::Severity severity);
  void StopWatchingLog();

  size_t currentScenarioIndex = 0;  // The running scenario, or the one that ran last if there is none.
  bool testsEnabled = false;
  std::string lastReport;
  Subscription logSubscription = Subscription::None;
};

}  // namespace App
