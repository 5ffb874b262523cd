#include <fmt/core.h>

#include <algorithm>
#include <random>

#include "play.h"

using namespace App::Battle;

namespace {

struct Score {
  const Db::UnitDefinition* card = nullptr;
  int decks = 0;
  int uses = 0;
  int battles = 0;  // In which it was played.
  double wins = 0;  // Of those.
  bool isPlayed = false;
  double Share() const { return wins / std::max(battles, 1); }
};

}  // namespace

void CompareCards(const Db::Data& data, int battles, int cardLevel) {
  std::vector<Score> scores;
  for (const auto& [id, unit] : data.Units) {
    if (unit.InTheGame) scores.push_back({&unit});
  }
  std::vector<Score*> deck;  // The first eight play on the left, the next eight on the right.
  for (Score& score : scores) deck.push_back(&score);
  constexpr size_t inDeck = 8;

  Db::Mission anywhere;
  anywhere.League = 1;
  Db::MissionEnvSetup place{.Length = 17};
  Db::CustomSettings rules = data.Utils.SelectBattleSettings("", "", "Pvp", "");
  std::mt19937 random(1);
  double leftWins = 0, seconds = 0, timeouts = 0;
  for (int i = 0; i < battles; i++) {
    std::ranges::shuffle(deck, random);
    auto player = [&](const char* key, size_t first) {
      Usr::Data::UserInfo info{.Key = key, .LastKnownLevel = cardLevel};
      for (size_t card = first; card < first + inDeck; card++) info.Units.push_back({deck[card]->card->Id, cardLevel});
      return info;
    };
    auto record = PlayBattle(data, rules, i + 1, [&](BattleConfig& config) {
      config.InitPvpBattle(BattleModes::Validation, "", player("left", 0), player("right", inDeck), false, &anywhere, &place);
    });
    double win = Win(record);
    leftWins += win;
    seconds += Seconds(record);
    timeouts += record.Events.back().EventType == MissionRecordEventTypes::TimeOut;
    for (const MissionRecordEvent& event : record.Events) {
      if (event.EventType != MissionRecordEventTypes::CardUsed) continue;
      auto used = std::ranges::find(deck, event.Value, [](const Score* score) { return score->card->Id; });
      if (used == deck.end()) continue;
      (*used)->uses++;
      (*used)->isPlayed = true;
    }
    for (size_t card = 0; card < 2 * inDeck; card++) {
      Score& score = *deck[card];
      score.decks++;
      if (!std::exchange(score.isPlayed, false)) continue;
      score.battles++;
      score.wins += card < inDeck ? win : 1 - win;
    }
  }
  std::ranges::sort(scores, std::greater(), &Score::Share);
  fmt::print("{} battles with cards of level {}: {:.0f} s on average, {:.0f} % till the time is over, {:.0f} % won on the left\n\n",
             battles, cardLevel, seconds / battles, 100 * timeouts / battles, 100 * leftWins / battles);
  fmt::print("  won  played  card\n");
  for (const Score& score : scores) {
    fmt::print("{:4.0f} %  {:5.1f}  {} ({} {}, {} energy)\n", 100 * score.Share(),
               static_cast<double>(score.uses) / std::max(score.decks, 1), score.card->Id, score.card->Rarity,
               score.card->UnitType, score.card->EnergyCost);
  }
}
