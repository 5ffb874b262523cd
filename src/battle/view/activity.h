#pragma once

#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "base/event.h"

// Runs cut scenes as a sequence of steps. Each step runs, is updated until it has finished, and then starts the next
// ones.
namespace Lib::Act {

class Activity;
class ActivityManager;
using Step = std::shared_ptr<Activity>;

// One step of a cut scene. Its creator adds handlers to the actions, which do the work and set Finished.
//
//   Step hide = Activity::New("Hide"), pan = ..., show = ...;
//   hide->SetNext(pan)->SetNext(show);
//   hide->Run(manager);
class Activity final : public std::enable_shared_from_this<Activity> {
public:
  static Step New(std::string name) { return std::make_shared<Activity>(std::move(name)); }
  explicit Activity(std::string name) : Name(std::move(name)) {}

  std::string Name;
  bool Finished = false;
  Event<> RunAction, UpdateAction, CompleteAction, SkipAction;
  Lib::Act::ActivityManager* ActivityManager = nullptr;

  Step Run(Lib::Act::ActivityManager* manager);
  void Update();
  // Starts the steps from SetSkip instead of those from SetNext. A handler of SkipAction should end the step early by
  // setting Finished.
  void Skip();

  // SetNext adds steps to start when this one has finished, and SetSkip steps to start if it is skipped. Both return
  // the last of the added steps, to continue the chain.
  template <class... More>
  Step SetNext(Step next, More... more) {
    return Append(onCompleteActivities, {next, more...});
  }
  template <class... More>
  Step SetSkip(Step next, More... more) {
    return Append(onSkipActivities, {next, more...});
  }

private:
  static Step Append(std::vector<Step>& target, std::initializer_list<Step> steps);
  void StartSteps(std::vector<Step>& steps);

  static constexpr double WarningDelay = 15;  // In seconds. Steps that take longer are reported in the log.
  double warningTime = 0;
  std::vector<Step> onCompleteActivities, onSkipActivities;
};

// Runs the steps of cut scenes. While any step is running, players can't zoom.
class ActivityManager {
public:
  std::vector<Step> Activities;
  void Add(Step step) { Activities.push_back(std::move(step)); }
  void Update();  // Call this in every frame.
};

}  // namespace Lib::Act
