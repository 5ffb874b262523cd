#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "data/event_records.h"

namespace App::Db {
enum class TaskType;
}

namespace App::Ui {

// What the player has been asked to do, in the order in which it is shown. The server counts; it is read anew by Load.
class QuestsModel {
public:
  struct QuestProgress {
    const Db::QuestDefinition* Def = nullptr;
    std::vector<int> Progress;  // Of each task; none once it is claimed.
  };
  using Quests = std::vector<QuestProgress>;

  Quests ActiveMainQuests;  // What is nearest to its end comes first.
  Quests ClaimedMainQuests;
  Quests ActiveDailyQuests;
  Quests ClaimedDailyQuests;

  void Load();

private:
  void SortMainQuests();
};

namespace QuestsUtils {

using Task = Db::QuestDefinition::TaskDefinition;

int GetCompletedQuestsCount();                     // Those that wait to be claimed.
bool IsQuestTypeCompleted(std::string_view type);  // "Static" or "Daily": one of them waits to be claimed.
bool IsQuestCompleted(std::string_view questKey);
bool IsQuestClaimed(std::string_view questId);
// Of its first task; beyond 1 when more was done.
float GetQuestProgressRatio(const QuestsModel::QuestProgress& quest);
int GetDifficultyIndex(std::string_view difficulty);  // 0 is easy, 2 is hard.

struct TaskDescription {
  std::string Text;        // "Win 3 missions", with coloured numbers.
  bool HasShowBtn = true;  // There is a place to do it, or it speaks for itself.
};
TaskDescription GetTaskDescription(const Task& task);
Db::TaskType GetTaskTypeFromString(std::string_view taskTypeString);  // none for an unknown one.
bool HasTaskLink(const Task& task);                                   // Where it can be done.
void GoToQuestTask(const Task& task);

}  // namespace QuestsUtils

}  // namespace App::Ui
