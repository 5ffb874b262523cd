#pragma once

#include <functional>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

namespace App::Usr {
class User;
}

// What must be true for a lesson to begin. Each is asked whenever it might, and then looks at how things are.
namespace App::Tut {

using Condition = std::function<bool()>;

Condition And(Condition condition1, Condition condition2);
Condition FinishedMissionCondition(std::string missionId);
Condition TutorialPartFinishedCondition(std::string tutPartId);           // Also without such a lesson.
Condition PassesExperimentCondition(std::string experiment, bool state);  // The server has switched it on, or not.
Condition ArenaCondition();                                               // No trophies yet.
Condition PvpBattlesWonCondition(int count);  // More, and nobody is being promoted right now.
Condition ClanCondition();                    // In none.

Condition MinionsCountCondition(int count);                  // More cards than that.
Condition HasMinionCondition(std::string minionDefId);       // In the current team.
Condition CanLevelUpHeroCondition(std::string minionDefId);  // In the current team, with enough copies and coins.
Condition MinionLevelCondition(int minionLevel);             // Some card is as far.

Condition QuestActiveCondition(std::string questId);
Condition QuestCompletedCondition(std::string questId);
Condition SomeQuestCompletedCondition();
Condition PortalEmpoweredCondition(int league);  // All quests of its regions were claimed.

Condition ShopFreeChestCondition();  // It can be taken.
Condition ShopFreeItemsCondition();  // So can all four.

Condition GamePausedCondition(bool pauseCond);  // Never without a battle.
Condition HasManualUnitSkillCondition();        // A card in the hand has a skill that the player casts.

// Tests on what the player is called by a name, such as "Level" or "Name".
struct PropertyCondition {
  std::string Name;
  virtual ~PropertyCondition() = default;
  virtual bool IsFulfilled(const Usr::User& propertyHolder) const = 0;
};
struct IntPropertyCondition final : PropertyCondition {
  int IntValue = 0;  // At least.
  bool IsFulfilled(const Usr::User& propertyHolder) const override;
};
struct StringPropertyCondition final : PropertyCondition {
  std::string StrValue;
  bool IsFulfilled(const Usr::User& propertyHolder) const override;
};
Condition UserCondition(std::vector<std::shared_ptr<PropertyCondition>> propertyConds);  // All of them.

}  // namespace App::Tut
