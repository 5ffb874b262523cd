#pragma once

#include <memory>

#include "tutorial/flow_v3.h"
#include "tutorial/kv_tutorial.h"
#include "ui/ui_context.h"
#include "ui/ui_manager.h"

namespace App::Tut {

// Teaches the game in lessons, one at a time. Each lesson starts when its subject comes up. The server stores which
// lessons are finished.
class Tutorial final : public Lib::Ui::ITutorial {
public:
  explicit Tutorial(Lib::Ui::UiContext& context) : context(context), flow(context) {}
  void Init(TutorialDef def);  // Call this after the player's profile has been loaded.

  bool IsLessonActive() const override { return activeLesson != nullptr; }
  std::string GetActualTutorialStep() const override { return activeLesson ? activeLesson->Id : std::string(); }
  // True if the lesson is finished or doesn't exist.
  bool IsTutorialPartFinished(std::string_view id) const override;
  bool IsLessonPending(std::string_view id) const override;
  bool TutorialFinished() const;

  bool IsTutV3Finished() const override { return flow.IsTutV3Finished(); }
  bool CanStartNextTutMission() const override { return flow.CanStartNextTutMission(); }
  bool CanStartPortalTutorial() const override { return flow.CanStartPortalTutorial(); }
  void StartFlow(std::function<void()> onFinish) override { StartFlow(FlowV3::Origin::Battle, std::move(onFinish)); }
  void StartFlow(FlowV3::Origin origin, std::function<void()> onFinish);

  void FinishTutorial() override;
  void FinishTutorialPart(std::string_view id);
  void ResetCurrentStep();       // Interrupts the active lesson. It can start again later.
  void ResetStep(Part& lesson);  // Interrupts this lesson if it is the active one.
  void Reset() override;         // Marks all lessons as unfinished, but not on the server.
  void DeleteSavedTutorial();    // Deletes the progress stored on this device, but not on the server.

private:
  void OnUiEvent(const Lib::Ui::Evt::Event& event);
  void OnTriggerFired(const Trigger& trigger);
  const std::vector<std::string>* FindGroupWith(std::string_view id) const;
  void Start(Part& lesson);
  void SaveTutorialProgress();
  void SaveStates(const std::vector<std::string>& ids, bool areFinished = true);
  bool IsAlreadyKnown(std::string_view id) const;
  void CheckUnitIntrodactions();

  Lib::Ui::UiContext& context;
  FlowV3 flow;
  TutorialDef def;
  Part* activeLesson = nullptr;  // The lesson that is running, about to start, or next in its group.
  // True while a lesson is starting, so that the UI events it sends are ignored. Doesn't cover lessons that start after
  // a delay or continue a group.
  bool isStarting = false;
};

}  // namespace App::Tut
