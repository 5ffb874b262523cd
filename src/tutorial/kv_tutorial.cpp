/*
 * Turns the tutorial steps from the player's game data into lessons. Create filters and sorts the
 * steps, asks TutorialFactory for a lesson for each, and collects the groups whose lessons belong
 * together. The factory finds the function that builds a lesson by the step's ID.
 */
#include "tutorial/kv_tutorial.h"

#include <algorithm>
#include <map>

#include "data/data.h"
#include "data/user.h"
#include "engine/system/log.h"
#include "tutorial/lessons.h"
#include "ui/game.h"
#include "ui/ui_context.h"

namespace App::Tut {

TutorialDef KvTutorial::Create(Lib::Ui::UiContext&) {
  TutorialDef tutorial;
  std::vector<const Db::TutorialStep*> steps;
  for (const Db::TutorialStep& step : Player().Data.TutorialFlow) {
    if (step.Enabled && step.Group >= 0 && step.FlowID == "FlowV3") steps.push_back(&step);
  }
  // Sorts by group, then by order within it: (2, 1), (1, 5), (1, 2) becomes (1, 2), (1, 5), (2,
  // 1). Steps with equal values keep the order of the data, because the sort is stable.
  std::ranges::stable_sort(steps, {}, [](const Db::TutorialStep* step) { return std::pair(step->Group, step->Order); });
  std::map<int, std::vector<std::string>> groups;  // The IDs of the lessons in each group.
  for (const Db::TutorialStep* step : steps) {
    // The ID is added even if no lesson can be created for it, so a joined group may contain IDs
    // that have no entry in Parts.
    groups[step->Group].push_back(step->Id);
    if (auto lesson = TutorialFactory::CreateTutPart(*step)) tutorial.Parts.Set(step->Id, std::move(lesson));
  }
  // Only groups with several lessons matter: their lessons are taught one after the other and saved together.
  for (auto& [number, lessonIds] : groups) {
    if (lessonIds.size() > 1) tutorial.JoinedParts.push_back(std::move(lessonIds));
  }
  return tutorial;
}

std::unique_ptr<Part> TutorialFactory::CreateTutPart(const Db::TutorialStep& step) {
  using namespace Lessons;
  // The names have to match the step IDs in the data exactly. A step whose ID isn't listed gets no
  // lesson.
  static constexpr std::pair<std::string_view, LessonFactory*> factories[] = {
      {"TutOneMission", OneMission},
      {"FirstMission_V2", FirstMission},
      {"LandingFirstMission", LandingFirstMission},
      {"ManualSkill", ManualSkill},
      {"Lightning", Lightning},
      {"ChangeUnit", ChangeUnit},
      {"ChangeUnitReminder", ChangeUnitReminder},
      {"UpgradeUnit", UpgradeUnit},
      {"Swipe", Swipe},
      {"Zoom", Zoom},
      {"LandingArena", LandingArena},
      {"ArenaUnlocked", ArenaUnlocked},
      {"PvpMapIntroduction", PvpMapIntroduction},
      {"PortalIntroduction", PortalIntroduction},
      {"ShopFreeChest", ShopFreeChest},
      {"ShopFreeItems", ShopFreeItems},
      {"NewQuests", NewQuests},
      {"NewQuestsCompleted", NewQuestsCompleted},
      {"ClanUnlocked", ClanUnlocked},
      {"Customisation", Customisation},
      {"PlayerName", PlayerName},
      {"PushNotifications", PushNotifications},
      {"RateApp", RateApp},
  };
  const auto* entry = std::ranges::find(factories, step.Id, &std::pair<std::string_view, LessonFactory*>::first);
  if (entry == std::end(factories)) return nullptr;
  std::unique_ptr<Part> lesson;
  // The result stays null unless the lesson's function returns one, and Create then leaves the
  // lesson out.
  Engine::RunGuarded("the lesson " + step.Id, [&] { lesson = entry->second(step); });
  return lesson;
}

}  // namespace App::Tut
