/*
 * Picks one piece of advice for the player after a battle and maps it to a text key.
 * ChooseLoseHint works through fixed priorities: pending tutorial lessons, a free shop item, then
 * a hero in the team that can level up. Only when none of these apply does it draw from a list of
 * the remaining hints. The defeat window uses the same arena test to decide whether its arena
 * button appears.
 */
#include "battle/screens/lose_hint.h"

#include <vector>

#include "data/globals.h"
#include "data/user.h"
#include "engine/core/random.h"
#include "ui/game.h"
#include "ui/ui_manager.h"
#include "ui_common/ui_utils.h"

namespace App::Ui {

bool IsArenaOpen() {
  // A missing entry counts like zero trophies, and then the requirements decide.
  const int* trophies = Player().Profile.Trophies.Find(Db::Globals::FIRST_ARENA);
  return (trophies && *trophies > 0) ||
         Player().Data.Utils.FulFillRequirements(Player().Data.Globals.ArenaLockedLevelOrMission, Player());
}

LoseHint ChooseLoseHint(const Vis::BattleResult& result) {
  // If the tutorial is about to lead the player to the cards, the hint mustn't lead to another screen.
  if (const Ref<Lib::Ui::ITutorial>& tutorial = Game().UiManager->Tutorial) {
    if (tutorial->IsLessonPending("ChangeUnit")) return LoseHint::NewCards;
    if (tutorial->IsLessonPending("UpgradeUnit")) return LoseHint::PartyLvlUp;
  }
  if (UiHelper::IsShopFreeItemReady()) return LoseHint::FreeStuff;
  if (Player().HasHeroReadyToLevelUp(/*inTeam*/ true)) return LoseHint::PartyLvlUp;
  const Vis::PreBattleModel& battle = *result.PostBattleModel->InputBattleParams;
  bool wasInArena = battle.Mode == Battle::BattleModes::Pvp && battle.Arena == Db::Globals::FIRST_ARENA;
  std::vector<LoseHint> hints;
  if (Player().HasHeroReadyToLevelUp(/*inTeam*/ false)) hints.push_back(LoseHint::InventoryLvlUp);
  if (IsArenaOpen() && !wasInArena) hints.push_back(LoseHint::Arena);
  // Added unconditionally, so that Pick never gets an empty list.
  hints.push_back(LoseHint::Grind);
  return Engine::Random.Pick(hints);
}

std::string_view GetText(LoseHint hint) {
  switch (hint) {
    case LoseHint::NewCards: return "STR_LOSE_HINT_NEWCARDS";
    case LoseHint::FreeStuff: return "STR_LOSE_HINT_FREESTUFF";
    case LoseHint::PartyLvlUp: return "STR_LOSE_HINT_LEVELUP";
    case LoseHint::InventoryLvlUp: return "STR_LOSE_HINT_CHANGEHERO";
    case LoseHint::Arena: return "STR_LOSE_HINT_ARENA";
    case LoseHint::Grind: break;
  }
  return "STR_LOSE_HINT_GRIND";
}

}  // namespace App::Ui
