#pragma once

#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "base/event.h"

// Scenes in steps: each step runs, is updated until it has finished, and starts those that follow it.
namespace Lib::Act {

class Activity;
class ActivityManager;
using Step = std::shared_ptr<Activity>;

// One step. Who makes it says what it does; its own actions set Finished.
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
  // Ends it at once. What SetNext names is left out then, and what SetSkip names comes.
  void Skip();

  // What follows when it is done, or skipped. Gives back the last one, on which the chain goes on.
  template <class... More>
  Step SetNext(Step next, More... more) {
    return Append(onCompleteActivities, {next, more...});
  }
  template <class... More>
  Step SetSkip(Step next, More... more) {
    return Append(onSkipActivities, {next, more...});
  }

private:
  static Step Append(std::vector<Step>& list, std::initializer_list<Step> steps);
  void Start(std::vector<Step>& followers);

  static constexpr double WarningDelay = 15;  // Seconds, until the log names it.
  double warningTime = 0;
  std::vector<Step> onCompleteActivities, onSkipActivities;
};

// The steps that are under way, in the order in which they began. While there are any, players can't pinch.
class ActivityManager {
public:
  std::vector<Step> Activities;
  void Add(Step step) { Activities.push_back(std::move(step)); }
  void Update();  // Every frame.
};

}  // namespace Lib::Act
