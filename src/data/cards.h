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

// A card that the player owns. Values that depend on its level aren't stored, but computed on each call.
class CardInfo {
public:
  std::string Id;  // The id of the card's unit. A player can't own two cards of the same unit.
  int Level = 1;
  int Count = 0;  // Copies collected towards the next level.
  std::vector<std::string> EquippedPerks;
  FIELDS(Named("typeId", Id), Required("count", Count), Required("level", Level), Required("perks", EquippedPerks))

  // Call this before any of the functions below. Otherwise, they throw an Error.
  void SetUnitDefinition(const Db::Data& data);
  const Db::UnitDefinition& Definition() const;
  bool HasPerk(std::string_view perk) const;

  int Stars() const;
  int MaxLevel() const;
  int NextLevelUpCost() const;  // In coins.
  int CopiesRequired() const;   // Copies needed for the next level.
  std::vector<std::string> UnlockedPerks() const;

  float Speed() const;
  float GetAttackSpeed() const;  // Seconds from one attack to the next.
  int Attack() const;
  int Health() const;
  int Cost() const;  // In energy.

  // The values of the card's spell.
  float AreaOfEffect() const;
  float Duration() const;
  int SpellPower() const;
  float SpellCooldown() const;

private:
  const Db::Data& RequireData() const;

  const Db::Data* data = nullptr;
  const Db::UnitDefinition* definition = nullptr;
};

// The player's cards, by id.
class OwnedCards : public Lib::DbDictionary<std::string, CardInfo> {
public:
  using Item = CardInfo;
  bool Add(CardInfo card);
  std::vector<CardInfo> Items() const;
};

// The cards in a deck, by slot.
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

// All of the player's cards, and the decks that contain them.
class CardTeams {
public:
  // The number of teams that each player has. If the server sends more, the screens ignore them.
  static constexpr int MaxTeams = 3;
  static constexpr int MaxInTeam = 8;

  Data::OwnedCards OwnedCards;
  std::vector<Team> Teams;
  int CurrentTeam = 0;
  FIELDS(Required("teamIndex", CurrentTeam), Required("all", OwnedCards), Required("teams", Teams))
  void AfterRead(JsonView json);

  // Call this after deserialisation, because the cards need the game database to compute their values.
  void SetUnitDefinitions(const Db::Data& data);

  // Returns one entry for each slot in the deck, null for empty slots.
  std::vector<const CardInfo*> GetAsTeam(int index) const;
  bool IsCardInParty(std::string_view id, int teamIndex) const;
};

}  // namespace App::Usr::Data

template <>
const ValueType& TypeOf<App::Usr::Data::OwnedCards>();
template <>
const ValueType& TypeOf<App::Usr::Data::Team>();
