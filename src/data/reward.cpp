#include "data/reward.h"

namespace App::Db {

bool Reward::HasReward() const {
  return Soft > 0 || Hard > 0 || Experience > 0 || !Units.Empty() || !LeveledCards.empty() || !SummonerGear.empty();
}

Lib::DbDictionary<std::string, int>& Reward::Add(Lib::DbDictionary<std::string, int>& source,
                                                 const Lib::DbDictionary<std::string, int>& extension) {
  for (const auto& [unit, count] : extension) source.Make(unit) += count;
  return source;
}

}  // namespace App::Db
