#pragma once

#include <functional>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

namespace App::Usr {
class User;
}

// Start conditions for tutorial lessons. They check the current state each time they are called.
namespace App::Tut {

using Condition = std::function<bool()>;

Condition And(Condition condition1, Condition condition2);
Condition FinishedMissionCondition(std::string missionId);
Condition TutorialPartFinishedCondition(std::string tutPartId);  // True if this lesson is finished or doesn't exist.
// True if the server's flag for the experiment equals `state`.
Condition PassesExperimentCondition(std::string experiment, bool state);
Condition ArenaCondition();  // True until the player has won trophies in the arena.
// True if the player has won more than `count` battles against other players, and no promotion is being shown.
Condition PvpBattlesWonCondition(int count);
Condition ClanCondition();  // Despite its name, true if the player isn't in a clan.

Condition MinionsCountCondition(int count);             // True if the player owns more than `count` cards.
Condition HasMinionCondition(std::string minionDefId);  // True if the card is in the current team.
// True if the card is in the current team, and the player can level it up now.
Condition CanLevelUpHeroCondition(std::string minionDefId);
Condition MinionLevelCondition(int minionLevel);  // True if at least one card has reached this level.

Condition QuestActiveCondition(std::string questId);
Condition QuestCompletedCondition(std::string questId);
Condition SomeQuestCompletedCondition();
Condition PortalEmpoweredCondition(int league);  // True if all of the league's quests have been claimed.

Condition ShopFreeChestCondition();  // True if the free chest is available.
Condition ShopFreeItemsCondition();  // True if the free card, chest, coins and gems are all available.

Condition GamePausedCondition(bool pauseCond);  // True if IsPaused() equals `pauseCond`. Always false outside a battle.
Condition HasManualUnitSkillCondition();        // True if any of the player's cards has a manually triggered skill.

// Checks one of the player's properties, selected by name, such as "Level" or "Name".
struct PropertyCondition {
  std::string Name;
  virtual ~PropertyCondition() = default;
  virtual bool IsFulfilled(const Usr::User& propertyHolder) const = 0;
};
struct IntPropertyCondition final : PropertyCondition {
  int IntValue = 0;  // The smallest value that fulfils the condition.
  bool IsFulfilled(const Usr::User& propertyHolder) const override;
};
struct StringPropertyCondition final : PropertyCondition {
  std::string StrValue;
  bool IsFulfilled(const Usr::User& propertyHolder) const override;
};
// True if all `propertyConds` are fulfilled.
Condition UserCondition(std::vector<std::shared_ptr<PropertyCondition>> propertyConds);

}  // namespace App::Tut
