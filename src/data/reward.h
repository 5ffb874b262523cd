#pragma once

#include <string>
#include <vector>

#include "base/fields.h"

namespace App::Db {

struct Cost {
  int Soft = 0;     // Coins.
  int Hard = 0;     // Gems.
  bool Ad = false;  // True if the price is paid by watching an ad. Stored and sent, but not used.
  FIELDS(Soft, Hard, Ad)
};

// A reward, as sent by the server.
struct Reward {
  struct Card {
    std::string Id;
    int Count = 0;
    int Level = 0;
    FIELDS(Named("typeId", Id), Required("level", Level), Required("count", Count))
  };

  int Soft = 0;
  int Hard = 0;
  int Experience = 0;
  int Trophies = 0;                           // Not in FIELDS: sent as FinishPvpMissionResponse::Trophies.
  Lib::DbDictionary<std::string, int> Units;  // The number of copies of each card.
  std::vector<Card> LeveledCards;
  std::vector<std::string> SummonerGear;
  FIELDS(Required("SC", Soft), Required("HC", Hard), Named("Xp", Experience), Units, LeveledCards,
         Required(SummonerGear))

  bool HasReward() const;  // Returns false if the reward is empty or only contains trophies.
  Reward& operator+=(const Reward& other);
  static Lib::DbDictionary<std::string, int>& Add(Lib::DbDictionary<std::string, int>& source,
                                                  const Lib::DbDictionary<std::string, int>& extension);
};

}  // namespace App::Db

template <>
const ValueType& TypeOf<App::Db::Reward>();  // Reads an empty string as an empty reward.
