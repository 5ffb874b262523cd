#include <fmt/core.h>

#include <algorithm>
#include <array>
#include <cmath>
#include <map>
#include <random>

#include "play.h"

using namespace App::Battle;

namespace {

constexpr size_t InDeck = 8;
using Card = const Db::UnitDefinition*;
using Deck = std::vector<Card>;

// How often somebody has won, with a card or with a deck.
struct Score {
  double Won = 0;
  int Battles = 0;
  void Add(double win) { Won += win, Battles++; }
  double Percent() const { return 100 * Won / std::max(Battles, 1); }
};

struct BredDeck {
  Deck Cards;
  Score Wins;
};

// Decks by lot meet each other, in the hands of two players of the same habit and with cards of the same level.
class Contest {
public:
  Contest(const Db::Data& data, const Habit& habit, int level) : data(data), habit(habit), level(level) {
    for (const auto& [id, unit] : data.Units) {
      if (unit.InTheGame) cards.push_back(&unit);
    }
  }

  std::map<Card, Score> Cards;
  int TimesOver = 0, Draws = 0, CloseDefeats = 0;
  double Seconds = 0;

  void Compare(int battles) {
    struct Battle {
      Deck Left, Right;
      Outcome End;
    };
    std::vector<Battle> all;
    all.resize(size_t(battles));
    ShareOut(all.size(), [&](size_t i) {
      std::mt19937 random{unsigned(i)};
      all[i] = {.Left = ByLot(random), .Right = ByLot(random), .End = {}};
      all[i].End = Play(all[i].Left, all[i].Right, int(i) + 1);
    });
    double left = 0;  // Who plays against the game's mind wins more or less than half.
    for (const Battle& battle : all) left += battle.End.Win() / battles;
    for (const auto& [ours, theirs, end] : all) {
      TimesOver += end.IsTimeOver();
      Draws += end.Win() == 0.5;
      CloseDefeats += end.Win() != 0.5 && std::min(end.Crowns, end.Others) == 2;
      Seconds += end.Seconds();
      for (Card card : ours) Cards[card].Add(end.Win() + 0.5 - left);
      for (Card card : theirs) Cards[card].Add(0.5 + left - end.Win());
    }
  }

  // The deck that wins most, after generations of decks: the best ones mix their cards, and some come new.
  BredDeck Breed() {
    constexpr size_t first = 60, parents = 15, children = 40;
    constexpr int generations = 7, battles = 20, finalists = 8, longList = 100, shortList = 400;
    std::mt19937 random(1);
    std::vector<BredDeck> decks;
    while (decks.size() < first) decks.push_back({Fill({}, random), {}});
    Try(decks, battles, random);
    for (int generation = 0; generation < generations; generation++) {
      KeepBest(decks, parents);
      Try(decks, battles, random);
      std::vector<BredDeck> young;
      while (young.size() < children) {
        Deck mix = decks[random() % parents].Cards;
        for (Card card : decks[random() % parents].Cards) {
          if (std::ranges::count(mix, card) == 0) mix.push_back(card);
        }
        std::ranges::shuffle(mix, random);
        mix.resize(InDeck - random() % 3);
        young.push_back({Fill(std::move(mix), random), {}});
      }
      Try(young, battles, random);
      decks.insert(decks.end(), young.begin(), young.end());
    }
    KeepBest(decks, finalists);
    Try(decks, longList, random);
    KeepBest(decks, 1);
    decks[0].Wins = {};  // It was lucky, too.
    Try(decks, shortList, random);
    return decks[0];
  }

private:
  Outcome Play(const Deck& left, const Deck& right, int seed) const {
    auto player = [&](const char* key, const Deck& deck) {
      Usr::Data::UserInfo made{.Key = key, .LastKnownLevel = level * 2};  // About as players come along.
      for (Card card : deck) made.Units.push_back({card->Id, level});
      made.TeamPower = data.Utils.CalculateTeamPower(made.Units);
      return made;
    };
    Db::Mission anywhere;
    Db::MissionEnvSetup place{.Length = 17};
    BattleModes mode = habit.HasGamesMind ? BattleModes::Pvp : BattleModes::Validation;
    return PlayBattle(data, data.Utils.SelectBattleSettings("", "", "Pvp", ""), seed,
                      [&](BattleConfig& config) {
                        config.InitPvpBattle(mode, "", player("left", left), player("right", right), false, &anywhere,
                                             &place);
                      },
                      {.Left = &habit, .Right = &habit});
  }

  Deck ByLot(std::mt19937& random) const {
    Deck deck = cards;
    std::ranges::shuffle(deck, random);
    deck.resize(InDeck);
    return deck;
  }

  // Who often wins is picked often.
  Deck Fill(Deck deck, std::mt19937& random) {
    std::vector<double> chances;
    for (Card card : cards) chances.push_back(std::exp(Cards[card].Percent() / 4));
    std::discrete_distribution<size_t> pick(chances.begin(), chances.end());
    while (deck.size() < InDeck) {
      Card card = cards[pick(random)];
      if (std::ranges::count(deck, card) == 0) deck.push_back(card);
    }
    return deck;
  }

  void Try(std::vector<BredDeck>& decks, int battles, std::mt19937& random) const {
    std::vector<double> wins(decks.size() * size_t(battles));
    unsigned start = random();
    ShareOut(wins.size(), [&](size_t i) {
      std::mt19937 lot(start + unsigned(i));
      wins[i] = Play(decks[i % decks.size()].Cards, ByLot(lot), int(lot() % 1'000'000)).Win();
    });
    for (size_t i = 0; i < wins.size(); i++) decks[i % decks.size()].Wins.Add(wins[i]);
  }

  static void KeepBest(std::vector<BredDeck>& decks, size_t count) {
    std::ranges::stable_sort(decks, std::greater(), [](const BredDeck& deck) { return deck.Wins.Percent(); });
    decks.resize(count);
  }

  const Db::Data& data;
  const Habit& habit;
  const int level;
  Deck cards;
};

}  // namespace

void CompareCards(const Db::Data& data, int battles, int level) {
  std::vector<Contest> contests;
  std::map<Card, int> favourites;
  for (const Habit& habit : Habits()) {
    Contest& contest = contests.emplace_back(data, habit, level);
    contest.Compare(battles);
    auto percent = [&](int count) { return 100.0 * count / battles; };
    fmt::print("{}: battles of {:.0f} s, {:.0f} % of them till the time was over, {:.0f} % draws, {:.0f} % close\n",
               habit.Name, contest.Seconds / battles, percent(contest.TimesOver), percent(contest.Draws),
               percent(contest.CloseDefeats));
    BredDeck best = contest.Breed();
    fmt::print("  {:.0f} % win with", best.Wins.Percent());
    for (Card card : best.Cards) {
      fmt::print(" {}", card->Id);
      favourites[card]++;
    }
    constexpr double tooMuch = 85;
    fmt::print("{}\n", best.Wins.Percent() > tooMuch ? ", which is too often" : "");
  }
  for (const auto& [card, decks] : favourites) {
    if (decks == int(contests.size())) fmt::print("Nobody wins without {}\n", card->Id);
  }

  std::vector<Card> order;
  for (const auto& [card, score] : contests[0].Cards) order.push_back(card);
  auto mean = [&](Card card) {
    double sum = 0;
    for (Contest& contest : contests) sum += contest.Cards[card].Percent();
    return sum / double(contests.size());
  };
  std::ranges::sort(order, std::greater(), mean);
  fmt::print("\n% won with cards of level {}, by each of these habits, and in the middle\n", level);
  for (Card card : order) {
    for (Contest& contest : contests) fmt::print("{:4.0f}", contest.Cards[card].Percent());
    fmt::print("  {:4.0f}  {} ({} {}, {} energy)\n", mean(card), card->Id, card->Rarity, card->UnitType,
               card->EnergyCost);
  }
}
