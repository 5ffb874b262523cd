#pragma once

#include <functional>
#include <string>
#include <vector>

#include "quests/quest_items.h"
#include "ui/vertical_scroll_area.h"

namespace App::Ui {

using QuestCallback = std::function<void(QuestBaseItem&)>;

// The page with the main quests. Ten rows are enough for any number of quests, because the list reuses them.
class MainQuestsController final : public Engine::Component {
public:
  static constexpr int QUESTS_LIMIT = 10;  // The number of rows.
  RequiredRef<Lib::Ui::VerticalScrollArea> MainQuestScroll;
  RequiredRef<Engine::Object> ItemPrefab;
  FIELDS(MainQuestScroll, ItemPrefab)

  QuestCallback OnQuestClaim;
  void Init(const QuestsModel::Quests& activeQuests, const QuestsModel::Quests& claimedQuests);

private:
  void OnItemRefresh(Engine::Object& row, int newIndex);
  void ShowQuest(MainQuestItemController& item, int index);

  QuestsModel::Quests allMainQuest;
  std::vector<Ref<MainQuestItemController>> questItems;
};

// The page with the daily quests, easiest first. When the day is over, it requests new ones.
class DailyQuestsController final : public Engine::Component {
public:
  RequiredRef<Engine::Label> LblTimer;
  RequiredRef<Engine::Object> LblNoQuests;
  RequiredRef<Engine::Object> ItemsContent;
  RequiredRef<Engine::Object> ItemPrefab;
  FIELDS(LblTimer, LblNoQuests, ItemsContent, ItemPrefab)

  QuestCallback OnQuestClaim;
  std::function<void()> OnDailyReset;                    // Called when the request for new quests has finished.
  std::function<void(bool canLeave)> OnCanLeaveChanged;  // The player can't leave while new quests are being requested.

  void Init(const QuestsModel::Quests& dailyQuests, const QuestsModel::Quests& claimedQuests);
  void OnClose();

private:
  void OnTimeTick();
  void FetchDailyQuests();

  bool canRefresh = true;
  std::vector<Ref<DailyQuestItemController>> questItems;
};

}  // namespace App::Ui
