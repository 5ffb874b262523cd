#include <fmt/core.h>

#include <algorithm>
#include <array>
#include <random>

#include "play.h"

using namespace App::Battle;

namespace {

constexpr size_t InDeck = 8;

struct Score {
  const Db::UnitDefinition* card = nullptr;
  double wins = 0;
  int battles = 0;
  double Percent() const { return 100 * wins / std::max(battles, 1); }
};

Usr::Data::UserInfo MakePlayer(const char* key, int cardLevel, std::span<Score* const> deck) {
  Usr::Data::UserInfo player{.Key = key, .LastKnownLevel = cardLevel * 2};  // About as players come along.
  for (const Score* score : deck) player.Units.push_back({score->card->Id, cardLevel});
  return player;
}

struct Comparison {
  std::vector<Score> scores;
  double seconds = 0;
  double timeouts = 0;
};

Comparison Compare(const Db::Data& data, int battles, int cardLevel) {
  Comparison result;
  for (const auto& [id, unit] : data.Units) {
    if (unit.InTheGame) result.scores.push_back({&unit});
  }
  std::vector<Score*> cards;
  for (Score& score : result.scores) cards.push_back(&score);

  Db::Mission anywhere;
  Db::MissionEnvSetup place{.Length = 17};
  Db::CustomSettings rules = data.Utils.SelectBattleSettings("", "", "Pvp", "");
  std::mt19937 random(1);
  for (int i = 0; i < battles; i++) {
    std::ranges::shuffle(cards, random);
    std::span all(cards);
    auto record = PlayBattle(data, rules, i + 1, [&](BattleConfig& config) {
      config.InitPvpBattle(BattleModes::Validation, "", MakePlayer("left", cardLevel, all.first(InDeck)),
                           MakePlayer("right", cardLevel, all.subspan(InDeck, InDeck)), false, &anywhere, &place);
    });
    double win = Win(record);
    result.seconds += Seconds(record);
    result.timeouts += record.Events.back().EventType == MissionRecordEventTypes::TimeOut;
    for (size_t card = 0; card < 2 * InDeck; card++) {
      cards[card]->battles++;
      cards[card]->wins += card < InDeck ? win : 1 - win;
    }
  }
  return result;
}

}  // namespace

void CompareCards(const Db::Data& data, int battles) {
  int highest = data.Globals.GetMaxUnitLevel("Common");
  std::array levels{1, (1 + highest) / 2, highest};
  std::array<Comparison, levels.size()> results;
  for (size_t i = 0; i < levels.size(); i++) {
    results[i] = Compare(data, battles, levels[i]);
    fmt::print("Cards of level {}: battles of {:.0f} s, {:.0f} % of them till the time was over\n", levels[i],
               results[i].seconds / battles, 100 * results[i].timeouts / battles);
  }

  std::vector<size_t> order(results[0].scores.size());
  for (size_t i = 0; i < order.size(); i++) order[i] = i;
  std::ranges::sort(order, std::greater(), [&](size_t i) { return results[1].scores[i].Percent(); });
  fmt::print("\n% won at level {}, {}, {}\n", levels[0], levels[1], levels[2]);
  for (size_t i : order) {
    for (const Comparison& result : results) fmt::print("{:6.0f}", result.scores[i].Percent());
    const Db::UnitDefinition& card = *results[0].scores[i].card;
    fmt::print("  {} ({} {}, {} energy)\n", card.Id, card.Rarity, card.UnitType, card.EnergyCost);
  }
}
