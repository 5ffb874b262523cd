#include "tutorial/conditions.h"
#include "tutorial/lessons.h"
#include "tutorial/script.h"

// Lessons about quests.
namespace App::Tut::Lessons {

namespace {

class QuestsLesson final : public LessonScript {
public:
  QuestsLesson(Part& lesson, NarratorLine line) : LessonScript(lesson), line(line) {}
  void Begin() {
    CancelVersusWindow();
    Narrate(line, [this] {
      Highlight({.Name = "BtnNewQuests", .Glow = "QuestButtonGlow"});
      if (!Target()) Abort();  // The player is already switching to another page.
    });
  }

private:
  const NarratorLine line;
};

std::unique_ptr<Part> MakeQuestLesson(const Db::TutorialStep& step, NarratorLine line) {
  auto part = MakeLesson<QuestsLesson>(step.Id, line);
  part->StartTriggers = {{"MainFrameSectionLoaded", step.Trigger}, {"MainFrameSectionLoaded", "PveContentLanding"}};
  part->Conditions = {FinishedMissionCondition(step.Condition1)};
  part->EndTriggers = {{"Click", "BtnNewQuests"}};
  ResetOnVersus(*part);
  return part;
}

}  // namespace

std::unique_ptr<Part> NewQuests(const Db::TutorialStep& step) {
  auto part = MakeQuestLesson(step, {NaratorEmotion::OOO, "STR_TUT_NEW_QUESTSa"});
  part->EndActions = {[] {
    SayOnEvent({"WindowOpenFinished", "QuestsLandingWindow"},
               {NaratorEmotion::HAPPY, "STR_TUT_NEW_QUESTSb", NaratorType::DOWN_RIGHT});
  }};
  return part;
}

std::unique_ptr<Part> NewQuestsCompleted(const Db::TutorialStep& step) {
  auto part = MakeQuestLesson(step, {NaratorEmotion::OOO, "STR_TUT_V4_QUESTd"});
  part->Conditions.push_back(SomeQuestCompletedCondition());
  return part;
}

}  // namespace App::Tut::Lessons
