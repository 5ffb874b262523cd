#include "server/opponents.h"

#include <cmath>

#include "data/globals.h"
#include "server/players.h"

// Made-up opponents, and how strong they should be.
namespace Server {

namespace {

// The team that somebody should have.
struct TargetTeam {
  double Level = 1;   // Of its cards, and how far on the way to the next one.
  double Higher = 0;  // So many of eight cards are another level higher if its power is the player's.
  int Power = 0;
  size_t Cards = 0;
  bool IsMelee = false;  // Mostly.
  int Trophies = 0;
};

// Power hardly tells high cards from low ones, so an opponent's level goes by the player's own: that of the chosen team,
// or of the one that they last fought with there if it's higher.
TargetTeam ChooseTargetTeam(const RequestContext& context, const std::string& place, const std::string& missionId) {
  const double* last = context.Account.LastTeamLevels.Find(place);
  double level = std::max(context.CardLevel(), last ? *last : 0);
  auto team = context.User.CurrentTeam();
  size_t cards = std::max<size_t>(team.size() - size_t(std::ranges::count(team, nullptr)), 3);
  constexpr double least = -7.5;

  // In an arena half of it goes by trophies: higher cards lead further, and low ones meet nobody above them. Who has few
  // trophies meets somebody whom they can beat.
  if (context.Data.Leagues.Contains(place)) {
    constexpr double usual = 1.3, few = 400;
    const int* won = context.Profile.Trophies.Find(place);
    int trophies = won ? *won : 0;
    return {.Level = (level + UsualCardLevel(trophies)) / 2,
            .Higher = std::lerp(least, usual, std::min(1.0, trophies / few)),
            .Power = context.User.TeamPower(),
            .Cards = cards,
            .Trophies = trophies};
  }

  // Events for points go by the arena's rule for 0 trophies, so that enemies are a level lower.
  const Db::Mission* mission = context.Data.Missions.Find(missionId);
  if (!mission || mission->MaxTeamPower <= 0)
    return {.Level = level, .Higher = least, .Power = context.User.TeamPower(), .Cards = cards};

  // On the way through an event half of it goes by the step, and each fight is harder than the last.
  int power = (mission->TeamPower + mission->MaxTeamPower) / 2;
  if (mission->League == 0) {
    constexpr double first = -4;
    constexpr int steps = 9;
    return {.Level = std::min(level, (level + 3.4 + 0.22 * mission->Order) / 2),
            .Higher = first + std::min(mission->Order, steps),
            .Power = power,
            .Cards = team.size()};
  }

  // Who bars the way on the map stays easier than others, most of all in the first regions. Whoever still looks for their
  // cards is beaten by shooters and spells, so the first opponents have few cards, most of which fight hand to hand.
  constexpr double onTheWay = -3.2, firstRegions = 3;
  constexpr size_t few = 5;
  int region = (mission->League - 1) * 2 + mission->Tier - 1;
  return {.Level = level,
          .Higher = std::lerp(least, onTheWay, std::min(1.0, region / firstRegions)),
          .Power = power,
          .Cards = region == 0 ? few : team.size(),
          .IsMelee = region == 0};
}

// Before a fight a needle compares the powers of both teams, which hardly tell high cards from low ones. So that it's
// right, who looks stronger than the player also has higher cards, and who looks weaker lower ones.
void AdjustCardLevels(RequestContext& context, Usr::Data::UserInfo& other, double alike) {
  // So many of eight cards are a level higher than the player's, and for each doubling of power so many more.
  constexpr double more = 6;
  double lead = std::log2(double(std::max(1, other.TeamPower)) / std::max(1, context.User.TeamPower()));
  int higher = int(std::lround(alike + more * std::clamp(lead, -1.0, 1.0)));
  auto cards = int(other.Units.size());
  for (int i = 0; i < cards; i++) {
    Usr::Data::PublicUnit& card = other.Units[size_t(i)];
    int levels = int(std::floor(double(higher - i + cards - 1) / std::max(1, cards)));
    card.Level = std::clamp(card.Level + levels, 1, MaxLevel(context.Data, context.Data.Units[card.Id].Rarity));
  }
  other.TeamPower = context.Data.Utils.CalculateTeamPower(other.Units);
}

}  // namespace

Usr::Data::UserInfo FindOpponent(RequestContext& context, const std::string& place, const std::string& missionId) {
  TargetTeam wanted = ChooseTargetTeam(context, place, missionId);
  auto comesClose = [&](const Usr::Data::PublicUnit& card) {
    const std::string& type = context.Data.Units[card.Id].UnitType;
    return type != "Ranger" && type != "Spell";
  };
  Usr::Data::UserInfo best;
  for (int tries = 0; tries < 40; tries++) {
    auto number = unsigned(context.Roll(1, 1'000'000));
    int trophies = std::max(0, wanted.Trophies + context.Roll(-30, 30));
    auto other = GenerateBot(context.Data, number, int(wanted.Level), trophies, place);
    if (wanted.IsMelee) std::ranges::stable_partition(other.Units, comesClose);
    other.Units.resize(std::min(other.Units.size(), wanted.Cards));
    other.TeamPower = context.Data.Utils.CalculateTeamPower(other.Units);
    if (tries == 0 || std::abs(other.TeamPower - wanted.Power) < std::abs(best.TeamPower - wanted.Power))
      best = std::move(other);
  }
  // One more of their cards is higher for each that the player has raised, or the last of eight would cost victories.
  double raised = (wanted.Level - std::floor(wanted.Level)) * double(best.Units.size());
  AdjustCardLevels(context, best, wanted.Higher + raised);
  return best;
}

const Usr::Data::UserInfo& NextOpponent(RequestContext& context, const std::string& place, const std::string& missionId,
                                        bool isAnother) {
  const int64_t* came = context.Account.CandidatesChosenAt.Find(place);
  bool isOld = !context.Account.Candidates.Contains(place) || !came || context.Now - *came > Hour;
  if (isAnother || isOld) {
    context.Account.Candidates.Set(place, FindOpponent(context, place, missionId));
    context.Account.CandidatesChosenAt.Set(place, context.Now);
  }
  return context.Account.Candidates[place];
}

}  // namespace Server
