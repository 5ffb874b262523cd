#pragma once

#include <memory>

#include "tutorial/flow_v3.h"
#include "tutorial/kv_tutorial.h"
#include "ui/ui_context.h"
#include "ui/ui_manager.h"

namespace App::Tut {

// Teaches the game, one lesson at a time, each when its subject comes up. The server remembers what has been learnt.
class Tutorial final : public Lib::Ui::ITutorial {
public:
  explicit Tutorial(Lib::Ui::UiContext& context) : context(context), Flow(context) {}
  void Init(TutorialDef def);  // Once the player is known.

  bool IsTeaching() const override { return active != nullptr; }
  std::string GetActualTutorialStep() const override { return active ? active->Id : std::string(); }
  // There is nothing to learn where there is no lesson.
  bool IsTutorialPartFinished(std::string_view id) const override;
  bool TutorialFinished() const;

  bool IsTutV3Finished() const override { return Flow.IsTutV3Finished(); }
  bool CanStartNextTutMission() const override { return Flow.CanStartNextTutMission(); }
  bool CanStartPortalTutorial() const override { return Flow.CanStartPortalTutorial(); }
  void StartFlow(std::function<void()> onFinish) override { StartFlow(FlowV3::From::Battle, std::move(onFinish)); }
  void StartFlow(FlowV3::From from, std::function<void()> onFinish);

  void FinishTutorial() override;
  void FinishTutorialPart(std::string_view id);
  void ResetCurrentStep();     // It begins anew another time.
  void ResetStep(Part& part);  // Only if it is this one.
  void Reset() override;       // All is forgotten...
  void DeleteSavedTutorial();  // ... but only by this device.

private:
  void OnUiEvent(const Lib::Ui::Evt::Event& event);
  void OnTriggerFired(const Trigger& trigger);
  const std::vector<std::string>* GroupOf(std::string_view id) const;
  void Start(Part& part);
  void SaveTutorialProgress();
  void Save(const std::vector<std::string>& ids, bool isDone = true);
  bool IsKnownAlready(std::string_view id) const;
  void CheckUnitIntrodactions();

  Lib::Ui::UiContext& context;
  FlowV3 Flow;
  TutorialDef def;
  Part* active = nullptr;   // The one that runs, is about to, or comes next in its group.
  bool isStarting = false;  // What a lesson does first is news, too, but not for lessons.
};

}  // namespace App::Tut
