#pragma once

#include <functional>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

namespace App::Usr {
class User;
}

// Conditions for a lesson to start. Each checks the current state whenever it is called.
namespace App::Tut {

using Condition = std::function<bool()>;

Condition And(Condition condition1, Condition condition2);
Condition FinishedMissionCondition(std::string missionId);
Condition TutorialPartFinishedCondition(std::string tutPartId);  // Also true if there is no such lesson.
// The experiment is enabled on the server, or disabled if `state` is false.
Condition PassesExperimentCondition(std::string experiment, bool state);
Condition ArenaCondition();  // The player has no trophies yet.
// The player has won more than `count` battles against other players, and no promotion is being shown.
Condition PvpBattlesWonCondition(int count);
Condition ClanCondition();  // The player isn't in a clan.

Condition MinionsCountCondition(int count);             // The player owns more than `count` cards.
Condition HasMinionCondition(std::string minionDefId);  // The card is in the current team.
// The card is in the current team, and the player can level it up now.
Condition CanLevelUpHeroCondition(std::string minionDefId);
Condition MinionLevelCondition(int minionLevel);  // At least one card has reached this level.

Condition QuestActiveCondition(std::string questId);
Condition QuestCompletedCondition(std::string questId);
Condition SomeQuestCompletedCondition();
Condition PortalEmpoweredCondition(int league);  // The rewards for the quests of all its regions have been claimed.

Condition ShopFreeChestCondition();  // The free chest is available.
Condition ShopFreeItemsCondition();  // The free card, chest, coins and gems are all available.

Condition GamePausedCondition(bool pauseCond);  // Always false outside a battle.
Condition HasManualUnitSkillCondition();        // One of the player's cards has a skill that the player casts.

// Checks a property of the player that is selected by name, such as "Level" or "Name".
struct PropertyCondition {
  std::string Name;
  virtual ~PropertyCondition() = default;
  virtual bool IsFulfilled(const Usr::User& propertyHolder) const = 0;
};
struct IntPropertyCondition final : PropertyCondition {
  int IntValue = 0;  // The minimum.
  bool IsFulfilled(const Usr::User& propertyHolder) const override;
};
struct StringPropertyCondition final : PropertyCondition {
  std::string StrValue;
  bool IsFulfilled(const Usr::User& propertyHolder) const override;
};
// All of them have to be fulfilled.
Condition UserCondition(std::vector<std::shared_ptr<PropertyCondition>> propertyConds);

}  // namespace App::Tut
