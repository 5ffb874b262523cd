#pragma once

#include <functional>
#include <string>
#include <vector>

#include "quests/quest_items.h"
#include "ui/vertical_scroll_area.h"

namespace App::Ui {

using QuestCallback = std::function<void(QuestBaseItem&)>;

// The page with the big quests. However many there are, ten rows show them all.
class MainQuestsController final : public Engine::Component {
public:
  static constexpr int QUESTS_LIMIT = 10;  // Rows.
  Must<Lib::Ui::VerticalScrollArea> MainQuestScroll;
  Must<Engine::Object> ItemPrefab;
  FIELDS(MainQuestScroll, ItemPrefab)

  QuestCallback OnQuestClaim;
  void Init(const QuestsModel::Quests& activeQuests, const QuestsModel::Quests& claimedQuests);

private:
  void OnItemRefresh(Engine::Object& member, int newIndex);
  void Show(MainQuestItemController& item, int index);

  QuestsModel::Quests allMainQuest;
  std::vector<Ref<MainQuestItemController>> questItems;
};

// The page with today's quests, the easiest first. When the day is over it fetches the next ones.
class DailyQuestsController final : public Engine::Component {
public:
  Must<Engine::Label> LblTimer;
  Must<Engine::Object> LblNoQuests;
  Must<Engine::Object> ItemsContent;
  Must<Engine::Object> ItemPrefab;
  FIELDS(LblTimer, LblNoQuests, ItemsContent, ItemPrefab)

  QuestCallback OnQuestClaim;
  std::function<void()> OnDailyReset;         // There are new ones.
  std::function<void(bool canLeave)> OnBusy;  // Nobody leaves while they are fetched.

  void Init(const QuestsModel::Quests& dailyQuests, const QuestsModel::Quests& claimedQuests);
  void OnClose();

private:
  void OnTimeTick();
  void FetchNewDay();

  bool canRefresh = true;
  std::vector<Ref<DailyQuestItemController>> questItems;
};

}  // namespace App::Ui
