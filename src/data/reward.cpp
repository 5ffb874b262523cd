/*
 * Combines rewards and reads them from JSON. Merging sums the amounts and the copies of each card,
 * but appends the lists. RewardType wraps the standard reader and is what TypeOf returns for a
 * Reward.
 */
#include "data/reward.h"

namespace App::Db {

// Units counts by its entries, not their numbers: a card listed with 0 copies still makes this
// true.
bool Reward::HasReward() const {
  return Soft > 0 || Hard > 0 || Experience > 0 || !Units.Empty() || !LeveledCards.empty() || !SummonerGear.empty();
}

Reward& Reward::operator+=(const Reward& other) {
  Soft += other.Soft;
  Hard += other.Hard;
  Experience += other.Experience;
  Trophies += other.Trophies;
  Add(Units, other.Units);
  // Entries aren't merged: the same card in both rewards is listed twice afterwards.
  LeveledCards.insert(LeveledCards.end(), other.LeveledCards.begin(), other.LeveledCards.end());
  SummonerGear.insert(SummonerGear.end(), other.SummonerGear.begin(), other.SummonerGear.end());
  return *this;
}

Lib::DbDictionary<std::string, int>& Reward::Add(Lib::DbDictionary<std::string, int>& source,
                                                 const Lib::DbDictionary<std::string, int>& extension) {
  // For example, {A: 2} extended by {A: 3, B: 1} becomes {A: 5, B: 1}.
  for (const auto& [unit, count] : extension) source.GetOrAdd(unit) += count;
  return source;
}

}  // namespace App::Db

namespace {

class RewardType : public ValueTypeOf<App::Db::Reward> {
  void Read(void* value, JsonView json, const ReadOptions& options) const override {
    bool isEmpty = json.IsText() && json.RawText().empty();  // An empty string also means no reward.
    ValueTypeOf<App::Db::Reward>::Read(value, isEmpty ? JsonView() : json, options);
  }
};

}  // namespace

template <>
const ValueType& TypeOf<App::Db::Reward>() {
  static const RewardType type;
  return type;
}
