// Measures how fast a server with many players responds. See `server_bench --help`.

#include <fmt/format.h>
#include <pthread.h>
#include <unistd.h>

#include <algorithm>
#include <chrono>
#include <cstdio>
#include <filesystem>
#include <functional>
#include <optional>
#include <thread>

#include "../bench_arguments.h"
#include "base/digest.h"
#include "base/files.h"
#include "base/numbers.h"
#include "battle/scenario/replay.h"
#include "data/battle_rules.h"
#include "data/custom_settings.h"
#include "data/globals.h"
#include "engine/system/clock.h"
#include "engine/system/http.h"
#include "net/net_actions.h"
#include "server/battlefields.h"
#include "server/clans.h"
#include "server/game_server.h"
#include "server/leaderboard.h"
#include "server/players.h"
#include "server/trophies.h"

using namespace App;
using Server::Week;

namespace {

constexpr const char* help = R"(Usage: server_bench WORLD_DOCUMENT DATABASE [PLAYERS]

Measures how long players wait for a server with many players, and how many batches of actions it handles per second.

  WORLD_DOCUMENT  The game database, build/content/Data/gamedb.json.
  DATABASE        The file with the players. If it doesn't exist, it is created, which takes some minutes. The server
                  works on a copy, so you can use the file again.
  PLAYERS         The number of players with which DATABASE is or was created, at least 1000. The default is 200000.
                  Every ten players are in a clan together with 15 bots.

The first line of the output is the throughput while 16 players at a time send the most common kind of batch. Its last
number is what the server could handle if it were busy all the time. This should be at least 1,000 batches per second.

The table shows the slowest response to each kind of request:

  ms       How long the player waited. The server responds to everybody from a single thread, so no response may take
           longer than 50 ms: all other players wait, too.
  busy ms  The processor time of that thread. It hardly depends on what else this computer does, so use it to compare
           two versions of the server.

In rows such as "leaderboard of clans, first of a day", the server first had to update its data for the new day.

To also print the beginning of each response, set the environment variable SHOW=1.

  build/server_bench build/content/Data/gamedb.json /tmp/players.db
)";

// Player i belongs to clan i / 10, and the other 15 places go to bots. A database keeps the clans
// with which it was created, so create it again after changing these.
constexpr int ClanSize = 25, RealMembers = 10;
// Player 7 has the ID P10007. The list of actions below contains such IDs as plain text, so they
// have to change together with this number.
constexpr int FirstPlayerId = 10'000;
// The server's settings and the signature of each batch must use the same key.
constexpr auto SigningKey = "benchmark";

// Keys and IDs follow from the index alone, so the benchmark can address any player or clan
// without looking it up.
std::string PlayerKey(int index) { return fmt::format("{:032x}", index); }
std::string PlayerId(int index) { return "P" + std::to_string(FirstPlayerId + index); }
std::string ClanKey(int index) { return fmt::format("c{:032x}", index); }
// Scatters the trophies over 0 to 4999, but gives the same number for an index every time, so that
// accounts, clans and scores agree. The unsigned product wraps around on purpose: index 1 gives
// 761, and index 2 gives 4226.
int TrophiesOf(int index) { return int(unsigned(index) * 2654435761u % 5000); }

// Creates a player who has played for a few weeks.
Server::Account CreateExperiencedPlayer(const Db::Data& data, Server::Store& store, int64_t now) {
  Server::Account account = Server::NewAccount(data, store, now);
  // The list of actions starts and finishes this same mission, so the player's progress has to end
  // right before it.
  Server::CompleteMissionsBefore(data, account, "l02_t01_pve02");
  Server::RequestContext context(account, data, store, now);
  constexpr int copies = 5;
  for (const Db::UnitDefinition* card : context.AvailableCards()) context.GiveCard(card->Id, copies);
  // This goes over the cards that the player owns, so it has to come after they were given.
  for (auto& [id, card] : account.Profile.Cards.OwnedCards) card.Level = card.MaxLevel();  // To win every battle.
  context.Refresh();
  context.OpenAllEvents();
  // Each batch is sent with this session key.
  account.SessionKey = "session";
  account.LastClanUpdate = now / Week * Week;  // The beginning of this week.
  return account;
}

// Creates players who are copies of `account`, except for their names, clans and trophies.
void CreatePlayers(Server::Store& store, Server::Account account, int players) {
  // `account` is this function's own copy and is reused for all players. Everything that must
  // differ between players has to be set in each round, or it keeps the value of the player
  // before.
  for (int i = 0; i < players; i++) {
    account.Key = PlayerKey(i);
    account.Profile.Id = PlayerId(i);
    account.Profile.ClanKey = ClanKey(i / RealMembers);
    account.Profile.Name = "Player " + std::to_string(i);
    account.Logins.Set("facebook", std::to_string(i));
    account.Profile.Trophies.Set(Db::Globals::FIRST_ARENA, TrophiesOf(i));
    account.TrophiesInClan = TrophiesOf(i);
    Server::WriteAccount(store, account);
    // These entries lead from the public ID to the key, from the key back to the public ID, and
    // from the login to the key. They must match the account that was just written.
    store.Write("public", PlayerId(i), PlayerKey(i));
    store.Write("public id", PlayerKey(i), PlayerId(i));
    store.Write("login", "facebook/" + std::to_string(i), PlayerKey(i));
  }
  store.Write("last", "public", std::to_string(FirstPlayerId + players));  // New players get the IDs after this one.
}

void CreateClans(Server::Store& store, int players, int64_t now) {
  for (int i = 0; i < players / RealMembers; i++) {
    // The leader is the first of the clan's ten players. MeasureAction relies on this when it
    // picks leaders by their index.
    Server::ClanState clan{.Key = ClanKey(i),
                           .Name = "Clan " + std::to_string(i),
                           .Icon = "ClanFlag0",
                           .Leader = PlayerKey(i * RealMembers),
                           .LastBotWeek = now / Week};
    for (int member = 0; member < RealMembers; member++) {
      // Must be the reverse of the division in CreatePlayers: clan 3 has the players 30 to 39,
      // whose accounts name clan 3.
      int player = i * RealMembers + member;
      clan.Members.push_back(PlayerKey(player));
      clan.Trophies.Set(clan.Members.back(), TrophiesOf(player));
    }
    constexpr int botCardLevel = 5;
    // Bots get no account here. Their card level and trophies go into the key instead. The numbers
    // don't repeat between clans: clan 0 uses 10 to 24, and clan 1 uses 35 to 49.
    for (int member = RealMembers; member < ClanSize; member++)
      clan.Members.push_back(Server::BotKey(unsigned(i * ClanSize + member), botCardLevel, TrophiesOf(i + member) / 2));
    Server::WriteClan(store, clan);
  }
  // Records that this week's clan update is done.
  store.Write("clans", "founded", "counted in week " + std::to_string(now / Week));
}

// Creates all players' scores in the arena, and in the live events that `account` has.
void CreateScores(Server::Store& store, const Server::Account& account, int players, int64_t now) {
  // Each score is stored together with the number of its season, which is 0 for events.
  for (int i = 0; i < players; i++) {
    // Player 1 in season 650 gets "761 650".
    store.Write("score/arena", PlayerId(i), std::to_string(TrophiesOf(i)) + " " + std::to_string(now / Server::Season));
    // An event's scores are kept under its ID and its start in seconds. The added 1 keeps each
    // score above zero, even for player 0, who has no trophies: player 1 gets 1 + 761 * 7 = 5328.
    for (const auto& event : account.Profile.LiveOpsEvents)
      store.Write("score/" + event.Id + "/" + std::to_string(event.StartTime / 1000), PlayerId(i),
                  std::to_string(1 + TrophiesOf(i) * 7) + " 0");
  }
}

// Everything is written in one transaction and with the same `now`, so that all parts agree on the
// current week and season. The ranking comes last because it needs the scores.
void FillDatabase(Server::Store& store, const Db::Data& data, int players) {
  const int64_t now = Engine::Clock::UtcMilliseconds();
  Server::Store::Transaction transaction(store);
  Server::Account account = CreateExperiencedPlayer(data, store, now);
  CreatePlayers(store, account, players);
  CreateClans(store, players, now);
  CreateScores(store, account, players, now);
  Server::RankScores(store, data, now);
  transaction.Commit();
}

// A temporary copy of a database, which is deleted with this object.
struct TemporaryCopy {
  explicit TemporaryCopy(const std::string& original) : File(original + ".copy") {
    // Copying fails if the target exists, for example after a run that was interrupted.
    Remove();
    std::filesystem::copy_file(original, File);
    // Write the copy to disk now. Otherwise, the server's first write would have to wait for it.
    sync();
  }
  ~TemporaryCopy() { Remove(); }
  const std::string File;

private:
  void Remove() const {
    // SQLite keeps recent writes in the files beside the database. Leftovers of an older copy must
    // not be combined with a new one. It is no error if a file doesn't exist.
    for (const char* part : {"", "-wal", "-shm"}) std::filesystem::remove(File + part);
  }
};

// The server, and the players who send requests to it.
class Bench {
public:
  // Keeps a reference to `data`, which must therefore outlive this object. The store opens the
  // same file as the server, so that the benchmark can read what the server has written.
  Bench(const Server::Settings& settings, const Db::Data& data, int players)
      : data(data), players(players), store(settings.Data) {
    // Long enough that even a very slow response is measured instead of given up.
    http.TimeoutSeconds = 1000;
    // The server is constructed on the calling thread, whose processor time `clock` still stands
    // for at this point.
    Measure("the server's start", [&] { server = std::make_unique<Server::GameServer>(settings); });
    // The port is only known once the server exists, because the settings let the system choose
    // one.
    url = "http://127.0.0.1:" + std::to_string(server->Port());
  }

  // Runs the server while another thread calls `sendRequests`. The server gets the main thread, as in vyx_server,
  // because memory allocation is faster there.
  void Run(const std::function<void()>& sendRequests) {
    // Has to happen on this thread, before the other one starts. The sending thread reads this
    // clock to learn the server's processor time; its own clock would show the work of the
    // benchmark instead.
    pthread_getcpuclockid(pthread_self(), &clock);
    std::thread players([&] {
      sendRequests();
      // Makes Run return below, after which the thread can be joined.
      server->Stop();
    });
    server->Run();
    players.join();
  }

  // Sends the same request for several players, each the leader of a clan. The slowest response counts.
  void MeasureAction(const std::string& name, JsonView action, int times) {
    for (int i = 0; i < times; i++) {
      // With 200,000 players, this picks 79190, 158380, 37570, 116760 and 195950. It picks the
      // same ones for every action, which matters: "finish_mission" needs the battle that
      // "start_mission" began for the same player.
      int player = (i + 1) * 7919 * RealMembers % players;
      // Built before the clock starts, because it may read the account and play a whole battle.
      Engine::HttpRequest batch = BuildBatch(player, FillPlaceholders(Json(action), player));
      Measure(name, [&] { CheckResponse(player, *Fetch(batch)); });
    }
  }
  // Knows the names under which something was measured. A request that was only measured under a
  // description, such as "clans to join", doesn't count as its type of action.
  bool HasMeasured(const std::string& name) const {
    return std::ranges::count(slowest, name, &std::pair<std::string, Duration>::first) > 0;
  }
  void MeasurePage(const std::string& path) {
    Measure(path, [&] { Fetch({.Url = url + path}); });
  }
  // Moves the server's clock to the start of the next day, week or season.
  void SkipTime(int64_t period) {
    // The server's clock is ahead by all earlier skips, so the next boundary has to be computed
    // from there.
    int64_t now = Engine::Clock::UtcMilliseconds() + skippedTime;
    // Rounds up to whole hours, and always goes past the boundary by at most one hour. For a day,
    // 22:30 gives 1 + 1 = 2 hours, which leads to 00:30. Exactly at midnight, it gives 25 hours.
    int64_t hours = (period - now % period) / Hour + 1;
    skippedTime += hours * Hour;
    Fetch({.Url = url + "/fault?do=later&with=" + std::to_string(hours)});
  }

  // Measures the throughput while many players send the most common kind of batch at the same time.
  void MeasureThroughput() {
    // Each of the 16 clients has at most one batch under way and sends the next as soon as its
    // response has arrived.
    constexpr int clientCount = 16, batches = 5000, playerCount = 1000;
    struct Client {
      int Player;
      std::shared_ptr<const Engine::HttpCall> Call;
    };
    std::vector<Client> clients(clientCount);
    const double start = Now(), busyStart = BusySeconds();
    int sent = 0, received = 0;
    while (received < batches) {
      for (Client& client : clients) {
        if (client.Call) {
          if (!client.Call->IsDone) continue;
          CheckResponse(client.Player, *client.Call);
          client.Call = nullptr;
          received++;
        }
        // Everything is sent, so this client stays idle while the others wait for their last
        // responses.
        if (sent == batches) continue;
        // Spreads the players over the whole database: with 200,000 of them, it takes 0, 200, 400
        // and so on up to 199800. A player's turn comes again only after 1,000 batches. That
        // leaves time for the response, without which the player's request ID doesn't move on.
        client.Player = sent % playerCount * (players / playerCount);
        sent++;
        // As 1000 % 3 is 1, a player gets another team at each turn: player 0 gets 1, then 2, then
        // 0.
        Json action = Json::Object({{"type", "update_team"}, {"teamIndex", sent % 3}});
        client.Call = http.Start(BuildBatch(client.Player, std::move(action)));
      }
      http.Update();
    }
    // If 5,000 batches take 5 seconds, of which the server works for 4, this prints 1000 per
    // second, 80 % and 1250.
    double seconds = Now() - start, busySeconds = BusySeconds() - busyStart;
    std::printf("%.0f batches per second. The server was busy for %.0f %% of the time, so it could handle %.0f.\n",
                batches / seconds, 100 * busySeconds / seconds, batches / busySeconds);
  }

  void Report() const {
    std::printf("%-58s %9s %9s\n", "slowest response", "ms", "busy ms");
    for (const auto& [name, slowest] : slowest)
      std::printf("%-58s %9.1f %9.1f\n", name.c_str(), slowest.Total, slowest.Busy);
  }

private:
  struct Duration {
    double Total = 0;
    double Busy = 0;
  };

  static double Seconds(clockid_t clock) {
    timespec time{};
    clock_gettime(clock, &time);
    return double(time.tv_sec) + double(time.tv_nsec) / 1e9;
  }
  static double Now() { return Seconds(CLOCK_MONOTONIC); }
  // The processor time of the server's thread, no matter which thread asks.
  double BusySeconds() const { return Seconds(clock); }

  template <class Work>
  void Measure(const std::string& name, Work work) {
    double start = Now(), busyStart = BusySeconds();
    work();
    Duration duration{(Now() - start) * 1000, (BusySeconds() - busyStart) * 1000};
    // A list is searched instead of a map, so that the table keeps the order in which the names
    // were first measured.
    auto entry = std::ranges::find(slowest, name, &std::pair<std::string, Duration>::first);
    if (entry == slowest.end()) entry = slowest.insert(entry, {name, Duration()});
    entry->second.Total = std::max(entry->second.Total, duration.Total);
    entry->second.Busy = std::max(entry->second.Busy, duration.Busy);
  }

  Json FillPlaceholders(Json action, int player) {
    // Goes over a separate Json object, because the loop changes `action`.
    for (auto [name, value] : Json(action)) {
      // For player 79190, "@clan" is clan 7919, "@next" is clan 7920 and "@first" is P89191. As
      // the player is a clan's first member, the next two indexes belong to the same clan.
      if (value == Json("@clan")) action.Set(name, ClanKey(player / RealMembers));
      if (value == Json("@next")) action.Set(name, ClanKey(player / RealMembers + 1));
      if (value == Json("@first")) action.Set(name, "p/" + PlayerId(player + 1));
      if (value == Json("@second")) action.Set(name, "p/" + PlayerId(player + 2));
    }
    // Any text in "record" is only a marker here. It is replaced by the record of a battle that is
    // really played, together with the key computed from that same record.
    if (!action["record"].IsText()) return action;
    Battle::MissionRecordData record = WinBattle(player);
    action.Set("record", WriteRecord(record));
    action.Set("battleKey", Net::NetActions::MushBattle(record, data));
    return action;
  }

  // Plays the battle that the player has started, with different seeds until it is won.
  Battle::MissionRecordData WinBattle(int player) {
    // The server must have stored a started battle for this player. Without one, `value` throws,
    // so each action that finishes a battle has to follow the one that starts it.
    const Battle::BattleConditions conditions =
        Server::ReadAccount(store, PlayerKey(player))->StartedBattle.value().Conditions;
    Db::CustomSettings rules = conditions.SelectRules(data, /*user*/ nullptr);
    constexpr int maxAttempts = 100;
    for (int seed = 1; seed <= maxAttempts; seed++) {
      auto record = Battle::PlayAutomatically(conditions, data, rules, seed);
      // In events that count damage, it is almost impossible to defeat the enemy.
      if (Server::IsWon(record, rules) || rules.DamageCounter->Enabled) return record;
    }
    // Reached when none of the seeds 1 to 100 led to a record that can be sent.
    throw Error("Can't win the battle in " + conditions.Mission);
  }

  Engine::HttpRequest BuildBatch(int player, Json action) {
    // The database is only asked before a player's first batch. From then on, the benchmark counts
    // along by itself.
    if (!requestIds.contains(player)) requestIds[player] = Server::ReadAccount(store, PlayerKey(player))->NextRequestId;
    action.Set("id", 1);
    Json batch = Json::Object({{"key", PlayerKey(player)},
                               {"sessionKey", "session"},
                               {"requestId", requestIds[player]},
                               {"version", data.Version},
                               {"simulation", Battle::SimulationVersion}});
    batch.Set("actions", Json::List({std::move(action)}));
    // The signature covers exactly these bytes, so the same text has to be signed and sent.
    std::string text = batch.Write();
    return {.Url = url + "/api", .Form = {{"data", text}, {"sig", HmacSHA1::CreateToken(text, SigningKey)}}};
  }
  // Nothing else drives the client meanwhile, so this has to call Update until the response is
  // there.
  std::shared_ptr<const Engine::HttpCall> Fetch(const Engine::HttpRequest& request) {
    auto call = http.Start(request);
    while (!call->IsDone) http.Update();
    return call;
  }
  void CheckResponse(int player, const Engine::HttpCall& call) {
    // A batch can fail even with status 200, so the body is examined, too. Nothing catches the
    // exception: the benchmark ends at the first failure instead of reporting times of requests
    // that did nothing.
    if (call.Status != 200 || call.Body.find("\"START\"") != call.Body.npos)
      throw Error("The server didn't handle a batch: " + std::to_string(call.Status) + " " + call.Error +
                  call.Body.substr(0, 500));
    if (std::getenv("SHOW")) std::puts(call.Body.substr(call.Body.find("\"reactions\"")).substr(0, 150).c_str());
    // Only a batch that was handled uses up its number. The player's next batch needs the
    // following one.
    requestIds[player]++;
  }

  const Db::Data& data;
  const int players;
  Server::Store store;
  Engine::HttpClient http;
  std::unique_ptr<Server::GameServer> server;
  // Until Run sets it, this stands for the thread that asks, which is right while the constructor
  // starts the server.
  clockid_t clock = CLOCK_THREAD_CPUTIME_ID;
  std::string url;
  std::map<int, int> requestIds;
  int64_t skippedTime = 0;
  std::vector<std::pair<std::string, Duration>> slowest;
};

// The requests to measure first, in this order. All other types of actions follow, without parameters. "@clan" stands
// for the player's own clan, "@next" for another clan, and "@first" and "@second" for members of the player's clan.
constexpr auto Actions = R"([
  {"type": "user_info"}, {"type": "get_experiments"}, {"type": "refresh"}, {"type": "check_agreement"},
  {"type": "update_team", "teamIndex": 1}, {"type": "level_up_unit", "unitId": "Peasant1"},
  {"type": "update_profile", "userNick": "Somebody", "bodyId": "SummonerMale"},
  {"type": "get_user_details", "key": "p/P10007"}, {"type": "inbox", "deleteIds": [1, 2, 3]},
  {"type": "start_mission", "levelId": "l02_t01_pve02"},
  {"type": "finish_mission", "levelId": "l02_t01_pve02", "record": "won"},
  {"type": "get_pvp_candidate", "arena": "arena"}, {"type": "start_pvp_mission", "arena": "arena"},
  {"type": "finish_pvp_mission", "arena": "arena", "pvpMissionId": 1, "record": "won"},
  {"type": "start_unlocking_chest", "slotId": 0}, {"type": "open_chest", "slotId": 0, "pay": true},
  {"type": "start_sync_pvp_mission", "facebook": true}, {"type": "start_sync_pvp_mission"},
  {"type": "cancel_sync_pvp_mission"},
  {"type": "enter_live_ops_event", "eventId": "big_drum"}, {"type": "get_event_candidate", "eventId": "big_drum"},
  {"type": "start_event_mission", "eventId": "big_drum"},
  {"type": "finish_event_mission", "eventId": "big_drum", "record": "won"},
  {"type": "claim_live_ops_reward", "eventId": "big_drum"},
  {"type": "buy_coins", "amount": 30}, {"type": "claim_free_gems", "packageType": "FreeHCBundle"},
  {"type": "buy_shop_chest", "shopId": "ChestShop", "chestId": "FreeChestBronze", "amount": 1},
  {"type": "find_facebook_friends"}, {"type": "accept_invite", "inviter": "P10003"},
  {"type": "facebook_login", "accountId": "new", "accessToken": "token"}, {"type": "recover_account", "accountId": "P1"},
  {"type": "get_clan_info", "key": "@clan"}, {"type": "get_clan_info", "key": "@next"}, {"type": "get_clan_chat"},
  {"type": "send_clan_chat_message", "text": "Hello"}, {"type": "request_cards", "card": "Peasant1"},
  {"type": "donate_cards", "messageIndex": 1}, {"type": "edit_clan", "icon": "ClanFlag1", "description": "New"},
  {"type": "claim_clan_chest"}, {"type": "kick_from_clan", "kick": "@first", "reason": "INACTIVITY"},
  {"type": "assign_clan_role", "memberKey": "@second", "role": "Leader"}, {"type": "resign_clan_role"},
  {"type": "leave_clan"}, {"type": "create_clan", "name": "New ones", "icon": "ClanFlag1"}, {"type": "leave_clan"},
  {"type": "join_clan", "key": "@clan"}
])";

// Requests that make the server read many players' data.
constexpr auto ListRequests = R"({
  "sign in": {"type": "user_info"},
  "leaderboard of the arena": {"type": "get_leaderboard", "arena": "arena"},
  "leaderboard of a league": {"type": "get_leaderboard", "arena": "arena", "leaderboard": 2, "league": 3},
  "leaderboard of an event": {"type": "get_leaderboard", "event": "big_drum"},
  "leaderboard of clans": {"type": "get_leaderboard", "leaderboard": 3},
  "clan search, all": {"type": "find_clan", "query": ""},
  "clan search, one found": {"type": "find_clan", "query": "Clan 19999"},
  "clan search, none found": {"type": "find_clan", "query": "nobody"},
  "clans to join": {"type": "get_suggested_clans"},
  "own clan": {"type": "get_clan_info", "key": "@clan"}
})";

}  // namespace

int main(int count, char** arguments) {
  if (count == 2) ShowHelp(help, arguments[1]);
  std::optional<int> players = count > 3 ? ParseInt(arguments[3]) : 200'000;
  // MeasureThroughput spreads 1,000 players over the database. With fewer, the distance between
  // them would be 0 and all batches would come from player 0.
  if (count < 3 || count > 4 || !players || *players < 1000) {
    std::fputs(help, stderr);
    return 2;
  }
  // Port 0 lets the system choose a free port, so the benchmark doesn't collide with a server that
  // is already running.
  Server::Settings settings{
      .Port = 0, .Data = arguments[2], .World = arguments[1], .SigningKey = SigningKey, .Tools = "on"};
  auto data = Db::JSONDataFactory().Create(IOUtils::LoadText(settings.World));
  // An existing file is used as it is. PLAYERS isn't compared with it, so it has to be the number
  // with which the file was created.
  if (!std::filesystem::exists(settings.Data)) {
    // The store is closed at the end of this block, before the file is copied.
    Server::Store store(settings.Data);
    FillDatabase(store, *data, *players);
  }
  // Declared before the bench, so that it is destroyed after it, when neither the server nor the
  // bench's store uses the files any more.
  TemporaryCopy copy(settings.Data);
  settings.Data = copy.File;
  Bench bench(settings, *data, *players);
  // These requests read the data of many players. They take longest when the server first has to update that data, so
  // they are also measured right after the start, and after the start of a new day, week and season.
  const Json listRequests = Json::Parse(ListRequests);
  // `when` becomes part of the name, so each situation gets its own rows in the table.
  auto measureLists = [&](const std::string& when, int times) {
    for (auto [name, action] : listRequests) bench.MeasureAction(std::string(name) + when, action, times);
  };
  bench.Run([&] {
    // Has to be the very first step, because any other request might already make the server
    // update its data.
    measureLists(", first after a start", 1);
    measureLists("", 5);
    // Named after the type alone, so entries with the same type, such as both of "leave_clan",
    // share one row with the slowest of them.
    for (auto [unusedKey, action] : Json::Parse(Actions)) bench.MeasureAction(action["type"].Text(), action, 5);
    // All other types of actions, without parameters.
    for (const auto& [name, type] : Net::ActionType::All()) {
      if (!bench.HasMeasured(std::string(name)))
        bench.MeasureAction(std::string(name), Json::Object({{"type", name}}), 5);
    }
    bench.MeasurePage("/clanchatpolling?key=" + ClanKey(1));
    bench.MeasurePage("/world");
    bench.MeasureThroughput();
    // Comes last because the server's clock is only ever moved forward, and the requests above
    // expect the time at which it started.
    for (auto [name, period] : {std::pair("day", Day), {"week", Week}, {"season", Server::Season}}) {
      bench.SkipTime(period);
      measureLists(std::string(", first of a ") + name, 1);
    }
  });
  bench.Report();
  return 0;
}
