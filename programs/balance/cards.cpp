#include <fmt/core.h>

#include <algorithm>
#include <array>
#include <cmath>
#include <map>
#include <random>

#include "play.h"

using namespace App::Battle;

namespace {

constexpr size_t DeckSize = 8;
using Card = const Db::UnitDefinition*;
using Deck = std::vector<Card>;

// How often a card or a deck has won.
struct Score {
  double Won = 0;
  int Battles = 0;
  void Add(double win) {
    Won += win;
    Battles++;
  }
  double Percent() const { return 100 * Won / std::max(Battles, 1); }
};

struct ScoredDeck {
  Deck Cards;
  Score Wins;
};

// Plays random decks against each other. Both players have the same play style, and cards of the same level.
class Contest {
public:
  Contest(const Db::Data& data, const PlayStyle& playStyle, int level)
      : data(data), playStyle(playStyle), level(level) {
    for (const auto& [id, unit] : data.Units) {
      if (unit.InTheGame) cards.push_back(&unit);
    }
  }

  std::map<Card, Score> Cards;
  int Timeouts = 0, Draws = 0, CloseDefeats = 0, MeteorVictories = 0;
  double Seconds = 0;

  void PlayRandomDecks(int battles) {
    struct Battle {
      Deck Left, Right;
      Outcome End;
    };
    std::vector<Battle> results;
    results.resize(size_t(battles));
    ParallelFor(results.size(), [&](size_t i) {
      std::mt19937 random{unsigned(i)};
      results[i] = {.Left = RandomDeck(random), .Right = RandomDeck(random), .End = {}};
      results[i].End = Play(results[i].Left, results[i].Right, int(i) + 1);
    });
    // If the game's AI plays both sides, one of them has an advantage. Subtract it, so that the average card wins 50 %.
    double leftWinRate = 0;
    for (const Battle& battle : results) leftWinRate += battle.End.Win() / battles;
    for (const auto& [left, right, outcome] : results) {
      Timeouts += outcome.IsTimeOver();
      MeteorVictories += outcome.IsDecidedByMeteor;
      bool isDraw = outcome.Win() == 0.5;
      if (isDraw) Draws++;
      else if (std::min(outcome.Crowns, outcome.RightCrowns) == 2) CloseDefeats++;
      Seconds += outcome.Seconds();
      for (Card card : left) Cards[card].Add(outcome.Win() + 0.5 - leftWinRate);
      for (Card card : right) Cards[card].Add(0.5 + leftWinRate - outcome.Win());
    }
  }

  // Uses an evolutionary algorithm to find the deck that wins most often: in each generation, the best decks are
  // combined, and some of their cards are replaced.
  ScoredDeck EvolveDeck() {
    constexpr size_t initialDecks = 60, parents = 15, children = 40;
    constexpr int generations = 7, battles = 20, finalists = 8, finalistBattles = 100, winnerBattles = 400;
    std::mt19937 random(1);
    std::vector<ScoredDeck> decks;
    while (decks.size() < initialDecks) decks.push_back({FillDeck({}, random), {}});
    Evaluate(decks, battles, random);
    for (int generation = 0; generation < generations; generation++) {
      KeepBest(decks, parents);
      Evaluate(decks, battles, random);
      std::vector<ScoredDeck> offspring;
      while (offspring.size() < children) {
        Deck childCards = decks[random() % parents].Cards;
        for (Card card : decks[random() % parents].Cards) {
          if (std::ranges::count(childCards, card) == 0) childCards.push_back(card);
        }
        std::ranges::shuffle(childCards, random);
        childCards.resize(DeckSize - random() % 3);
        offspring.push_back({FillDeck(std::move(childCards), random), {}});
      }
      Evaluate(offspring, battles, random);
      decks.insert(decks.end(), offspring.begin(), offspring.end());
    }
    KeepBest(decks, finalists);
    Evaluate(decks, finalistBattles, random);
    KeepBest(decks, 1);
    decks[0].Wins = {};  // Measure the winner again, because it was selected partly by luck.
    Evaluate(decks, winnerBattles, random);
    return decks[0];
  }

private:
  Outcome Play(const Deck& left, const Deck& right, int seed) const {
    auto describePlayer = [&](const char* key, const Deck& deck) {
      // Roughly the level of players who have cards of this level.
      Usr::Data::UserInfo info{.Key = key, .LastKnownLevel = level * 2};
      for (Card card : deck) info.Units.push_back({card->Id, level});
      info.TeamPower = data.Utils.CalculateTeamPower(info.Units);
      return info;
    };
    Db::Mission noMission;
    Db::MissionEnvSetup setup{.Length = data.RandomDecks.OverrideLevelLength};
    BattleModes mode = playStyle.ShouldUseGameAi ? BattleModes::Pvp : BattleModes::Validation;
    auto configure = [&] {
      BattleConfig config(data, data.Utils.SelectBattleSettings("", "", "Pvp", ""), seed);
      config.InitPvpBattle(mode, "", describePlayer("left", left), describePlayer("right", right), false, &noMission,
                           &setup);
      return config;
    };
    return PlayBattle(configure, seed, {.Left = &playStyle, .Right = &playStyle});
  }

  Deck RandomDeck(std::mt19937& random) const {
    Deck deck = cards;
    std::ranges::shuffle(deck, random);
    deck.resize(DeckSize);
    return deck;
  }

  // Fills the deck with random cards, weighted by how often they win.
  Deck FillDeck(Deck deck, std::mt19937& random) {
    std::vector<double> chances;
    for (Card card : cards) chances.push_back(std::exp(Cards[card].Percent() / 4));
    std::discrete_distribution<size_t> pick(chances.begin(), chances.end());
    while (deck.size() < DeckSize) {
      Card card = cards[pick(random)];
      if (std::ranges::count(deck, card) == 0) deck.push_back(card);
    }
    return deck;
  }

  void Evaluate(std::vector<ScoredDeck>& decks, int battles, std::mt19937& random) const {
    std::vector<double> wins(decks.size() * size_t(battles));
    unsigned start = random();
    ParallelFor(wins.size(), [&](size_t i) {
      std::mt19937 deckRandom(start + unsigned(i));
      wins[i] = Play(decks[i % decks.size()].Cards, RandomDeck(deckRandom), int(deckRandom() % 1'000'000)).Win();
    });
    for (size_t i = 0; i < wins.size(); i++) decks[i % decks.size()].Wins.Add(wins[i]);
  }

  static void KeepBest(std::vector<ScoredDeck>& decks, size_t count) {
    std::ranges::stable_sort(decks, std::greater(), [](const ScoredDeck& deck) { return deck.Wins.Percent(); });
    decks.resize(count);
  }

  const Db::Data& data;
  const PlayStyle& playStyle;
  const int level;
  Deck cards;
};

}  // namespace

void CompareCards(const Db::Data& data, int battles, int level) {
  std::vector<Contest> contests;
  std::map<Card, int> bestDeckCounts;  // How many of the best decks contain each card.
  for (const PlayStyle& playStyle : PlayStyles()) {
    Contest& contest = contests.emplace_back(data, playStyle, level);
    contest.PlayRandomDecks(battles);
    auto percent = [&](int count) { return 100.0 * count / battles; };
    fmt::print(
        "{}: battles take {:.0f} s on average; {:.0f} % run out of time, {:.0f} % end in a draw, {:.0f} % are close, "
        "{:.0f} % are decided by a meteor\n",
        playStyle.Name, contest.Seconds / battles, percent(contest.Timeouts), percent(contest.Draws),
        percent(contest.CloseDefeats), percent(contest.MeteorVictories));
    ScoredDeck best = contest.EvolveDeck();
    fmt::print("  best deck, which wins {:.0f} %:", best.Wins.Percent());
    for (Card card : best.Cards) {
      fmt::print(" {}", card->Id);
      bestDeckCounts[card]++;
    }
    constexpr double maxFairPercent = 85;
    fmt::print("{}\n", best.Wins.Percent() > maxFairPercent ? " (wins too often)" : "");
  }
  for (const auto& [card, count] : bestDeckCounts) {
    if (count == int(contests.size())) fmt::print("{} is in every best deck\n", card->Id);
  }

  std::vector<Card> sortedCards;
  for (const auto& [card, score] : contests[0].Cards) sortedCards.push_back(card);
  auto averagePercent = [&](Card card) {
    double sum = 0;
    for (Contest& contest : contests) sum += contest.Cards[card].Percent();
    return sum / double(contests.size());
  };
  std::ranges::sort(sortedCards, std::greater(), averagePercent);
  fmt::print("\nVictories in % with cards of level {}: for each play style in the order above, and on average\n",
             level);
  for (Card card : sortedCards) {
    for (Contest& contest : contests) fmt::print("{:4.0f}", contest.Cards[card].Percent());
    fmt::print("  {:4.0f}  {} ({} {}, {} energy)\n", averagePercent(card), card->Id, card->Rarity, card->UnitType,
               card->EnergyCost);
  }
}
