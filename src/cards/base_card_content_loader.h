#pragma once

#include <span>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "cards/card_controller.h"
#include "data/mission_records.h"

// Creates cards and fills them with a unit, a resource such as coins, or gear.
namespace App::Ui::BaseCardContentLoader {

using Cards = std::vector<Ref<CardController>>;

Ref<Engine::Object> LoadCardPrefab(std::string_view alternatePath = {});
Ref<Engine::Object> LoadArenaCardPrefab();
Ref<Engine::Object> LoadInventorySlotPrefab();

Ref<CardController> CreateCard(Ref<Engine::Object> cardPrefab, std::string_view cardId = {});

// Returns the player's card as it would be with `newCopies` more copies. If the player doesn't own it yet, returns it
// at level 1 with one copy fewer, because the first copy becomes the card itself.
Usr::Data::CardInfo CreateUnitInfo(std::string_view unitId, int newCopies = 0);
// The next two functions return a card that doesn't belong to the player, such as an enemy's.
Usr::Data::CardInfo CreateUnitInfo(const Db::UnitDefinition& unitDef, int level);
Usr::Data::CardInfo CreateUnitInfo(std::string_view unitId, const Db::EnemyDefinition::EnemyUnit& enemyUnit);

void FillCard(const Usr::Data::CardInfo& unitInfo, CardController& card);
// Shows the player's card, or a locked card if the player doesn't own it.
void FillCard(std::string_view cardId, CardController& card);
void FillCard(const Db::UnitDefinition& unitDef, CardController& card, bool isLocked);
void FillCard(CardController& card, const std::string& resourceType);  // `resourceType` is "coin", "gem" or "xp".
void FillCard(CardController& card, const std::string& gearId, const std::string& gearType, const std::string& icon);

Cards GetInitializedEnemyCards(Ref<Engine::Object> cardPrefab,
                               std::span<const Db::EnemyDefinition::EnemyUnit> enemyUnits);
// Returns a card for each team slot, or null if the slot is empty. If `teamIndex` is -1, uses the current team.
Cards GetInitializedPlayerTeamCards(Ref<Engine::Object> cardPrefab, int teamIndex = -1);
// Returns two lists: the cards that aren't in the current team, and faded copies of the cards that are.
std::pair<Cards, Cards> GetInitializedInventoryCards(Ref<Engine::Object> cardPrefab,
                                                     std::span<const std::string> sortedCardIds);

}  // namespace App::Ui::BaseCardContentLoader
