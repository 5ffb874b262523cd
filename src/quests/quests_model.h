#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "data/event_records.h"

namespace App::Db {
enum class TaskType;
}

namespace App::Ui {

// The player's quests. The server keeps track of the progress; Load copies it from the profile.
class QuestsModel {
public:
  struct QuestProgress {
    const Db::QuestDefinition* Def = nullptr;
    std::vector<int> Progress;  // The progress of each task. Empty if the quest has been claimed.
  };
  using Quests = std::vector<QuestProgress>;

  Quests ActiveMainQuests;  // The most advanced quests come first.
  Quests ClaimedMainQuests;
  Quests ActiveDailyQuests;
  Quests ClaimedDailyQuests;

  void Load();

private:
  void SortMainQuests();
};

namespace QuestsUtils {

using Task = Db::QuestDefinition::TaskDefinition;

int GetCompletedQuestsCount();  // Counts the quests that can be claimed.
// True if a quest of this type ("Static" or "Daily") can be claimed.
bool IsQuestTypeCompleted(std::string_view type);
bool IsQuestCompleted(std::string_view questKey);
bool IsQuestClaimed(std::string_view questId);
// The completed fraction of the first task. Greater than 1 if more was done than required.
float GetQuestProgressRatio(const QuestsModel::QuestProgress& quest);
int GetDifficultyIndex(std::string_view difficulty);  // 0 is easy, 2 is hard.

struct TaskDescription {
  std::string Text;        // Such as "Win 3 missions", with coloured numbers.
  bool HasShowBtn = true;  // Not used by the screens, which call HasTaskLink instead.
};
TaskDescription GetTaskDescription(const Task& task);
Db::TaskType GetTaskTypeFromString(std::string_view taskTypeString);  // Returns `none` for an unknown name.
bool HasTaskLink(const Task& task);                                   // True if the task has a deep link and a button.
void GoToQuestTask(const Task& task);

}  // namespace QuestsUtils

}  // namespace App::Ui
