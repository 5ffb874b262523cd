/*
 * Computes a card's values from its level and its unit's record in the game database, and manages
 * the player's decks. Cards only hold pointers to the database, so CardTeams::SetUnitDefinitions
 * has to run after reading and before values are requested. Decks refer to cards by id, which
 * GetAsTeam resolves to pointers into OwnedCards.
 */
#include "data/cards.h"

#include <algorithm>

#include "data/data.h"
#include "data/globals.h"

namespace App::Usr::Data {

// Sets both pointers together, so RequireData only needs to check `data`. The database must
// outlive the card.
void CardInfo::SetUnitDefinition(const Db::Data& database) {
  definition = &database.Units[Id];
  data = &database;
}

const Db::Data& CardInfo::RequireData() const {
  if (data) return *data;
  throw Error("the card " + Id + " is not bound to a game database yet");
}

const Db::UnitDefinition& CardInfo::Definition() const {
  RequireData();  // Throws if the definition hasn't been set yet.
  return *definition;
}

// Accepts equipped perks as well as those in the unit's record, without checking the level. The
// database is only needed if the perk isn't equipped.
bool CardInfo::HasPerk(std::string_view perk) const {
  return std::ranges::find(EquippedPerks, perk) != EquippedPerks.end() ||
         std::ranges::find(Definition().Perks, perk, &Db::UnitPerk::Perk) != Definition().Perks.end();
}

// RequireData() is evaluated before the arguments, so it throws before a null `definition` is
// dereferenced. The Utils calls below rely on this too.
int CardInfo::Stars() const { return RequireData().Utils.GetStarsFromLevel(Level, definition->Rarity); }
// For example, an allowed level of 12 with 10 Damage entries gives 10.
int CardInfo::MaxLevel() const {  // Levels without an entry in UnitStats can't be reached.
  int allowedLevel = RequireData().Globals.GetMaxUnitLevel(definition->Rarity);
  const auto* stats = data->UnitStats.Progressions.Find(definition->Rarity);
  return stats ? std::min(allowedLevel, int(stats->Damage.size())) : allowedLevel;
}
int CardInfo::NextLevelUpCost() const { return RequireData().Utils.GetLevelUpPrice(Level, definition->Rarity); }
int CardInfo::CopiesRequired() const { return RequireData().Utils.GetLevelUpCount(Level, definition->Rarity); }
std::vector<std::string> CardInfo::UnlockedPerks() const {
  return RequireData().Utils.GetUnlockedPerkIds(*definition, Level);
}

float CardInfo::Speed() const { return Definition().MovementSpeed; }
// Returns the seconds from one attack to the next. Despite its name, the unit's AttackSpeed is the time until an attack
// hits.
float CardInfo::GetAttackSpeed() const { return Definition().AttackCooldown + definition->AttackSpeed; }
int CardInfo::Attack() const { return RequireData().Utils.ScaleAttack(*definition, Level, EquippedPerks); }
int CardInfo::Health() const { return RequireData().Utils.ScaleHealth(*definition, Level, EquippedPerks); }
int CardInfo::Cost() const { return RequireData().Utils.ScaleCost(*definition, Level, EquippedPerks); }

float CardInfo::AreaOfEffect() const { return RequireData().Utils.GetSpellAreaOfEffect(*definition, Level); }
float CardInfo::Duration() const { return RequireData().Utils.GetSpellDuration(*definition, Level); }
int CardInfo::SpellPower() const { return RequireData().Utils.ScaleSkillAttack(*definition, Level); }
float CardInfo::SpellCooldown() const { return RequireData().Utils.GetSpellCooldown(*definition, Level); }

bool OwnedCards::Add(CardInfo card) {
  if (Contains(card.Id)) return false;
  // Copied first, because the move in the next call could empty `card.Id` before it is read as the
  // key.
  std::string id = card.Id;
  Set(id, std::move(card));
  return true;
}

std::vector<CardInfo> OwnedCards::Items() const {
  std::vector<CardInfo> cards;
  for (const auto& [id, card] : *this) cards.push_back(card);
  return cards;
}

// If the slot is already taken, keeps the existing card and returns false.
bool Team::Add(Item slot) { return emplace(slot.Slot, std::move(slot.Id)).second; }

std::vector<Team::Item> Team::Items() const {
  std::vector<Item> slots;
  for (const auto& [slot, id] : *this) slots.push_back({slot, id});
  return slots;
}

// Adds empty decks up to MaxTeams: 1 team becomes 3, but 5 stay 5.
void CardTeams::AfterRead(JsonView) {
  if (Teams.size() < MaxTeams) Teams.resize(MaxTeams);
}

void CardTeams::SetUnitDefinitions(const Db::Data& data) {
  for (auto& [id, card] : OwnedCards) card.SetUnitDefinition(data);
}

std::vector<const CardInfo*> CardTeams::GetAsTeam(int index) const {
  if (index < 0 || size_t(index) >= Teams.size()) {
    throw Error("the player has no team with the index " + std::to_string(index) + ", only " +
                std::to_string(Teams.size()) + " teams");
  }
  // Starts with null pointers, so unused slots stay null. Slots outside 0 to 7 are skipped below.
  std::vector<const CardInfo*> team(MaxInTeam);
  for (const auto& [slot, id] : Teams[size_t(index)]) {
    if (slot >= 0 && slot < MaxInTeam) team[size_t(slot)] = &OwnedCards[id];
  }
  return team;
}

// Returns false for an invalid index, where GetAsTeam throws.
bool CardTeams::IsCardInParty(std::string_view id, int teamIndex) const {
  if (teamIndex < 0 || size_t(teamIndex) >= Teams.size()) return false;
  return std::ranges::any_of(Teams[size_t(teamIndex)], [&](const auto& slot) { return slot.second == id; });
}

}  // namespace App::Usr::Data

template <>
const ValueType& TypeOf<App::Usr::Data::OwnedCards>() {
  static const SerializedAsList<App::Usr::Data::OwnedCards> type;
  return type;
}
template <>
const ValueType& TypeOf<App::Usr::Data::Team>() {
  static const SerializedAsList<App::Usr::Data::Team> type;
  return type;
}
