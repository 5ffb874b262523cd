/*
 * Directs the player to the quest button with one shared script, which two lessons reuse with
 * different narrator lines. MakeQuestLesson sets up the triggers and the mission condition they
 * have in common. NewQuests then adds a closing remark, and NewQuestsCompleted a further
 * condition.
 */
#include "tutorial/conditions.h"
#include "tutorial/lessons.h"
#include "tutorial/script.h"

// Tutorial lessons about quests.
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
  auto lesson = MakeLesson<QuestsLesson>(step.Id, line);
  lesson->StartTriggers = {{"MainFrameSectionLoaded", step.Trigger}, {"MainFrameSectionLoaded", "PveContentLanding"}};
  lesson->Conditions = {FinishedMissionCondition(step.Condition1)};
  lesson->EndTriggers = {{"Click", "BtnNewQuests"}};
  ResetOnVersus(*lesson);
  return lesson;
}

}  // namespace

std::unique_ptr<Part> NewQuests(const Db::TutorialStep& step) {
  auto lesson = MakeQuestLesson(step, {NaratorEmotion::OOO, "STR_TUT_NEW_QUESTSa"});
  // The click on BtnNewQuests already ends the lesson, so the remark about the quest window is set
  // up here, from an end action, and waits until that window has opened.
  lesson->EndActions = {[] {
    SayOnEvent({"WindowOpenFinished", "QuestsLandingWindow"},
               {NaratorEmotion::HAPPY, "STR_TUT_NEW_QUESTSb", NaratorType::DOWN_RIGHT});
  }};
  return lesson;
}

std::unique_ptr<Part> NewQuestsCompleted(const Db::TutorialStep& step) {
  auto lesson = MakeQuestLesson(step, {NaratorEmotion::OOO, "STR_TUT_V4_QUESTd"});
  // Appended, so that the mission condition from MakeQuestLesson still applies as well.
  lesson->Conditions.push_back(SomeQuestCompletedCondition());
  return lesson;
}

}  // namespace App::Tut::Lessons
