#include <fmt/core.h>

#include <algorithm>
#include <array>
#include <map>
#include <ranges>
#include <set>
#include <thread>

#include "base/date.h"
#include "net/net_actions.h"
#include "net/player_actions.h"
#include "net/shop_actions.h"
#include "play.h"
#include "server/players.h"

using namespace App::Battle;
using namespace App::Net::Api;
using Usr::Data::CardInfo;

namespace {

constexpr int64_t BetweenBattles = 45'000;

// What players went through at one mission.
struct Stage {
  double reached = 0, won = 0, tries = 0;
  double day = 0, level = 0, cardLevel = 0, power = 0, seconds = 0;  // Sums over those who won.
  double needle = 0;                                                 // Over all tries: their power by the opponents'.
  double Percent() const { return 100 * won / std::max(tries, 1.0); }
  void Add(const Stage& other) {
    reached += other.reached, won += other.won, tries += other.tries, day += other.day, level += other.level;
    cardLevel += other.cardLevel, power += other.power, seconds += other.seconds, needle += other.needle;
  }
};

// What the needle of the versus window said before a battle, and how that one ended.
struct Reading {
  const char* Word;
  double Least;  // Of the player's power by the opponent's.
  int Tries = 0, Won = 0;
};

struct Result {
  std::map<std::string, Stage> Stages;
  std::array<Reading, 4> Needle = {{{"Brave", 0}, {"Tough", 1 / 1.5}, {"Fair", 1}, {"Relaxed", 1.5}}};

  void Add(const Result& other) {
    for (const auto& [id, stage] : other.Stages) Stages[id].Add(stage);
    for (size_t i = 0; i < Needle.size(); i++) {
      Needle[i].Tries += other.Needle[i].Tries;
      Needle[i].Won += other.Needle[i].Won;
    }
  }
  void Count(double powers, bool isWon) {
    auto reading =
        std::ranges::find_if(Needle | std::views::reverse, [&](const Reading& at) { return powers >= at.Least; });
    reading->Tries++;
    reading->Won += isWon;
  }
};

// Somebody who has just found the game. All that they get and pay goes by the server's rules.
class NewPlayer {
public:
  NewPlayer(const Db::Data& data, Server::Store& store, const Server::Rules& rules, int seed, int battlesADay,
            bool isBeginner = false)
      : data(data),
        store(store),
        rules(rules),
        battlesADay(battlesADay),
        isBeginner(isBeginner),
        seed(seed),
        account(Server::NewAccount(data, store, now)) {}

  // Never tries a card that is won on the way.
  void KeepFirstCards() {
    for (const CardInfo& card : account.Profile.Cards.OwnedCards.Items()) kept.insert(card.Id);
  }

  // The missions won on the map, counted at the end of the first evening.
  int WonOnFirstEvening = 0;

  void Play(Result& result, int days) {
    for (day = 0; day < days; day++) {
      if (day == 1) WonOnFirstEvening = MissionsWon();
      int losses = 0;
      levelsToday = 0;
      int64_t evening = now;
      for (int battle = 0; battle < battlesADay; battle++) {
        now += BetweenBattles;
        PrepareForBattle();
        const Db::Mission* mission = NextMission();
        if (!mission) return;
        // Who doesn't get on wins some chests in the arena.
        bool isArenaOpen = IsFinished(data.Globals.ArenaLockedLevelOrMission.Missions.front());
        if (isArenaOpen && (losses > 1 || battle % 4 == 3)) {
          FightInArena();
          continue;
        }
        Stage& stage = result.Stages[mission->Id];
        if (stage.tries++, last != mission->Id) stage.reached++, lostInARow = 0;
        last = mission->Id;
        auto record = Fight(*mission);
        stage.needle += powers;
        result.Count(powers, IsFinished(mission->Id));
        if (!IsFinished(mission->Id)) {
          losses++, lostInARow++;
          continue;
        }
        stage.won++;
        stage.day += day + 1;
        stage.level += account.Profile.Level;
        auto team = Me();
        stage.power += team.TeamPower;
        for (const auto& card : team.Units) stage.cardLevel += double(card.Level) / double(team.Units.size());
        stage.seconds += Seconds(record);
      }
      now = evening + 24 * Hour;
    }
    if (days == 1) WonOnFirstEvening = MissionsWon();
  }

private:
  // Beginners know their cards after some days, and play them faster and faster.
  bool IsNew() const { return isBeginner && day < 3; }
  int Look() const { return !isBeginner ? 0 : day < 3 ? 2000 : day < 7 ? 1000 : 500; }

  // True when the server agrees.
  template <class Request>
  bool Ask(const Request& request, Json* answer = nullptr) {
    Server::Turn turn(account, data, store, now);
    Json action = Net::ActionTypeOf<Request>().Request.Write(&request);
    action.Set("type", Request::Type);
    action.Set("id", 1);
    Json detail(rules.React(turn, action)["detail"]);
    bool isDone = detail["status"] == Json("OK");
    if (answer) *answer = std::move(detail);
    return isDone;
  }
  Usr::Data::UserInfo Me() {
    Server::Turn turn(account, data, store, now);
    turn.Renew();
    return Server::PublicInfo(turn, account);
  }
  bool IsFinished(const std::string& mission) const {
    return account.Profile.Progress.CompletedMissions.contains(mission) ||
           std::ranges::count(account.CampsWon, mission) > 0;
  }

  int MissionsWon() const {
    return int(std::ranges::count_if(data.Missions, [&](const auto& entry) { return IsFinished(entry.first); }));
  }

  const Db::Mission* NextMission() const {
    const Db::Mission* next = nullptr;
    auto place = [](const Db::Mission& mission) { return std::tuple(mission.League, mission.Tier, mission.Order); };
    for (const auto& [id, mission] : data.Missions) {
      bool isOpen = mission.PreviousMissionId.empty() || IsFinished(mission.PreviousMissionId);
      if (mission.MissionType == Db::MissionTypes::Event || !isOpen || IsFinished(id)) continue;
      if (mission.MissionType == Db::MissionTypes::MapCamp && IsNew()) continue;
      if (!next || place(mission) < place(*next)) next = &mission;
    }
    return next;
  }

  void PrepareForBattle() {
    auto& profile = account.Profile;
    DeleteInboxMessagesRequest read;
    for (const auto& [id, message] : profile.Inbox.Messages) read.deleteIds.push_back(id);
    Ask(read);
    Ask(BuyShopChestRequest{.ChestId = data.Globals.FreeChestId, .ShopId = "ChestShop", .Amount = 1});
    for (int slot = 0; slot < 4; slot++) {
      Ask(OpenChestRequest{.SlotId = slot});
      Ask(StartUnlockingChestRequest{.SlotId = slot});
    }
    auto quests = profile.QuestProgress.Progress;
    for (const auto& quest : quests) Ask(ClaimQuestRewardRequest{.QuestId = quest.Id});
    Ask(FinishMapLeagueRequest{});

    // The lowest cards first, as they cost least.
    auto cards = profile.Cards.OwnedCards.Items();
    std::ranges::stable_sort(cards, std::less(), &CardInfo::Level);
    for (const CardInfo& card : cards) {
      if (IsNew() && levelsToday == 2) break;
      levelsToday += Ask(LevelUpUnitRequest{.UnitId = card.Id});
    }
    ChooseTeam();
  }

  // The best cards, but no more than two spells. Who has lost three times tries others, as Wick says. Beginners take the
  // newest ones.
  void ChooseTeam() {
    auto cards = account.Profile.Cards.OwnedCards.Items();
    if (IsNew()) {
      std::ranges::reverse(cards);
      return Take(cards);
    }
    if (!kept.empty()) std::erase_if(cards, [&](const CardInfo& card) { return !kept.contains(card.Id); });
    auto worth = [&](const CardInfo& card) {
      return std::pair(card.Level, Db::RarityIndex(data.Units[card.Id].Rarity));
    };
    std::ranges::stable_sort(cards, std::greater(), worth);
    int spells = 0;
    std::erase_if(cards, [&](const CardInfo& card) { return data.Units[card.Id].UnitType == "Spell" && ++spells > 2; });
    if (lostInARow >= 3) {
      auto tried = std::ptrdiff_t(std::min<size_t>(cards.size(), Usr::Data::CardTeams::MaxInTeam + 4));
      std::shuffle(cards.begin(), cards.begin() + tried, std::minstd_rand(unsigned(seed)));
    }
    Take(cards);
  }

  void Take(const std::vector<CardInfo>& cards) {
    UpdateTeamRequest request;
    auto& team = request.Teams.emplace().emplace_back();
    for (size_t i = 0; i < std::min<size_t>(cards.size(), Usr::Data::CardTeams::MaxInTeam); i++) {
      team.push_back({.Id = cards[i].Id, .Slot = int(i)});
    }
    Ask(request);
  }

  MissionRecordData Fight(const Db::Mission& mission) {
    Db::MissionEnvSetup place{.EnvMissionId = mission.Id, .Length = mission.Length};
    bool isMatch = mission.MissionType == Db::MissionTypes::MapPvp;
    std::string arena = isMatch ? data.Globals.MapArena : "";
    auto battleRules = data.Utils.SelectBattleSettings("", arena, isMatch ? "Pvp" : "Pve", mission.Id);
    Usr::Data::UserInfo opponent;
    if (isMatch) opponent = FindOpponent(arena, mission.Id);
    Ask(StartMissionRequest{.LevelId = mission.Id});
    int foes = isMatch ? data.Utils.CalculateTeamPower(opponent.Units)
                       : data.Utils.CalculateTeamPower(mission.EnemyTeam->Units);
    powers = double(Me().TeamPower) / std::max(1, foes);
    auto record = PlayBattle(
        data, battleRules, seed++,
        [&](BattleConfig& config) {
          if (isMatch) config.InitPvpBattle(BattleModes::Pvp, arena, Me(), opponent, false, &mission, &place);
          else config.InitScriptedBattle(Me(), &mission, &place);
        },
        Look());
    now += Seconds(record) * 1000;
    Ask(FinishMissionRequest{.LevelId = mission.Id,
                             .Record = record,
                             .BattleKey = Net::NetActions::MushBattle(record, data),
                             .PveCamp = !isMatch});
    return record;
  }

  void FightInArena() {
    std::string arena(Db::Globals::FIRST_ARENA);
    Usr::Data::UserInfo opponent = FindOpponent(arena, "");
    Json start;
    Ask(StartPvpMissionRequest{.Arena = arena}, &start);
    const Db::Mission& mission = data.Missions.begin()->second;
    Db::MissionEnvSetup place{.Length = mission.Length};
    auto record = PlayBattle(
        data, data.Utils.SelectBattleSettings("", arena, "Pvp", ""), seed++,
        [&](BattleConfig& config) {
          config.InitPvpBattle(BattleModes::Pvp, arena, Me(), opponent, false, &mission, &place);
        },
        Look());
    now += Seconds(record) * 1000;
    Ask(FinishPvpMissionRequest{.Arena = arena,
                                .Record = record,
                                .PvpMissionId = start["pvpMissionId"].Int(),
                                .BattleKey = Net::NetActions::MushBattle(record, data)});
  }

  // Who loses three times asks for somebody else, if the coins suffice.
  Usr::Data::UserInfo FindOpponent(const std::string& arena, const std::string& missionId) {
    bool isMap = !missionId.empty();
    auto find = [&](bool other) {
      Json answer;
      Ask(GetPvpCandidateRequest{.Arena = arena, .Refresh = other, .MissionId = missionId, .Map = isMap}, &answer);
      return ReadRecord<Usr::Data::UserInfo>(answer["candidate"]);
    };
    auto found = find(isMap && lostInARow > 0 && lostInARow % 3 == 0);
    return found.Units.empty() ? find(false) : found;
  }

  const Db::Data& data;
  Server::Store& store;
  const Server::Rules& rules;
  const int battlesADay;
  const bool isBeginner;
  int seed;
  int day = 0, levelsToday = 0;
  int64_t now = 1'700'000'000'000;
  Server::Account account;
  std::string last;
  int lostInARow = 0;          // At that mission.
  double powers = 0;           // Of the last battle on the map, the player's by the opponent's.
  std::set<std::string> kept;  // The only cards in the team, if there are any.
};

// The share of the tries that they win in each region, and at the hardest mission.
void PrintRegions(const Db::Data& data, const Result& result, const char* who) {
  std::map<std::pair<int, int>, Stage> regions;
  std::pair<double, std::string> hardest{100, ""};
  for (const auto& [id, stage] : result.Stages) {
    const Db::Mission& mission = data.Missions[id];
    regions[{mission.League, mission.Tier}].Add(stage);
    if (stage.tries > 0) hardest = std::min(hardest, {stage.Percent(), id});
  }
  fmt::print("\nRegions, {}:", who);
  for (const auto& [region, stage] : regions) fmt::print(" {:.0f} %", stage.Percent());
  fmt::print(", the hardest mission {:.0f} % ({})\n", hardest.first, hardest.second);
}

}  // namespace

void SendPlayers(const Db::Data& data, int players, int first, int battlesADay, int days) {
  struct Group {
    Result All, FirstCards, Beginners;
    double WonWithAll = 0, WonWithFirst = 0;
  };
  auto send = [&](Group& group, int from, int step) {
    Server::Store store(":memory:");
    Server::Rules rules;
    for (int i = first + from; i < first + players; i += step) {
      NewPlayer player(data, store, rules, i * 10'000 + 1, battlesADay);
      player.Play(group.All, days);
      group.WonWithAll += player.WonOnFirstEvening;
      NewPlayer keeper(data, store, rules, i * 10'000 + 1, battlesADay);
      keeper.KeepFirstCards();
      keeper.Play(group.FirstCards, 1);
      group.WonWithFirst += keeper.WonOnFirstEvening;
      NewPlayer(data, store, rules, i * 10'000 + 1, battlesADay, true).Play(group.Beginners, days);
    }
  };
  std::vector<Group> groups;
  groups.resize(size_t(Threads()));
  std::vector<std::jthread> threads;
  for (size_t i = 0; i < groups.size(); i++)
    threads.emplace_back(send, std::ref(groups[i]), int(i), int(groups.size()));
  threads.clear();
  Group sum;
  for (const Group& group : groups) {
    sum.All.Add(group.All);
    sum.FirstCards.Add(group.FirstCards);
    sum.Beginners.Add(group.Beginners);
    sum.WonWithAll += group.WonWithAll;
    sum.WonWithFirst += group.WonWithFirst;
  }

  std::vector<std::pair<std::string, Stage>> path(sum.All.Stages.begin(), sum.All.Stages.end());
  std::ranges::sort(path, std::less(), [&](const auto& stage) {
    const Db::Mission& mission = data.Missions[stage.first];
    return std::tuple(mission.League, mission.Tier, mission.Order);
  });
  fmt::print("{} players who fight {} battles a day, some of them in the arena\n\n", players, battlesADay);
  fmt::print(
      "mission           reached  won   % of tries  beginners   day  level  cards  power  needle  seconds   first "
      "cards "
      "only, first evening\n");
  for (const auto& [id, stage] : path) {
    double won = std::max(stage.won, 1.0);
    fmt::print("{:<17} {:7.0f} {:4.0f} {:11.0f} {:10.0f} {:5.1f} {:6.1f} {:6.1f} {:6.0f} {:7.2f} {:8.0f}", id,
               stage.reached, stage.won, stage.Percent(), sum.Beginners.Stages[id].Percent(), stage.day / won,
               stage.level / won, stage.cardLevel / won, stage.power / won, stage.needle / stage.tries,
               stage.seconds / won);
    const Stage& kept = sum.FirstCards.Stages[id];
    if (kept.tries > 0) fmt::print("   {:.0f} won, {:.0f} % of tries", kept.won, kept.Percent());
    fmt::print("\n");
  }
  PrintRegions(data, sum.All, "good players");
  PrintRegions(data, sum.Beginners, "beginners");
  fmt::print("\nThe needle says   tries  won\n");
  for (const Reading& at : sum.All.Needle)
    fmt::print("{:<17} {:5} {:3.0f} %\n", at.Word, at.Tries, 100.0 * at.Won / std::max(1, at.Tries));
  fmt::print("\nWon on the first evening: {:.1f} missions, {:.1f} with the first cards only\n",
             sum.WonWithAll / players, sum.WonWithFirst / players);
}
