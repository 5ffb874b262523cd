#pragma once

#include <span>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "cards/card_controller.h"
#include "data/mission_records.h"

// Makes cards and fills them: with a card of the player, an enemy's unit, coins, or something to wear.
namespace App::Ui::BaseCardContentLoader {

using Cards = std::vector<Ref<CardController>>;

Ref<Engine::Object> LoadCardPrefab(std::string_view alternatePath = {});
Ref<Engine::Object> LoadArenaCardPrefab();
Ref<Engine::Object> LoadInventorySlotPrefab();

Ref<CardController> CreateCard(Ref<Engine::Object> cardPrefab, std::string_view cardId = {});

// The player's card, or a new one, as it is once so many more copies have come.
Usr::Data::CardInfo CreateUnitInfo(std::string_view unitId, int coming = 0);
// What somebody's card is like who isn't the player.
Usr::Data::CardInfo CreateUnitInfo(const Db::UnitDefinition& unitDef, int level);
Usr::Data::CardInfo CreateUnitInfo(std::string_view unitId, const Db::EnemyDefinition::EnemyUnit& enemyUnit);

void FillCard(const Usr::Data::CardInfo& unitInfo, CardController& card);
void FillCard(std::string_view cardId, CardController& card);  // The player's, or locked when they haven't got it.
void FillCard(const Db::UnitDefinition& unitDef, CardController& card, bool locked);
void FillCard(CardController& card, const std::string& resourceType);  // "coin", "gem", "xp".
void FillCard(CardController& card, const std::string& gearId, const std::string& gearType, const std::string& icon);

Cards GetInitializedEnemyCards(Ref<Engine::Object> cardPrefab,
                               std::span<const Db::EnemyDefinition::EnemyUnit> enemyUnits);
// One for each slot, maybe none. -1 is the current team.
Cards GetInitializedPlayerTeamCards(Ref<Engine::Object> cardPrefab, int teamIndex = -1);
// The cards that lie in the collection, and those that are in the team already.
std::pair<Cards, Cards> GetInitializedInventoryCards(Ref<Engine::Object> cardPrefab,
                                                     std::span<const std::string> sortedCardIds);

}  // namespace App::Ui::BaseCardContentLoader
