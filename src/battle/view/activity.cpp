#include "battle/view/activity.h"

#include <limits>

#include "engine/core/frame_time.h"
#include "engine/system/log.h"

namespace Lib::Act {

Step Activity::Run(Lib::Act::ActivityManager* manager) {
  Step self = shared_from_this();
  warningTime = Engine::Time.Now + WarningDelay;
  if (manager) {
    manager->Add(self);
    ActivityManager = manager;
  }
  RunAction();
  return self;
}

void Activity::Update() {
  UpdateAction();
  if (!Finished && Engine::Time.Now > warningTime) {
    Engine::Log(Engine::Severity::Warning, "The cut scene step \"" + Name + "\" hasn't finished after " +
                                               std::to_string(int(WarningDelay)) +
                                               " seconds. The player can't zoom until it does.");
    warningTime = std::numeric_limits<double>::infinity();
  }
  if (!Finished) return;
  CompleteAction();
  StartSteps(onCompleteActivities);
}

void Activity::Skip() {
  onCompleteActivities.clear();
  CompleteAction.Clear();
  StartSteps(onSkipActivities);
  SkipAction();
}

// Starts all steps in the list. Iterates by index and copies each step before running it, because running a step can
// add others to the list.
void Activity::StartSteps(std::vector<Step>& steps) {
  for (size_t i = 0; i < steps.size(); i++) {
    Step step = steps[i];
    step->Run(ActivityManager);
  }
  steps.clear();
}

Step Activity::Append(std::vector<Step>& target, std::initializer_list<Step> steps) {
  target.insert(target.end(), steps);
  return *(steps.end() - 1);
}

// Updates all steps and removes those that have finished. Iterates by index and copies each step before updating it,
// because a finished step appends the next ones to the list.
void ActivityManager::Update() {
  size_t i = 0;
  while (i < Activities.size()) {
    Step step = Activities[i];
    step->Update();
    if (step->Finished) Activities.erase(Activities.begin() + std::ptrdiff_t(i));
    else i++;
  }
}

}  // namespace Lib::Act
