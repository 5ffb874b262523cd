#include "server/opponents.h"

#include <algorithm>
#include <array>
#include <cmath>

#include "data/globals.h"
#include "server/players.h"

// Generates opponents, and determines how strong they should be.
namespace Server {

namespace {

// The desired properties of the opponent's team.
struct TargetTeam {
  double Level = 1;  // The average level of its cards, which can be a fraction.
  // The total number of levels that are added to the team's cards if the team has the same power as the player's.
  // Negative if levels are removed instead.
  double RaisedCards = 0;
  int Power = 0;
  size_t Cards = 0;
  bool IsMelee = false;  // True if most cards should be melee units.
  // Cards that must be in the team. Their units run past all others, so that the player has to decide whether to defend
  // or to attack. Cards that the game database doesn't contain are ignored.
  std::vector<std::string> Runners;
  int Trophies = 0;
};

// A team's power says little about the level of its cards. So the opponent's level depends on the average card level of
// the player's current team, or on that of their last battles at this venue if it is higher (see BeginBattle).
TargetTeam ChooseTargetTeam(const RequestContext& context, const std::string& venue, const std::string& missionId) {
  const double* lastLevel = context.Account.LastTeamLevels.Find(venue);
  double level = std::max(context.CardLevel(), lastLevel ? *lastLevel : 0);
  auto team = context.User.CurrentTeam();
  size_t cards = std::max<size_t>(team.size() - size_t(std::ranges::count(team, nullptr)), 3);
  constexpr double fewestRaisedCards = -7.5;

  // In an arena, half of the level depends on the player's trophies. So players with high card levels get further,
  // while those with low levels don't meet opponents with much higher ones. Players with few trophies get opponents
  // that they can beat.
  if (context.Data.Leagues.Contains(venue)) {
    constexpr double mostRaisedCards = -1.5, beginnerTrophies = 400;
    const int* won = context.Profile.Trophies.Find(venue);
    int trophies = won ? *won : 0;
    return {.Level = (level + UsualCardLevel(trophies)) / 2,
            .RaisedCards = std::lerp(fewestRaisedCards, mostRaisedCards, std::min(1.0, trophies / beginnerTrophies)),
            .Power = context.User.TeamPower(),
            .Cards = cards,
            .Trophies = trophies};
  }

  // In events where players collect points, the opponents' cards are about a level lower than the player's.
  const Db::Mission* mission = context.Data.Missions.Find(missionId);
  if (!mission || mission->MaxTeamPower <= 0)
    return {.Level = level, .RaisedCards = fewestRaisedCards, .Power = context.User.TeamPower(), .Cards = cards};

  // In events with a series of missions, half of the level depends on the mission, so that the battles become harder.
  int power = (mission->TeamPower + mission->MaxTeamPower) / 2;
  if (mission->League == 0) {
    constexpr double raisedAtStart = -6, levelAtStart = 3.4, levelsPerStep = 0.22;
    constexpr int hardestStep = 12;
    return {.Level = std::min(level, (level + levelAtStart + levelsPerStep * mission->Order) / 2),
            .RaisedCards = raisedAtStart + std::min(mission->Order, hardestStep),
            .Power = power,
            .Cards = team.size()};
  }

  const int region = (mission->League - 1) * 2 + mission->Tier;
  constexpr std::array runners = {"Goblin1", "Captain1", "Berserker1"};
  if (region == 1) {
    // Beginners with few cards lose against ranged units and spells. So most cards of their opponents are melee units,
    // and the team isn't full.
    constexpr int firstDuel = 4;  // The Order of the first mission against such an opponent.
    int duel = mission->Order - firstDuel;
    return {.Level = level,
            .Power = power,
            .Cards = duel < 2 ? 6u : 7u,
            .IsMelee = true,
            .Runners = {runners[std::min(size_t(duel), runners.size() - 1)]}};
  }

  // Regions 2 to 5. `balance missions` shows how often players win there.
  constexpr std::array raisedCards = {-0.2, -1.7, -3.8, 0.3};
  auto order = size_t(mission->Order);
  return {.Level = level,
          .RaisedCards = raisedCards[std::min(size_t(region) - 2, raisedCards.size() - 1)],
          .Power = power,
          .Cards = team.size(),
          .Runners = {runners[order % runners.size()], runners[(order + 1) % runners.size()]}};
}

// Adjusts the levels of the opponent's cards to the power of their team. Before a battle, the player sees the power of
// both teams, but it says little about the levels of the cards. To make the comparison meaningful, opponents with more
// power than the player get higher card levels, and those with less power get lower ones.
void AdjustCardLevels(RequestContext& context, Usr::Data::UserInfo& opponent, double raisedCards) {
  // If both teams have the same power, `raisedCards` levels are added in total. An opponent with twice the player's
  // power gets `cardsPerDoubling` levels more, and one with half the player's power gets that many fewer.
  constexpr double cardsPerDoubling = 6;
  double doublings = std::log2(double(std::max(1, opponent.TeamPower)) / std::max(1, context.User.TeamPower()));
  int addedLevels = int(std::lround(raisedCards + cardsPerDoubling * std::clamp(doublings, -1.0, 1.0)));
  auto cards = int(opponent.Units.size());
  for (int i = 0; i < cards; i++) {
    Usr::Data::PublicUnit& card = opponent.Units[size_t(i)];
    // Spreads the levels evenly. The first cards are raised first, and the last ones are lowered first.
    int levels = int(std::floor(double(addedLevels - i + cards - 1) / std::max(1, cards)));
    card.Level = std::clamp(card.Level + levels, 1, MaxLevel(context.Data, context.Data.Units[card.Id].Rarity));
  }
  opponent.TeamPower = context.Data.Utils.CalculateTeamPower(opponent.Units);
}

// Adds the runners that aren't in the team yet. They replace its last cards.
void AddRunners(const Db::Data& data, std::vector<Usr::Data::PublicUnit>& team,
                const std::vector<std::string>& runners) {
  size_t place = team.size();
  for (const std::string& runner : runners) {
    auto isRunner = [&](const Usr::Data::PublicUnit& card) { return std::ranges::count(runners, card.Id) > 0; };
    bool isMissing = std::ranges::none_of(team, [&](const auto& card) { return card.Id == runner; });
    if (!isMissing || !data.Units.Contains(runner)) continue;
    while (place > 0 && isRunner(team[place - 1])) place--;
    if (place > 0) team[--place].Id = runner;
  }
}

}  // namespace

Usr::Data::UserInfo FindOpponent(RequestContext& context, const std::string& venue, const std::string& missionId) {
  TargetTeam target = ChooseTargetTeam(context, venue, missionId);
  auto isMelee = [&](const Usr::Data::PublicUnit& card) {
    const std::string& type = context.Data.Units[card.Id].UnitType;
    return type != "Ranger" && type != "Spell";
  };
  Usr::Data::UserInfo best;
  for (int attempt = 0; attempt < 40; attempt++) {
    auto number = unsigned(context.Roll(1, 1'000'000));
    int trophies = std::max(0, target.Trophies + context.Roll(-30, 30));
    auto candidate = GenerateBot(context.Data, number, int(target.Level), trophies, venue);
    // Only the first cards stay in the team, so put melee units first.
    if (target.IsMelee) std::ranges::stable_partition(candidate.Units, isMelee);
    candidate.Units.resize(std::min(candidate.Units.size(), target.Cards));
    AddRunners(context.Data, candidate.Units, target.Runners);
    candidate.TeamPower = context.Data.Utils.CalculateTeamPower(candidate.Units);
    if (attempt == 0 || std::abs(candidate.TeamPower - target.Power) < std::abs(best.TeamPower - target.Power))
      best = std::move(candidate);
  }
  // The fractional part of the level determines how many cards are one level higher. If the level were rounded, one in
  // eight level-ups would suddenly make the opponents much harder.
  double cardsAtNextLevel = (target.Level - std::floor(target.Level)) * double(best.Units.size());
  AdjustCardLevels(context, best, target.RaisedCards + cardsAtNextLevel);
  return best;
}

const Usr::Data::UserInfo& NextOpponent(RequestContext& context, const std::string& venue, const std::string& missionId,
                                        bool mustBeNew) {
  const int64_t* chosenAt = context.Account.CandidatesChosenAt.Find(venue);
  bool isOld = !context.Account.Candidates.Contains(venue) || !chosenAt || context.Now - *chosenAt > Hour;
  if (mustBeNew || isOld) {
    context.Account.Candidates.Set(venue, FindOpponent(context, venue, missionId));
    context.Account.CandidatesChosenAt.Set(venue, context.Now);
  }
  return context.Account.Candidates[venue];
}

}  // namespace Server
