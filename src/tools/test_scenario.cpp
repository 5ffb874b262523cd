/*
 * Plays scripted scenarios in the running game and reports how they end. The manager keeps an
 * inactive object for each loaded scenario and activates one at a time. Activation queues the
 * scenario's first step, and when the scenario ends, the manager activates the next enabled one.
 * Inside a scenario, a trigger only stores the name of the following step; the next frame leaves
 * the old step and enters the new one. A scenario has to be loaded before it is activated, because
 * loading fills the table of steps.
 */
#include "tools/test_scenario.h"

#include <fmt/format.h>

#include <algorithm>

#include "base/files.h"
#include "engine/canvas/button.h"
#include "engine/canvas/debug_gui.h"
#include "engine/core/coroutine.h"
#include "engine/core/world.h"
#include "engine/system/device.h"
#include "res/localizator.h"
#include "res/text_manager.h"
#include "tools/cheat_engine.h"
#include "tools/register.h"
#include "tools/test_state.h"
#include "tools/test_steps.h"
#include "ui/game.h"
#include "ui/ui_manager.h"
#include "ui_common/message_windows.h"

namespace App {
namespace {

constexpr const char* testsChannel = "automatic_tests";
constexpr const char* managerName = "TestScenarioManager";  // Objects with this name survive restarts.

// Translates text from the screen, because testers may not speak the player's language. Returns it unchanged if it has
// no text key.
std::string Translate(const std::string& text, std::string_view locale) {
  Lib::Res::TextManager& texts = *Game().TextManager;
  // The key has to be found while the player's language is still loaded, because the search starts
  // from the text on the screen. That language is loaded again below, or the game would continue
  // in the other one.
  std::string key = texts.GetTextId(text), currentLanguage = Game().Localizator->Language();
  if (key.empty() || currentLanguage == locale) return text;
  texts.Load(locale);
  std::string translated = texts.GetText(key);
  texts.Load(currentLanguage);
  return translated.empty() ? text : translated;
}

// Returns the title and the text of the message on the screen, or "" if there is none.
std::string ReadMessage(std::string_view separator) {
  Ref<Ui::MessageController> message = Engine::World::Current().Get<Ui::MessageController>();
  if (!message) return "";
  return Translate(message->LblTitle->Text(), "English") + std::string(separator) +
         Translate(message->LblMessage->Text(), "English");
}

// Confirms the message on the screen, because there is no player to do it.
void DismissMessageWindowIfAny() {
  Ref<Lib::Ui::UiManager> ui = Lib::Ui::UiManager::Current();
  if (!ui || !ui->WindowManager.IsOpen("MessageWindow")) return;
  // Read the text before clicking, because the click may close the message.
  std::string text = ReadMessage("\n");
  TestManager::Report(testsChannel, text.empty() ? "Unknown dialog dismissed" : text);
  for (const Ref<Engine::Button>& button : Engine::World::Current().GetAll<Engine::Button>()) {
    // Only the first usable button is clicked. If there is none, the message stays open, although
    // it has been reported.
    if (button->Owner()->Name == "BtnMessageOk" && button->IsEnabledInScene() && button->IsInteractable())
      return button->Click();
  }
}

}  // namespace

// Adds one component for each step to the scenario's own object and records which trigger leads to
// which step.
void TestScenario::Load(JsonView scenario) {
  ReadRecord(*this, scenario);
  for (auto [name, step] : scenario["Steps"]) {
    std::string className = step["Do"].Text();
    const Engine::ComponentClass* stepClass = Engine::World::Current().Classes.Find("Ts." + className);
    if (!stepClass)
      throw Error(fmt::format("The step \"{}\" of \"{}\" uses \"{}\", which isn't a command or condition.", name, Name,
                              className));
    Ref<Engine::Component> component = Owner()->Add(*stepClass);
    // Unknown fields are rejected, so a misspelled option stops the loading instead of being
    // ignored.
    if (!step["With"].IsNull())
      stepClass->GetFields().Read(stepClass->Record(*component), step["With"], {.ShouldRejectUnknown = true});
    Step& newStep = steps[std::string(name)];
    newStep.State = Engine::Cast<Ts::State>(component.Get());
    for (auto [trigger, followingStep] : step["On"]) newStep.On[std::string(trigger)] = followingStep.Text();
    // The map sorts the steps by name, so the first one in the file must be remembered here. For
    // "start", "win" and "count", the map would begin with "count".
    if (firstStep.empty()) firstStep = name;
  }
  if (firstStep.empty()) throw Error(fmt::format("The scenario \"{}\" has no \"Steps\".", Name));
  // This needs a second pass, because a step may continue with one that comes later in the file.
  for (const auto& [name, step] : steps) {
    for (const auto& [trigger, followingStep] : step.On) {
      if (!steps.contains(followingStep))
        throw Error(fmt::format("The step \"{}\" of \"{}\" continues with \"{}\", which doesn't exist.", name, Name,
                                followingStep));
    }
  }
}

void TestScenario::Enabled() {
  Engine::DebugGui::Draw.Add<&TestScenario::ShowProgress>(this);
  if (startTime < 0) startTime = Engine::Time.UnscaledNow;  // Starting over doesn't extend a timed scenario.
  // The step is entered in the next Frame. A scenario that is activated again returns to its first
  // step but keeps its loop count.
  nextStep = firstStep;
}

void TestScenario::Disabled() {
  Engine::DebugGui::Draw.Remove<&TestScenario::ShowProgress>(this);
  LeaveStep();
}

void TestScenario::ShowProgress(Engine::DebugGui& gui) {
  const Engine::DebugGui::Style textStyle{.Size = 30, .Text = {1, 1, 1, 1}, .Wraps = true};
  gui.Box({30, 200, 500, 250}, {1, 1, 1, 0.5f});
  gui.Label({35, 200, 500, 50}, Name, textStyle);
  gui.Label({35, 250, 500, 50}, fmt::format("{}%", int(Progress() * 100)), textStyle);
  gui.Label({35, 300, 500, 150}, info, textStyle);
}

void TestScenario::Frame() {
  // Checked before the steps, so the time limit also ends a scenario in the middle of a step.
  // Unscaled time keeps a sped-up game from shortening the test.
  if (EndCondition == Type::Timed && Engine::Time.UnscaledNow - startTime > double(Time)) return OnFinish();
  // The name is cleared before the step is entered. Otherwise, a trigger sent from OnEnter would
  // be erased and the scenario would get stuck.
  if (!nextStep.empty()) EnterStep(std::exchange(nextStep, ""));
  else if (currentStep) currentStep->State->OnUpdate();
}

void TestScenario::EnterStep(const std::string& name) {
  if (currentStep) DismissMessageWindowIfAny();
  LeaveStep();
  // Load has checked that each following step exists, so this lookup succeeds. The pointer stays
  // valid because elements of a std::map don't move.
  currentStep = &steps.at(name);
  DismissMessageWindowIfAny();  // Another message may have appeared while the previous step was ending.
  currentStep->State->OnEnter();
}

void TestScenario::LeaveStep() {
  if (!currentStep) return;
  // Clear currentStep before OnExit, so that Trigger ignores anything the step sends while it is
  // ending.
  Ref<Ts::State> state = std::exchange(currentStep, nullptr)->State;
  if (!state) return;
  CancelCalls(*state);  // Otherwise, a delayed call could run during the next step.
  state->OnExit();
}

void TestScenario::Trigger(const std::string& name) {
  if (!currentStep) return;
  auto transition = currentStep->On.find(name);
  // A trigger that "On" doesn't mention changes nothing, and the step goes on. If several known
  // triggers arrive before the next frame, the last one wins.
  if (transition != currentStep->On.end()) nextStep = transition->second;
}

void TestScenario::IncrementLoop() {
  loopsCounter++;
  // With three loops, the third call ends the scenario. Other types count loops too, but don't end
  // because of them.
  if (EndCondition == Type::Looped && loopsCounter >= Loops) OnFinish();
}

float TestScenario::Progress() const {
  // The lower limit avoids a division by zero. One of three loops gives 0.333, which is shown as
  // 33%.
  double progress = double(loopsCounter) / std::max(Loops, 1);
  if (EndCondition == Type::Timed) progress = (Engine::Time.UnscaledNow - startTime) / std::max(double(Time), 0.001);
  return float(std::clamp(progress, 0.0, 1.0));
}

std::string TestScenario::Describe() const { return fmt::format("{}: {}%, {}", Name, int(Progress() * 100), info); }

void TestScenario::OnFinish() {
  // Report before ending the scenario. After the last one, the manager reports that all are
  // finished, and that text has to remain as the last report.
  TestManager::Report(testsChannel, fmt::format("Test scenario {} FINISHED", Name));
  EndScenario();
}

void TestScenario::OnFailed(const Ts::State& state, const std::string& error) {
  std::string visibleMessage = ReadMessage(" ");  // For example a network error, which may explain the failure.
  std::string failure =
      fmt::format("Test scenario {} FAILED on {} : {} with error: {}", Name, state.Name(), state.Info(), error);
  if (!visibleMessage.empty()) failure += " (" + visibleMessage + ") ";
  TestManager::Report(testsChannel, failure);
  EndScenario();
}

void TestScenario::EndScenario() {
  Engine::Time.Scale = 1;  // The scenario may have sped up the game.
  // Deactivate this scenario first, so that it has left its step before the manager starts another
  // one.
  Owner()->SetActive(false);
  if (Ref<TestManager> manager = Owner()->FindInParents<TestManager>()) manager->OnTestScenarioFinished(*this);
}

void TestManager::Report(const std::string& channel, const std::string& text) {
  // Without a manager, the text is still logged and sent, but not remembered for Describe.
  if (Ref<TestManager> manager = Engine::World::Current().Get<TestManager>()) manager->lastReport = text;
  Engine::Log(Engine::Severity::Log, channel + ": " + text);
  Reported(channel, text);
}

std::string TestManager::TesterName() { return "device: " + Engine::Device.Model() + "|" + Engine::Device.System(); }

Ref<TestManager> TestManager::GetOrCreate(Engine::World& world) {
  if (Ref<TestManager> manager = world.Get<TestManager>()) return manager;
  Ref<Engine::Object> object = Engine::Object::New(managerName);
  object->Keep();
  return object->Add<TestManager>();
}

void TestManager::Add(JsonView definition) {
  Ref<Engine::Object> object = Engine::Object::New("TestScenario", Owner());
  // Deactivate the object before adding the component, so that the scenario can't start before its
  // steps are loaded.
  object->SetActive(false);
  Ref<TestScenario> scenario = object->Add<TestScenario>();
  scenario->Load(definition);
  Scenarios.push_back({.Enabled = true, .Scenario = scenario});
}

void TestManager::EnableTests(bool enable) {
  testsEnabled = enable;
  // Avoids a second subscription if the tests are already enabled. Subscribing again below also
  // resumes the watch that LogCallBack ends after an exception.
  StopWatchingLog();
  for (const ScenarioConfig& config : Scenarios) config.Scenario->Owner()->SetActive(false);
  if (!enable) {
    Engine::Time.Scale = 1;  // A scenario may have sped up the game.
    return;
  }
  Ts::TransitionData::Clear();  // Remove the data saved by a stopped scenario. Otherwise, saving it again would fail.
  logSubscription = Engine::Logged.Add([this](const std::string& log, const std::string& trace,
                                              Engine::Severity severity) { LogCallBack(log, trace, severity); });
  while (currentScenarioIndex < Scenarios.size() && !Scenarios[currentScenarioIndex].Enabled) currentScenarioIndex++;
  // The index equals the size if no enabled scenario is left, and then nothing starts. If two
  // scenarios have finished and been disabled, the index moves from 1 to 2, where a newly added
  // one is.
  if (currentScenarioIndex < Scenarios.size()) Scenarios[currentScenarioIndex].Scenario->Owner()->SetActive(true);
}

void TestManager::OnTestScenarioFinished(const TestScenario& scenario) {
  auto finishedScenario =
      std::ranges::find_if(Scenarios, [&](const ScenarioConfig& config) { return config.Scenario.Get() == &scenario; });
  if (finishedScenario == Scenarios.end()) return;
  // Only later entries are searched, so finished scenarios aren't repeated.
  auto nextScenario =
      std::find_if(finishedScenario + 1, Scenarios.end(), [](const ScenarioConfig& config) { return config.Enabled; });
  if (nextScenario == Scenarios.end()) {
    return Report(testsChannel, fmt::format("All test scenarios on device {} | {}: FINISHED", Engine::Device.Model(),
                                            Engine::Device.System()));
  }
  // Remembered so that disabling and enabling the tests starts this scenario over, not the whole
  // list.
  currentScenarioIndex = size_t(nextScenario - Scenarios.begin());
  nextScenario->Scenario->Owner()->SetActive(true);
}

std::string TestManager::Describe() const {
  for (const ScenarioConfig& config : Scenarios) {
    if (config.Scenario->IsEnabledInScene()) return config.Scenario->Describe();
  }
  return lastReport;
}

// Forgets the subscription while removing it, so that Destroyed doesn't remove the same one again.
void TestManager::StopWatchingLog() { Engine::Logged.Remove(std::exchange(logSubscription, Subscription::None)); }

// Reports only the first exception, because later ones are usually consequences of it.
void TestManager::LogCallBack(const std::string& log, const std::string& trace, Engine::Severity severity) {
  if (severity != Engine::Severity::Exception) return;
  StopWatchingLog();
  Report(testsChannel, "Exception thrown, see #exceptions channel");
  Report("exceptions", fmt::format("Exception occured {} \n {}", log, trace));
}

// Has to run before scenarios are loaded, because Load finds the class of each step by its
// registered name.
void RegisterScenarios(Engine::World& world) {
  world.Classes.Add<TestScenario, TestManager, SpeedUp, CheatEngine>();
  Ts::RegisterCommands(world.Classes);
  Ts::RegisterConditions(world.Classes);
}

std::string RunScenarios(const std::vector<std::string>& files) {
  Ref<TestManager> manager = TestManager::GetOrCreate(Engine::World::Current());
  if (files.empty()) return manager->Describe() + "\n";
  auto& scenarios = manager->Scenarios;
  // If a scenario is still running, the new ones wait behind it, but EnableTests makes it start
  // over from its first step.
  bool areAllFinished =
      std::ranges::none_of(scenarios, [](const auto& config) { return config.Scenario->IsEnabledInScene(); });
  if (areAllFinished) {  // Don't play them again.
    for (auto& config : scenarios) config.Enabled = false;
  }
  for (const std::string& file : files) manager->Add(Json::Parse(IOUtils::LoadText(file), file));
  manager->EnableTests(true);
  return manager->Describe() + "\n";
}

}  // namespace App
