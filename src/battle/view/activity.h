#pragma once

#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "base/event.h"

// Cut scenes, built from steps. Each step is updated every frame until it has finished, and then starts the steps that
// follow it.
namespace Lib::Act {

class Activity;
class ActivityManager;
using Step = std::shared_ptr<Activity>;

// One step of a cut scene. To define what it does, add handlers to its events. They have to set Finished when the work
// is done.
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
  // Skips the step: starts the steps added with SetSkip instead of those added with SetNext. SkipAction handlers should
  // set Finished to end the step early.
  void Skip();

  // SetNext adds steps that start when this one has finished. SetSkip adds steps that start if this one is skipped.
  // Both return the last added step, so that calls can be chained.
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

  static constexpr double WarningDelay = 15;  // In seconds. A warning is logged if a step takes longer.
  double warningTime = 0;
  std::vector<Step> onCompleteActivities, onSkipActivities;
};

// Runs the steps of cut scenes. While any step is running, players can't zoom.
class ActivityManager {
public:
  std::vector<Step> Activities;
  void Add(Step step) { Activities.push_back(std::move(step)); }
  void Update();  // Call this every frame.
};

}  // namespace Lib::Act
