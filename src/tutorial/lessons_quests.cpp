#include "tutorial/conditions.h"
#include "tutorial/lessons.h"
#include "tutorial/script.h"

// Lessons about quests.
namespace App::Tut::Lessons {

namespace {

class ToQuests final : public Script {
public:
  ToQuests(Part& lesson, Words words) : Script(lesson), words(words) {}
  void Begin() {
    NoVersusWindow();
    Tell(words, [this] {
      Light({.Name = "BtnNewQuests", .Glow = "QuestButtonGlow"});
      if (!Target()) Abort();  // The player was just leaving for another page.
    });
  }

private:
  const Words words;
};

std::unique_ptr<Part> QuestLesson(const Db::TutorialStep& step, Words words) {
  auto part = Scripted<ToQuests>(step.Id, words);
  part->StartTriggers = {{"MainFrameSectionLoaded", step.Trigger}, {"MainFrameSectionLoaded", "PveContentLanding"}};
  part->Conditions = {FinishedMissionCondition(step.Condition1)};
  part->EndTriggers = {{"Click", "BtnNewQuests"}};
  WaitForFights(*part);
  return part;
}

}  // namespace

std::unique_ptr<Part> NewQuests(const Db::TutorialStep& step) {
  auto part = QuestLesson(step, {NaratorEmotion::OOO, "STR_TUT_NEW_QUESTSa"});
  part->EndActions = {[] {
    SayWhen({"WindowOpenFinished", "QuestsLandingWindow"},
            {NaratorEmotion::HAPPY, "STR_TUT_NEW_QUESTSb", NaratorType::DOWN_RIGHT});
  }};
  return part;
}

std::unique_ptr<Part> NewQuestsCompleted(const Db::TutorialStep& step) {
  auto part = QuestLesson(step, {NaratorEmotion::OOO, "STR_TUT_V4_QUESTd"});
  part->Conditions.push_back(SomeQuestCompletedCondition());
  return part;
}

}  // namespace App::Tut::Lessons
