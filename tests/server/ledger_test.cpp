#include "../ledger.h"

#include <fmt/format.h>

#include <regex>

#include "base/text.h"
#include "battle/scenario/replay.h"
#include "net/net_actions.h"
#include "running.h"
#include "server/players.h"
#include "server/request_context.h"

// Checks what players' actions cost and yield on the server. tests/server/ledger contains a sequence of actions, each
// followed by everything that it changes. They use the small game database ledger.json.

using namespace App;
using Server::RequestContext;

namespace {

// Members that are irrelevant to prices and rewards, or that can be derived from others.
constexpr std::string_view ignoredMembers[] = {"lastId",
                                               "booster",
                                               "seed",
                                               "candidate",
                                               "generatedEnemy",
                                               "environment",
                                               "envLength",
                                               "envMissionId",
                                               "missionTemplate",
                                               "pvpMissionId",
                                               "startTime",
                                               "startedAt",
                                               "lastStaminaTick",
                                               "cardOfferRefreshTimestamp",
                                               "Weekly",
                                               "doublableReward"};

// Turns lists into objects, whose keys are the items' IDs, texts or indexes. Removes ignored members, and values that
// are zero or empty.
Json Tidy(JsonView value) {
  constexpr std::string_view names[] = {"Id",     "id",         "typeId",  "questId", "missionId",
                                        "slotId", "effectType", "inboxId", "Slot",    "boosterType"};
  Json tidy = Json::Object();
  size_t index = 0;
  for (auto [name, item] : value) {
    std::string key(name);
    Json rest(item);
    if (value.IsList()) {
      key = std::to_string(index++);
      auto by = std::ranges::find_if(names, [&](std::string_view by) { return !item[by].IsAbsent(); });
      if (item.IsText()) {
        key = item.Text();
        rest = true;
      } else if (by != std::end(names)) {
        key = item[*by].Text();
        rest.Remove(*by);
      }
    }
    if (std::ranges::find(ignoredMembers, key) != std::end(ignoredMembers)) continue;
    if (item.IsObject() || item.IsList()) rest = Tidy(rest);
    bool isItem = value.IsList() && item.IsObject();
    bool isNothing = rest.IsObject() ? rest.Size() == 0
                                     : rest.IsNull() || rest == Json(0) || rest == Json(false) || rest == Json("");
    if (isItem || !isNothing) tidy.Set(key, std::move(rest));
  }
  return tidy;
}

// Summarises the differences between two states.
class ChangeDescription {
public:
  int64_t Now = 0;
  std::string Clan;  // The clan's key, which is different in each run.

  std::string Describe(JsonView before, JsonView after) const {
    std::vector<std::string> changes;
    Compare(before, after, "", changes);
    return Extensions::JoinToString(changes, ", ");
  }

private:
  static constexpr double SmallestTime = 1e9;  // Larger numbers are timestamps, because nobody has that many coins.

  void Compare(JsonView before, JsonView after, const std::string& path, std::vector<std::string>& changes) const {
    auto below = [&](std::string_view name) { return (path.empty() ? "" : path + ".") + std::string(name); };
    auto isTable = [](JsonView value) {  // True for objects that contain only flags and amounts.
      for (auto [name, item] : value) {
        if (!item.IsBool() && (!item.IsNumber() || item.Double() > SmallestTime)) return false;
      }
      return value.IsObject() && value.Size() > 0;
    };
    for (auto [name, old] : before) {
      if (!after[name].IsAbsent()) continue;
      if (isTable(old)) Compare(old, {}, below(name), changes);
      else
        changes.push_back(below(name) +
                          (old.IsNumber() && old.Double() < SmallestTime ? Difference(old, Json(0)) : " gone"));
    }
    for (auto [name, value] : after) {
      JsonView old = before[name];
      if (value == old) continue;
      if (!value.IsObject()) {
        changes.push_back(below(name) + Difference(old, value));
      } else if (old.IsObject() || isTable(value)) {
        Compare(old, value, below(name), changes);
      } else {
        std::string parts = Describe({}, value);
        changes.push_back(below(name) + (parts.empty() ? "" : " (" + parts + ")"));
      }
    }
  }

  std::string Difference(JsonView old, JsonView value) const {
    if (value.IsBool()) return "";
    if (value.IsText()) {
      if (auto date = ParseDate(value.RawText())) return When(*date);
      return value.RawText() == Clan ? " @clan" : " " + value.Write();
    }
    if (value.Double() > SmallestTime * 100) return When(value.Long());
    if (value.Double() > SmallestTime) return When(value.Long() * 1000);
    return fmt::format(" {:+}", value.Double() - (old.IsNumber() ? old.Double() : 0));
  }

  // Returns a time relative to `Now`, such as " in 2 d 3 h".
  std::string When(int64_t time) const {
    std::string text;
    int64_t left = std::abs(time - Now);
    for (auto [unit, length] : {std::pair(" d", Day), {" h", Hour}, {" min", Minute}, {" s", Minute / 60}}) {
      if (left >= length) text += " " + std::to_string(left / length) + unit;
      left %= length;
    }
    return text.empty() ? " now" : time < Now ? text + " ago" : " in" + text;
  }
};

// Executes the actions of the ledger, each as a separate batch.
class Story {
public:
  Story() {
    Json document = Json::Parse(IOUtils::LoadText(SOURCE_DIR "/tests/server/ledger.json"), "ledger.json");
    news = Json(document["News"]);
    packs = Json(document["Packs"]);
    TypeOf<std::vector<Server::PromoCode>>().Read(&codes, document["Codes"], {});
    for (auto [id, reward] : document["FormerPacks"]) store.Write("pack", id, reward.Write());
    // Add a quest that can't be completed, but counts everything that quests can count.
    Json quests(document["Quests"]), tasks = Json::List();
    for (std::string_view type : EnumNames(Db::TaskType()))
      tasks.Add(Json::Object({{"Type", type}, {"Count", 1'000'000}}));
    Json diary = Json::Object({{"Id", "diary"}, {"QuestType", "Static"}});
    diary.Set("Tasks", std::move(tasks));
    quests.Set("diary", std::move(diary));
    document.Set("Quests", std::move(quests));
    data = Db::JSONDataFactory().Create(document.Write());
  }

  // Executes a line of the ledger and returns what it changes: "ann is new", "ann later 23" (hours), "ann earned 9"
  // (gems from advertisers), or the name of an action with its parameters.
  std::string Play(const std::string& line) {
    std::smatch words;
    if (!std::regex_match(line, words, std::regex(R"((\w+) (\w+) ?(.*))"))) return "? Expected a player and an action";
    std::string name = words[1], what = words[2], how = words[3];
    if (!players.contains(name)) {
      Server::Account fresh = Server::NewAccount(*data, store, describer.Now);
      Server::WriteAccount(store, fresh);
      players[name] = fresh.Key;
      if (what != "is") {  // Only the line with "is" shows how players start.
        UpdatePlayer(name, [](RequestContext& context) { context.Refresh(); });
        Changes(name);
      }
    }
    std::string answer;
    if (what == "earned") {
      store.Write("earned", Server::ReadAccount(store, players[name])->Profile.Id, how);
    } else if (what == "is" || what == "later") {
      if (what == "later") describer.Now += std::llround(std::stod(how) * Hour);
      UpdatePlayer(name, [](RequestContext& context) { context.Refresh(); });
    } else {
      answer = Ask(name, what, Json::Parse(how.empty() ? "{}" : how, line));
    }
    std::string changes = Changes(name);
    return answer + (answer.empty() || changes.empty() ? "" : "\n") + changes;
  }

private:
  template <class Work>
  void UpdatePlayer(const std::string& name, Work work) {
    Server::Account account = *Server::ReadAccount(store, players[name]);
    RequestContext context(account, *data, store, describer.Now);
    context.Random.seed(1);
    context.News = news;
    context.Packs = packs;
    context.Codes = codes;
    work(context);
    Server::WriteAccount(store, account);
  }

  std::string Ask(const std::string& name, const std::string& type, Json action) {
    action.Set("type", type);
    action.Set("id", 1);
    Prepare(action, name);
    Json answer;
    UpdatePlayer(name, [&](RequestContext& context) {
      context.SimulationVersion = Battle::SimulationVersion;
      context.HasTools = type == "purchase";  // Otherwise, the purchase would need a real store's signature.
      if (action["record"].IsText()) SignRecord(context, action);
      context.Refresh();
      answer = Json(rules.HandleAction(context, action)["detail"]);
      EXPECT_EQ(context.Account.LastToleratedAt, 0);  // The server's replay has confirmed the battle.
    });
    if (answer["missed"].IsText()) return answer["missed"].Text();
    if (answer["status"] == Json("ERROR")) return "refused: " + answer["message"].Text();
    answer.Remove("status");
    std::string changes = describer.Describe({}, Tidy(answer));
    return changes.empty() ? "" : "answer: " + changes;
  }

  // Replaces "@ben" with the key by which other players refer to ben, and "@clan" with the key of the players' clan.
  // Also sets "deleteIds" to the IDs of the messages that the action names.
  void Prepare(Json& action, const std::string& player) {
    for (auto [name, value] : Json(action)) {
      if (!value.IsText() || !value.RawText().starts_with('@')) continue;
      std::string who = value.Text().substr(1);
      if (who == "clan") action.Set(name, describer.Clan);
      else action.Set(name, "p/" + Server::ReadAccount(store, players.at(who))->Profile.Id);
    }
    if (action["purchaseData"].IsObject()) action.Set("purchaseData", action["purchaseData"].Write());
    Json opened = Json::List();
    for (const auto& [id, message] : messageNames[player]) {
      if (action["message"] == Json(message)) opened.Add(id);
    }
    action.Set("deleteIds", std::move(opened));
  }

  // Wins the battle that has started. The player only has ants, and the opponent has no cards, because quests also
  // count spells and dead units.
  Battle::MissionRecordData WinBattle(RequestContext& context) const {
    Battle::BattleConditions& conditions = context.Account.StartedBattle->Conditions;
    if (conditions.Opponent) conditions.Opponent->Units.clear();
    std::erase_if(conditions.Player.Units, [](const auto& card) { return card.Id != "ant"; });
    auto record = Battle::PlayAutomatically(conditions, *data, conditions.SelectRules(*data, &context.User), 1);
    context.Account.BattleStartedAt -= record.Events.back().Time;
    return record;
  }

  // Creates and signs the record of a battle from a string: "won", "lost", or a description of what should count, such
  // as "ant killed bee, bee died, played fire, damage 20, won". The server doesn't replay battles with a description,
  // as if it had been updated since they began.
  void SignRecord(RequestContext& context, Json& action) {
    using enum Battle::MissionRecordEventTypes;
    using enum Battle::CombatSide;
    Battle::MissionRecordData record;
    std::string story = action["record"].Text();
    if (story == "won" && context.Account.StartedBattle) record = WinBattle(context);
    else if (story != "lost") context.Account.StartedBattle.reset();
    if (!record.Events.empty()) story.clear();
    std::smatch parts;
    for (std::string rest = story, event; !rest.empty();) {
      size_t comma = std::min(rest.find(", "), rest.size());
      event = rest.substr(0, comma);
      rest.erase(0, comma + 2);
      auto is = [&](const char* words) { return std::regex_match(event, parts, std::regex(words)); };
      if (is("won|lost")) record.Events.push_back({.EventType = PlayerDeath, .Side = event == "won" ? Enemy : Player});
      else if (is("(\\w+) died")) record.Events.push_back({.EventType = UnitDeath, .Side = Enemy, .Value = parts[1]});
      else if (is("played (\\w+)")) record.Events.push_back({.EventType = CardUsed, .Value = parts[1]});
      else if (is("damage (\\d+)"))
        record.Events.push_back({.EventType = HealthDamage, .Side = Enemy, .Value = parts[1]});
      else if (is("(\\w+) killed (our )?(\\w+)"))
        record.Events.insert(record.Events.end(),
                             {{.EventType = UnitDeath, .Side = parts[2].matched ? Player : Enemy, .Value = parts[3]},
                              {.EventType = UnitKilledUnit, .Value = parts[1], .Value2 = parts[3]}});
      else if (is("at once")) context.Account.BattleStartedAt += Minute;
    }
    context.Account.BattleStartedAt -= Minute;
    action.Set("record", WriteRecord(record));
    action.Set("battleKey", Net::NetActions::MushBattle(record, *data));
  }

  // Returns the changes of all players since the last call.
  std::string Changes(const std::string& actor) {
    std::string text;
    for (const auto& [name, key] : players) {
      Server::Account account = *Server::ReadAccount(store, key);
      if (!account.Profile.ClanKey.empty()) describer.Clan = account.Profile.ClanKey;
      Json all = Json::Object();
      for (auto [section, members] : WriteRecord(account.Profile)) {
        if (section != "analyticsdata") all.Merge(members);
      }
      Json messages = Json::Object();
      for (auto [id, message] : all["messages"]) {
        Json content(message["payload"]);
        content.Set("type", Json(message["type"]));
        messages.Set(NameMessage(name, std::string(id), content), content);
      }
      all.Set("messages", std::move(messages));
      Json opponents = Json::Object();  // The venues for which the next opponent has been chosen.
      for (const auto& [venue, opponent] : account.Candidates) opponents.Set(venue, true);
      all.Set("opponents", std::move(opponents));
      Json counts = Json::Object(), quests = Json::List();
      for (auto [none, quest] : all["progress"]) {
        if (quest["questId"] != Json("diary")) {
          quests.Add(Json(quest));
          continue;
        }
        for (size_t i = 0; i < quest["progress"].Size(); i++)
          counts.Set(NameOf(Db::TaskType(i)), Json(quest["progress"][i]));
      }
      all.Set("progress", std::move(quests));
      auto addChanges = [&](std::string_view title, std::map<std::string, Json>& known, const Json& fresh) {
        std::string changes = describer.Describe(known[name], fresh);
        known[name] = fresh;
        if (changes.empty()) return;
        if (!text.empty()) text += "\n";
        text += (name == actor ? "" : name + ": ") + std::string(title) + changes;
      };
      addChanges("", accounts, Tidy(all));
      addChanges("counts ", diaries, Tidy(counts));
    }
    return text;
  }

  // Names messages after their content, so that an additional message doesn't change the names of the others.
  std::string NameMessage(const std::string& player, const std::string& id, JsonView message) {
    std::string& name = messageNames[player][id];
    if (!name.empty()) return name;
    std::string about = "type " + message["type"].Text();
    for (const char* member : {"text", "key", "eventId", "clanMsgType"}) {
      if (message[member].IsText()) about = message[member].Text();
    }
    auto isTaken = [&](const auto& other) { return other.second == name; };
    for (int number = 1; name.empty() || std::ranges::count_if(messageNames[player], isTaken) > 1; number++)
      name = about + (number > 1 ? " " + std::to_string(number) : "");
    return name;
  }

  Folder folder;
  Server::Store store{folder.Path / "ledger.db"};
  Server::Store::Transaction transaction{store};  // Never committed, so nothing has to be written to the disk.
  std::unique_ptr<const Db::Data> data;
  Json news, packs;
  std::vector<Server::PromoCode> codes;
  Server::ActionHandlers rules;
  // In the first week of an arena season.
  ChangeDescription describer{.Now = 28 * 700 * Day + 5 * Day + 10 * Hour};
  std::map<std::string, std::string> players;  // The keys of the players, by name.
  std::map<std::string, Json> accounts, diaries;
  // The names of each player's messages, by id.
  std::map<std::string, std::map<std::string, std::string>> messageNames;
};

}  // namespace

TEST(Ledger, MatchesRecordedResults) {
  Story story;
  CheckLedger(SOURCE_DIR "/tests/server/ledger", BINARY_DIR "/server_ledger",
              [&](const std::string& line) { return story.Play(line); });
}
