#include <fmt/core.h>

#include <algorithm>
#include <map>
#include <set>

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

constexpr int BattlesADay = 25;  // An evening of about an hour.
constexpr int Days = 30;
constexpr int64_t BetweenBattles = 45'000;

// What players went through at one mission.
struct Stage {
  double reached = 0, won = 0, tries = 0;
  double day = 0, level = 0, cardLevel = 0, power = 0, seconds = 0;  // Sums over those who won.
};
using Stages = std::map<std::string, Stage>;

// Somebody who has just found the game. All that they get and pay goes by the server's rules.
class NewPlayer {
public:
  NewPlayer(const Db::Data& data, Server::Store& store, const Server::Rules& rules, int seed)
      : data(data), store(store), rules(rules), seed(seed), account(Server::NewAccount(data, store, now)) {}

  // Never tries a card that is won on the way.
  void KeepFirstCards() {
    for (const CardInfo& card : account.Profile.Cards.OwnedCards.Items()) kept.insert(card.Id);
  }

  // The missions won on the map, counted at the end of the first evening.
  int WonOnFirstEvening = 0;

  void Play(Stages& stages, int days) {
    for (int day = 0; day < days; day++) {
      if (day == 1) WonOnFirstEvening = MissionsWon();
      int losses = 0;
      int64_t evening = now;
      for (int battle = 0; battle < BattlesADay; battle++) {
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
        Stage& stage = stages[mission->Id];
        if (stage.tries++, last != mission->Id) stage.reached++;
        last = mission->Id;
        auto record = Fight(*mission);
        if (!IsFinished(mission->Id)) {
          losses++;
          continue;
        }
        stage.won++;
        stage.day += day + 1;
        stage.level += account.Profile.Level;
        auto team = Me();
        stage.power += team.TeamPower;
        for (const auto& card : team.Units)
          stage.cardLevel += static_cast<double>(card.Level) / static_cast<double>(team.Units.size());
        stage.seconds += Seconds(record);
      }
      now = evening + 24 * Hour;
    }
    if (days == 1) WonOnFirstEvening = MissionsWon();
  }

private:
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
    return static_cast<int>(
        std::ranges::count_if(data.Missions, [&](const auto& entry) { return IsFinished(entry.first); }));
  }

  const Db::Mission* NextMission() const {
    const Db::Mission* next = nullptr;
    auto place = [](const Db::Mission& mission) { return std::tuple(mission.League, mission.Tier, mission.Order); };
    for (const auto& [id, mission] : data.Missions) {
      bool isOpen = mission.PreviousMissionId.empty() || IsFinished(mission.PreviousMissionId);
      if (mission.MissionType == Db::MissionTypes::Event || !isOpen || IsFinished(id)) continue;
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
    for (const CardInfo& card : cards) Ask(LevelUpUnitRequest{.UnitId = card.Id});
    ChooseTeam();
  }

  // The best cards, but no more than two spells.
  void ChooseTeam() {
    auto cards = account.Profile.Cards.OwnedCards.Items();
    if (!kept.empty()) std::erase_if(cards, [&](const CardInfo& card) { return !kept.contains(card.Id); });
    auto worth = [&](const CardInfo& card) {
      return std::pair(card.Level, Db::RarityIndex(data.Units[card.Id].Rarity));
    };
    std::ranges::stable_sort(cards, std::greater(), worth);
    int spells = 0;
    std::erase_if(cards, [&](const CardInfo& card) { return data.Units[card.Id].UnitType == "Spell" && ++spells > 2; });
    UpdateTeamRequest request;
    auto& team = request.Teams.emplace().emplace_back();
    for (size_t i = 0; i < std::min<size_t>(cards.size(), Usr::Data::CardTeams::MaxInTeam); i++) {
      team.push_back({.Id = cards[i].Id, .Slot = static_cast<int>(i)});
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
    auto record = PlayBattle(data, battleRules, seed++, [&](BattleConfig& config) {
      if (isMatch) config.InitPvpBattle(BattleModes::Pvp, arena, Me(), opponent, false, &mission, &place);
      else config.InitScriptedBattle(Me(), &mission, &place);
    });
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
    auto record =
        PlayBattle(data, data.Utils.SelectBattleSettings("", arena, "Pvp", ""), seed++, [&](BattleConfig& config) {
          config.InitPvpBattle(BattleModes::Pvp, arena, Me(), opponent, false, &mission, &place);
        });
    now += Seconds(record) * 1000;
    Ask(FinishPvpMissionRequest{.Arena = arena,
                                .Record = record,
                                .PvpMissionId = start["pvpMissionId"].Int(),
                                .BattleKey = Net::NetActions::MushBattle(record, data)});
  }

  Usr::Data::UserInfo FindOpponent(const std::string& arena, const std::string& missionId) {
    Json answer;
    if (!Ask(GetPvpCandidateRequest{.Arena = arena, .MissionId = missionId, .Map = !missionId.empty()}, &answer))
      throw Error(answer.Write());
    return ReadRecord<Usr::Data::UserInfo>(answer["candidate"]);
  }

  const Db::Data& data;
  Server::Store& store;
  const Server::Rules& rules;
  int seed;
  int64_t now = 1'700'000'000'000;
  Server::Account account;
  std::string last;
  std::set<std::string> kept;  // The only cards in the team, if there are any.
};

}  // namespace

void SendPlayers(const Db::Data& data, int players, int first) {
  Server::Store store(":memory:");
  Server::Rules rules;
  Stages stages, firstCards;
  double wonWithAll = 0, wonWithFirst = 0;
  for (int i = first; i < first + players; i++) {
    NewPlayer player(data, store, rules, i * 10'000 + 1);
    player.Play(stages, Days);
    wonWithAll += player.WonOnFirstEvening;
    NewPlayer keeper(data, store, rules, i * 10'000 + 1);
    keeper.KeepFirstCards();
    keeper.Play(firstCards, 1);
    wonWithFirst += keeper.WonOnFirstEvening;
  }

  std::vector<std::pair<std::string, Stage>> path(stages.begin(), stages.end());
  std::ranges::sort(path, std::less(), [&](const auto& stage) {
    const Db::Mission& mission = data.Missions[stage.first];
    return std::tuple(mission.League, mission.Tier, mission.Order);
  });
  fmt::print("{} players who fight {} battles a day, some of them in the arena\n\n", players, BattlesADay);
  fmt::print(
      "mission           reached  won   % of tries   day  level  cards  power  seconds   first cards only, first "
      "evening\n");
  for (const auto& [id, stage] : path) {
    double won = std::max(stage.won, 1.0);
    fmt::print("{:<17} {:7.0f} {:4.0f} {:11.0f} {:6.1f} {:6.1f} {:6.1f} {:6.0f} {:8.0f}", id, stage.reached, stage.won,
               100 * stage.won / stage.tries, stage.day / won, stage.level / won, stage.cardLevel / won,
               stage.power / won, stage.seconds / won);
    const Stage& kept = firstCards[id];
    if (kept.tries > 0) fmt::print("   {:.0f} won, {:.0f} % of tries", kept.won, 100 * kept.won / kept.tries);
    fmt::print("\n");
  }
  fmt::print("\nWon on the first evening: {:.1f} missions, {:.1f} with the first cards only\n", wonWithAll / players,
             wonWithFirst / players);
}
