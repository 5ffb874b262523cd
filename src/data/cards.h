#pragma once

#include <map>
#include <string>
#include <string_view>
#include <vector>

#include "base/fields.h"
#include "data/unit_records.h"

namespace App::Db {
class Data;
}

namespace App::Usr::Data {

// One card that the player owns. What follows from its level is computed on every call: a list reads it once.
class CardInfo {
public:
  std::string Id;  // Of its unit: nobody owns two cards of one unit.
  int Level = 1;
  int Count = 0;  // Copies for the next level.
  std::vector<std::string> EquippedPerks;
  FIELDS(Named("typeId", Id), Required("count", Count), Required("level", Level), Required("perks", EquippedPerks))

  // All below needs the card bound to the game database.
  void SetUnitDefinition(const Db::Data& data);
  const Db::UnitDefinition& Definition() const;
  bool HasPerk(std::string_view perk) const;

  int Stars() const;
  int MaxLevel() const;
  int NextLevelUpCost() const;  // In coins.
  int CopiesRequired() const;   // Of the card, for its next level.
  std::vector<std::string> UnlockedPerks() const;

  float Speed() const;
  float GetAttackSpeed() const;  // Seconds from one attack to the next.
  int Attack() const;
  int Health() const;
  int Cost() const;  // Energy.

  float AreaOfEffect() const;  // Of its spell, as the rest.
  float Duration() const;
  int SpellPower() const;
  float SpellCooldown() const;

private:
  const Db::Data& RequireData() const;

  const Db::Data* data = nullptr;
  const Db::UnitDefinition* definition = nullptr;
};

// The player's cards by id.
class OwnedCards : public Lib::DbDictionary<std::string, CardInfo> {
public:
  using Item = CardInfo;
  bool Add(CardInfo card);
  std::vector<CardInfo> Items() const;
};

// Which card sits in which slot of a deck.
class Team : public std::map<int, std::string> {
public:
  struct Item {
    int Slot = 0;
    std::string Id;
    FIELDS(Required(Slot), Required(Id))
  };
  bool Add(Item slot);
  std::vector<Item> Items() const;
};

// All cards of the player and the decks made of them.
class CardTeams {
public:
  static constexpr int MaxTeams = 3;  // At least: the server may send more.
  static constexpr int MaxInTeam = 8;

  Data::OwnedCards OwnedCards;
  std::vector<Team> Teams;
  int CurrentTeam = 0;
  FIELDS(Required("teamIndex", CurrentTeam), Required("all", OwnedCards), Required("teams", Teams))
  void AfterRead(JsonView from);

  void SetUnitDefinitions(const Db::Data& data);  // For all cards.

  // One entry for each slot, none where it is empty.
  std::vector<const CardInfo*> GetAsTeam(int index) const;
  bool IsCardInParty(std::string_view id, int teamIndex) const;
};

}  // namespace App::Usr::Data

template <>
const ValueType& TypeOf<App::Usr::Data::OwnedCards>();
template <>
const ValueType& TypeOf<App::Usr::Data::Team>();
