#include "server/game_server.h"

#include <chrono>
#include <filesystem>
#include <limits>
#include <sstream>

#include "base/date.h"
#include "base/digest.h"
#include "base/files.h"
#include "base/logging.h"
#include "base/text.h"
#include "common/experimentation.h"
#include "data/battle_rules.h"
#include "data/custom_settings.h"
#include "data/globals.h"
#include "data/shop_records.h"
#include "engine/system/clock.h"
#include "engine/system/data_folder.h"
#include "engine/system/gzip.h"
#include "server/battlefields.h"
#include "server/clans.h"
#include "server/leaderboard.h"
#include "server/pages.h"
#include "server/players.h"
#include "server/receipts.h"
#include "server/replays.h"
#include "server/request_log.h"
#include "server/trophies.h"

namespace Server {

namespace {

constexpr size_t MaxActions = 20;
// Non-standard HTTP status codes. The game usually shows an error message for them.
constexpr int UnknownPlayerStatus = 900, InvalidBatchStatus = 901, WrongSignatureStatus = 903;

WebResponse ErrorResponse(int status, const std::string& message) { return {.Status = status, .Body = message + "\n"}; }

WebResponse JsonResponse(const WebRequest& request, std::string text) {
  constexpr size_t maxUncompressedSize = 1000;
  WebResponse response{.Body = std::move(text), .Type = "application/json"};
  if (request.CanAcceptGzip && response.Body.size() > maxUncompressedSize) {
    response.Body = Engine::Compress(response.Body);
    response.IsGzipped = true;
  }
  return response;
}

std::string FieldOf(const WebRequest& request, const char* name) {
  auto found = request.Fields.find(name);
  return found == request.Fields.end() ? "" : found->second;
}

const FaultInjector::Fault* FindFault(const std::vector<FaultInjector::Fault>& faults, std::string_view name) {
  auto found = std::ranges::find(faults, name, &FaultInjector::Fault::Name);
  return found == faults.end() ? nullptr : &*found;
}

Json BuildReplyHeader(int responseId, const char* code, int64_t now) {
  return Json::Object({{"responseId", responseId}, {"responseCode", code}, {"time", FormatDate(now)}});
}

// Returns the sections of the profile, by name.
Json ProfileSections(const Account& account) {
  Json sections = WriteRecord(account.Profile);
  if (account.Consents.Empty()) return sections;
  // The game's defaults, for services that the player hasn't decided on.
  Json services = Json::Object({{"facebook", true}, {"appsflyer", true}, {"onesignal", false}});
  for (const auto& [service, isGranted] : account.Consents) services.Set(service, isGranted);
  sections.Set("privacypolicy", Json::Object({{"services", std::move(services)}}));
  return sections;
}

// Removes a member such as "property.soft" from the profile in a reply.
void RemoveProfileMember(Json& reply, const std::string& path) {
  size_t dot = path.find('.');
  if (dot == path.npos) return;
  std::string sectionName = path.substr(0, dot);
  // Only the members of the outermost object can be changed. So copy each level, change it, and put it back.
  Json updates(reply["updates"]), profile(updates["userProfile"]), section(profile[sectionName]);
  section.Remove(path.substr(dot + 1));
  profile.Set(sectionName, std::move(section));
  updates.Set("userProfile", std::move(profile));
  reply.Set("updates", std::move(updates));
}

// Simulates two faults: "strip" removes a member of the profile from the reply, and "missing" removes the responses to
// one type of action.
std::string CorruptResponse(std::string text, JsonView actions, const std::vector<FaultInjector::Fault>& faults) {
  auto stripFault = FindFault(faults, "strip"), missingFault = FindFault(faults, "missing");
  if (!stripFault && !missingFault) return text;
  Json reply = Json::Parse(text, "reply");
  if (missingFault) {
    Json reactions = Json::List();
    // The reply contains a reaction to each action, in the same order.
    for (size_t i = 0; i < actions.Size(); i++) {
      if (actions[i]["type"].Text() != missingFault->Action) reactions.Add(Json(reply["reactions"][i]));
    }
    reply.Set("reactions", std::move(reactions));
  }
  if (stripFault) RemoveProfileMember(reply, stripFault->Detail);
  return reply.Write();
}

// Changes the response to simulate a bad connection. See the list in fault_injector.cpp.
void SimulateNetworkFaults(WebResponse& response, const std::vector<FaultInjector::Fault>& faults) {
  if (auto fault = FindFault(faults, "delay"))
    response.Delay = std::chrono::milliseconds(std::atoi(fault->Detail.c_str()));
  if (FindFault(faults, "silence")) response.Delay = std::chrono::hours(24);  // The game gives up long before that.
  if (FindFault(faults, "hangup")) response.ShouldDisconnect = true;
  if (FindFault(faults, "html"))
    response = {.Body = "<html><body><h1>Please stand by</h1></body></html>", .Type = "text/html"};
  if (FindFault(faults, "cut")) response.Body = Engine::Compress(response.Body).substr(0, response.Body.size() / 2);
}

Json ParseBatch(const std::string& data) {
  Json batch = Json::Parse(data, "data");
  // The highest number isn't allowed, because the next batch needs a higher one.
  if (int id = batch["requestId"].Int(); id < 0 || id == std::numeric_limits<int>::max())
    throw JsonError("The requestId " + std::to_string(id) + " is out of range");
  if (batch["actions"].Size() > MaxActions)
    throw JsonError("The batch contains more than " + std::to_string(MaxActions) + " actions");
  // Int throws a JsonError if the value isn't an integer.
  if (!batch["simulation"].IsAbsent()) batch["simulation"].Int();
  for (auto [unusedKey, action] : batch["actions"]) action["id"].Int();
  return batch;
}

bool HasAction(JsonView batch, std::string_view type) {
  for (auto [unusedKey, action] : batch["actions"]) {
    if (action["type"].IsText() && action["type"].RawText() == type) return true;
  }
  return false;
}

// Returns whether the batch comes from a device that has signed in, or contains the sign-in request.
bool IsSessionValid(JsonView batch, const Account& account) {
  if (HasAction(batch, "user_info")) return true;
  return batch["sessionKey"].IsText() && batch["sessionKey"].RawText() == account.SessionKey;
}

// Throws an Error for invalid settings, so that the server doesn't start with them. Otherwise, only the players would
// notice the mistake.
void CheckSettings(const Settings& settings, const Db::Data& data) {
  auto check = [](bool isValid, const char* name, const std::string& value, const char* expected) {
    if (!isValid) throw Error("--" + std::string(name) + " \"" + value + "\" " + expected);
  };
  auto isFolder = [](const std::string& path) { return path.empty() || std::filesystem::is_directory(path); };
  check(isFolder(settings.Texts), "texts", settings.Texts, "isn't a folder");
  check(isFolder(settings.Pictures), "pictures", settings.Pictures, "isn't a folder");
  check(settings.FirstMission.empty() || data.Missions.Contains(settings.FirstMission), "firstMission",
        settings.FirstMission, "isn't a mission in the game database");
  check(settings.StoreKey.empty() || Receipt::IsStoreKey(settings.StoreKey), "storeKey", settings.StoreKey,
        "isn't a public key in Base64");
  check(settings.Strangers.empty() || settings.Strangers == "welcome", "strangers", settings.Strangers,
        "isn't valid: use \"welcome\" or omit it");
  check(settings.Replays.empty() || settings.Replays == "log", "replays", settings.Replays,
        "isn't valid: use \"log\" or omit it");
  check(settings.Tools.empty() || settings.Tools == "on", "tools", settings.Tools,
        "isn't valid: use \"on\" or omit it");
  std::istringstream features(settings.Features);
  for (std::string feature; std::getline(features, feature, ',');) {
    std::string name = feature.starts_with('-') ? feature.substr(1) : feature;
    bool isKnown = std::ranges::count(Experimentation::All, name) > 0;
    check(isKnown, "features", feature, "isn't a feature of this game");
  }
}

Json ReadList(const std::string& file) {
  return file.empty() ? Json::List() : Json::Parse(IOUtils::LoadText(file), file);
}

std::vector<PromoCode> ReadCodes(const std::string& file, const Db::Data& data) {
  std::vector<PromoCode> codes;
  ReadNested(file, TypeOf<std::vector<PromoCode>>(), &codes, ReadList(file), {.ShouldRejectUnknown = true});
  // Check all codes now. Otherwise, players would use up a faulty code before anybody noticed the mistake.
  for (const PromoCode& code : codes) {
    if (code.IsExpired) continue;
    auto fail = [&](const std::string& problem) { throw Error(file + ": the code \"" + code.Code + "\" " + problem); };
    if (!code.Reward.HasReward()) fail("has no reward. Add a \"reward\", or \"isOver\": true");
    Account account;  // Only used to find the cards that players can't get at the moment.
    StashUnknownCards(data, account, code.Reward);
    // Temporarily disabled cards are allowed: players get them as soon as they are enabled again.
    for (const auto& [card, copies] : account.StashedCards) {
      if (!data.Units.Contains(card)) fail("contains the card \"" + card + "\", which isn't in the game database");
    }
  }
  return codes;
}

// Does work that doesn't concern the player who sent the request. If it fails because of a bug in the server, the
// request is still handled. Otherwise, the next requests would fail, too, and nobody could play.
void RunForOthers(const std::string& description, const std::function<void()>& work) {
  try {
    work();
  } catch (const Store::Failure&) {
    throw;
  } catch (const Error& error) {
    LogServerError("Can't " + description + ": " + HideTexts(error.what()));
  }
}

}  // namespace

template <class Work>
auto GameServer::RetryAfterRecovery(Work work) {
  try {
    return work();
  } catch (const Store::Damage&) {
    store.Recover();
    return work();
  }
}

GameServer::GameServer(const Settings& settings)
    : settings(settings),
      store(settings.Data),
      world(settings.World, settings.DatabaseKey),
      packs(ReadList(settings.Packs)),
      news(ReadList(settings.News)),
      codes(ReadCodes(settings.Codes, *world.Data)),
      web(settings.Port) {
  CheckSettings(settings, *world.Data);
  if (settings.StoreKey.empty() && settings.Tools.empty() && IsDedicated())
    Dbg::Logging::Get("default").Info("No --storeKey: purchases with real money are disabled.");
  web.AcceptConnection = [this](const WebRequest& request, Connection& caller) {
    return request.Path == "/battle" && matches.AcceptConnection(FieldOf(request, "ticket"), caller);
  };
  RetryAfterRecovery([&] {
    ArchiveTokensAndPackages();
    RankScores(store, *world.Data, Now());
  });
  SetUpMatches();
  matches.OnWon = [this](const auto& winner, const auto& loser, const auto& arena) {
    matchResults.push_back({winner, loser, arena});
    try {
      RetryAfterRecovery([&] { ApplyMatchResults(); });
    } catch (const std::exception& error) {  // Retried with the next batch.
      LogServerError(std::string("Can't store the result of a real-time match, will try again: ") + error.what());
    }
  };
  web.HandleRequest = [this](const WebRequest& request) {
    LogRepetitions();
    // After status 500, the game restarts, and its actions are lost. After 503, it sends the batch again.
    constexpr int internalError = 500, temporaryError = 503;
    auto fail = [&](int status, const std::exception& error) {
      // Log only the first part of the path, because anybody can send any path.
      std::string pathStart = request.Path.substr(0, request.Path.find('/', 1));
      LogServerError(pathStart + ": " + HideTexts(error.what()));
      return ErrorResponse(status, status == temporaryError ? "Temporary error, see the server's log" : error.what());
    };
    try {
      return RetryAfterRecovery([&] { return HandleRequest(request); });
    } catch (const Store::Failure& error) {
      return fail(temporaryError, error);
    } catch (const std::system_error& error) {
      return fail(temporaryError, error);
    } catch (const std::bad_alloc& error) {
      return fail(temporaryError, error);
    } catch (const std::exception& error) {
      return fail(internalError, error);
    }
  };
}

// Stores what the server still needs after the next update of the game database: the tokens that games with the old
// version use to sign their battles, and the content of everything that players may have paid for before it was removed
// from the shop.
void GameServer::ArchiveTokensAndPackages() {
  const Db::Data& data = *world.Data;
  Store::Transaction transaction(store);
  store.Write("tokens", data.Version, Extensions::JoinToString(data.Tokens, ""));
  for (const auto& [platform, packages] : data.StorePackages) {
    for (const Db::StorePackage& package : packages) store.Write("package", package.ID, WriteRecord(package).Write());
  }
  for (auto [unusedKey, pack] : JsonView(packs)) {
    for (auto [platform, id] : pack["storeIds"]) {
      store.Write("pack", id.Text(), pack["reward"].Write());
      store.Write("pack chest", id.Text(), pack["chest"].IsText() ? pack["chest"].Text() : "");
    }
  }
  transaction.Commit();
}

// Sets the energy limits that MatchRelay uses to detect cheating. They are generous: they assume that everything that
// makes energy recharge faster is always active.
void GameServer::SetUpMatches() {
  const Db::Globals& globals = world.Data->Globals;
  Db::CustomSettings rules =
      world.Data->Utils.SelectBattleSettings(/*eventId*/ "", Db::Globals::FIRST_ARENA, /*mode*/ "Sync",
                                             /*missionId*/ "");
  float boost = rules.TimePhases ? std::max(rules.TimePhases->BoostCoef, 1.0f) : 1;
  matches.InitialEnergy = globals.EnergyMax;
  // Twice the usual recharge speed. The setting is per millisecond.
  matches.EnergyPerSecond = 2000 * globals.EnergyRechargeSpeedMs * boost;
  matches.PingInterval = globals.SyncPvpPingTimeout;
  matches.Replay = [this](const MatchRelay::PlayedMatch& match) { return ReplayMatch(*world.Data, match); };
  if (settings.Tools != "on") matches.MinBattleTime = RequestContext::MinVictoryTime;
}

int64_t GameServer::Now() { return Engine::Clock::UtcMilliseconds() + HoursSkipped() * Hour; }

// Returns how many hours tests have moved the server's clock forward (see "later" in fault_injector.cpp).
int64_t GameServer::HoursSkipped() { return std::atoll(store.Read("clock", "skipped").value_or("0").c_str()); }

// Returns the texts of a language. The response is empty if the game already has them, or if there are none.
WebResponse GameServer::HandleTextsRequest(const std::string& language, const std::string& hash) {
  bool isName = std::ranges::all_of(language, [](unsigned char c) { return std::isalpha(c); });
  if (settings.Texts.empty() || !isName) return {};
  for (const char* ending : {"", ".txt"}) {
    auto table = Engine::DataFolder(settings.Texts).Read("Texts_" + language + ending);
    if (table) return {.Body = MD5::Md5Sum(*table) == hash ? "" : *table};
  }
  return {};
}

WebResponse GameServer::HandleRequest(const WebRequest& request) {
  auto field = [&](const char* name) { return FieldOf(request, name); };
  if (request.Path == "/api") return HandleBatch(request);
  if (request.Path == "/world") return JsonResponse(request, world.Text);
  if (request.Path == "/localization") return HandleTextsRequest(field("lang"), field("hash"));
  if (request.Path == "/clanchatpolling") {
    auto clan = ReadClan(store, field("key"));
    return {.Body = std::to_string(clan ? ChatVersion(*clan, Now()) : 0)};
  }
  constexpr std::string_view imagePrefix = "/pictures/";
  if (request.Path.starts_with(imagePrefix)) {
    auto image = Engine::DataFolder(settings.Pictures).Read(request.Path.substr(imagePrefix.size()));
    // If no folder is set, this file is from the server's working directory, so it mustn't be sent.
    if (!image || settings.Pictures.empty()) return ErrorResponse(404, "There is no image " + request.Path);
    return {.Body = std::move(*image), .Type = request.Path.ends_with(".png") ? "image/png" : "image/jpeg"};
  }
  if (auto page = PageAt(request.Path, field("lang")))
    return {.Body = std::move(*page), .Type = "text/html; charset=utf-8"};
  if (request.Path == "/earned" || request.Path == "/fault") return HandleToolRequest(request);
  return ErrorResponse(404, "There is no page " + request.Path);
}

WebResponse GameServer::HandleToolRequest(const WebRequest& request) {
  if (settings.Tools != "on")
    return ErrorResponse(404, request.Path + " is only available if the server runs with --tools on");
  if (request.Path == "/fault") return {.Body = faultInjector.ChangeFaults(request.Fields)};
  // Advertisers use /earned to report gems that a player has earned through the offer wall.
  std::string player = FieldOf(request, "player");
  if (!store.Read("public", player)) return ErrorResponse(404, "There is no player " + player);
  int gems =
      std::atoi(store.Read("earned", player).value_or("0").c_str()) + std::atoi(FieldOf(request, "gems").c_str());
  store.Write("earned", player, std::to_string(gems));
  return {.Body = std::to_string(gems)};
}

// Throws an error if the disk is almost full. Otherwise, a script that creates new players all night would fill the
// disk, and then nobody could play.
static void CheckDiskSpace(const std::string& databaseFile) {
  constexpr uintmax_t minimumSpace = 1 << 30, growthFactor = 6;  // Accounts grow from 10 kB to 60 kB.
  std::error_code error;  // Set if the database isn't a file. The disk space doesn't matter then.
  uintmax_t freeSpace = std::filesystem::space(databaseFile, error).available;
  if (freeSpace < std::max(minimumSpace, growthFactor * std::filesystem::file_size(databaseFile, error)))
    throw Store::TemporaryFailure("Rejected a new player: the disk of " + databaseFile +
                                  " is almost full, and existing players may need the rest.");
}

// Creates an account. For players who have to start over, `reasonTextId` is the key of a message that explains why.
Account GameServer::RegisterPlayer(const std::string& reasonTextId) {
  if (IsDedicated()) CheckDiskSpace(settings.Data);
  Account account = NewAccount(*world.Data, store, Now());
  if (!reasonTextId.empty())
    PostToInbox(account, Now(), Usr::Data::InboxMessageTypes::PlainText, Json::Object({{"text", reasonTextId}}));
  return account;
}

std::optional<Account> GameServer::FindOrCreateAccount(const std::string& key, int requestId) {
  std::optional<Account> account;
  if (key == "new") {
    // Create an account even if the batch looks like a repetition, because new devices of the same model send the
    // same first batch.
    account = RegisterPlayer("");
    if (!settings.FirstMission.empty()) CompleteMissionsBefore(*world.Data, *account, settings.FirstMission);
    account->NextRequestId = requestId;
    return account;
  }
  account = ReadAccount(store, key);
  if (account) return account;

  // If the database was ever damaged, any account may be missing.
  bool wasAccountLost = store.Read("damaged player", key) || store.Read("server", "rescued");
  if (!wasAccountLost && settings.Strangers != "welcome") {
    LogRefusal(
        "Rejected a player: " + settings.Data +
        " has no account for them. If it is an older copy, use --strangers welcome to let such players start over.");
    return std::nullopt;
  }
  account = RegisterPlayer("STR_INBOX_ANEW");
  account->NextRequestId = requestId;
  return account;
}

// Returns the last reply again, for a game that didn't receive it and has resent its batch. This way, no action is
// carried out twice. Only the time is updated, because the game sets its clock by it.
std::string GameServer::RepeatLastReply(const Account& account) {
  std::string text = store.Read("reply", account.Key).value_or("");
  if (Engine::IsCompressed(text)) text = Engine::Decompress(text);  // Older servers stored it without compression.
  if (text.empty()) return text;
  Json reply = Json::Parse(text, "reply");
  reply.Set("time", FormatDate(Now()));
  return reply.Write();
}

WebResponse GameServer::HandleBatch(const WebRequest& request) {
  std::string data = FieldOf(request, "data");
  if (HmacSHA1::CreateToken(data, settings.SigningKey) != FieldOf(request, "sig")) {
    LogRefusal("Rejected a request: the game uses a different --signingKey than this server.");
    return ErrorResponse(WrongSignatureStatus, "The signature is wrong");
  }
  Json batch;
  try {
    batch = ParseBatch(data);
  } catch (const JsonError& error) {
    return ErrorResponse(InvalidBatchStatus, error.what());
  }

  std::vector<FaultInjector::Fault> faults = faultInjector.TakeFaults(batch["actions"]);
  if (auto fault = FindFault(faults, "status"))
    return ErrorResponse(std::atoi(fault->Detail.c_str()), "Simulated fault");
  if (auto fault = FindFault(faults, "world")) {
    world.OverrideVersion(fault->Detail);
    ArchiveTokensAndPackages();
  }
  // Moves the server's clock forward.
  if (auto fault = FindFault(faults, "later"))
    store.Write("clock", "skipped", std::to_string(HoursSkipped() + std::atoi(fault->Detail.c_str())));

  ApplyMatchResults();
  RunForOthers("update the clans", [&] { UpdateNextClans(store, *world.Data, Now()); });
  int requestId = batch["requestId"].Int();
  // Payments must survive even a power cut: once the game has this reply, the store considers the purchase complete.
  Store::Transaction transaction(store, /*mustReachDisk*/ HasAction(batch, "purchase"));
  std::optional<Account> account = FindOrCreateAccount(batch["key"].IsText() ? batch["key"].Text() : "", requestId);
  if (!account) return ErrorResponse(UnknownPlayerStatus, "There is no such player");

  std::string digest = MD5::Md5Sum(data);
  std::string reply;
  bool mustRestart = FindFault(faults, "start");  // A simulated fault.
  int expectedId = account->NextRequestId;
  // The game sends its last batch again if it hasn't received the reply.
  bool isRepeated = requestId == expectedId - 1 && digest == account->LastBatchDigest;
  if (isRepeated && !mustRestart) {
    reply = RepeatLastReply(*account);
  } else if (requestId != expectedId || !IsSessionValid(batch, *account) || mustRestart) {
    if (requestId == expectedId) account->NextRequestId++;  // The game expects a higher number after each reply.
    WriteAccount(store, *account);
    transaction.Commit();
    // "START" makes the game restart and sign in again, because it is out of sync with the server.
    return JsonResponse(request, BuildReplyHeader(expectedId, "START", Now()).Write());
  } else {
    reply = HandleActions(*account, batch, faults);
    account->NextRequestId = requestId + 1;
    account->LastBatchDigest = digest;
    WriteAccount(store, *account);
    store.Write("reply", account->Key, Engine::Compress(reply));
  }
  transaction.Commit();

  WebResponse response = JsonResponse(request, CorruptResponse(std::move(reply), batch["actions"], faults));
  SimulateNetworkFaults(response, faults);
  return response;
}

void GameServer::ConfigureContext(RequestContext& context) {
  context.StoreKey = settings.StoreKey;
  context.HasTools = settings.Tools == "on";
  context.ShouldAcceptAllResults = settings.Replays == "log";
  context.Packs = packs;
  context.News = news;
  context.Codes = codes;
  context.Features = settings.Features;
}

// Lets the player wait for an opponent, and returns the address that the game has to connect to.
std::string GameServer::FindMatch(RequestContext& context, const std::string& arena) {
  const std::string& playerKey = context.Account.Key;
  if (std::string reasonTextId = matches.CooldownReason(playerKey); !reasonTextId.empty())
    throw OutdatedRequest(reasonTextId);
  std::string battlefield = PickBattlefield(context);
  Usr::Data::UserInfo info = PublicInfo(context, context.Account);
  info.Key = "p/" + info.Id;  // The public key, because the opponent receives this info.
  Lib::DbDictionary<std::string, int> costs;
  for (const Usr::Data::CardInfo* card : context.User.CurrentTeam()) {
    if (card) costs.Set(card->Id, card->Cost());
  }
  std::string ticket = matches.Invite({playerKey, info, costs, context.Account.HasHalfHealthStun}, arena,
                                      {EnvironmentOf(*world.Data, battlefield), battlefield});
  // Return only a path, because the server doesn't know its public address.
  return "/battle?ticket=" + ticket;
}

std::string GameServer::HandleActions(Account& account, JsonView batch,
                                      const std::vector<FaultInjector::Fault>& faults) {
  Json previousSections = ProfileSections(account);
  RequestContext context(account, *world.Data, store, Now());
  ConfigureContext(context);
  if (JsonView version = batch["version"]; version.IsText() && version.Text() != world.Data->Version)
    context.OldWorldVersion = version.Text();
  if (JsonView version = batch["simulation"]; !version.IsAbsent()) context.SimulationVersion = version.Int();
  context.FindMatch = [&](const std::string& arena) { return FindMatch(context, arena); };
  context.CancelMatch = [&] { matches.Cancel(account.Key); };
  account.LastSeenAt = context.Now;
  context.Refresh();
  Json reactions = Json::List();
  context.ShouldSendAll = std::exchange(account.IsChangedByOthers, false);
  for (auto [unusedKey, action] : batch["actions"]) {
    std::string type = action["type"].IsText() ? action["type"].Text() : "";
    context.ShouldSendAll |= type == "user_info" || type == "refresh";
    auto refusal = FindFault(faults, "refuse");
    if (refusal && refusal->Action == type) {
      reactions.Add(Json::Object(
          {{"id", action["id"].Int()}, {"detail", Json::Object({{"status", "ERROR"}, {"message", refusal->Detail}})}}));
      continue;
    }
    reactions.Add(actionHandlers.HandleAction(context, action));
  }

  Json sections = ProfileSections(account);
  // This section is always sent, as a separate member of the updates.
  Json matchProfile(sections["matchProfile"]);
  sections.Remove("matchProfile");
  if (!context.ShouldSendAll) {
    Json changedSections = Json::Object();
    for (auto [name, section] : sections) {
      if (!(previousSections[name] == section)) changedSections.Set(name, Json(section));
    }
    sections = std::move(changedSections);
  }
  Json reply = BuildReplyHeader(batch["requestId"].Int(), "OK", context.Now);
  Json updates =
      Json::Object({{"worldVersion", world.Data->Version}, {"key", account.Key}, {"sessionKey", account.SessionKey}});
  updates.Set("userProfile", std::move(sections));
  updates.Set("matchProfile", std::move(matchProfile));
  reply.Set("updates", std::move(updates));
  reply.Set("reactions", std::move(reactions));
  return reply.Write();
}

// Applies the results of real-time matches to the accounts. Both players get the changes with their next batch. If the
// database can't be written at the moment, the remaining results stay in the queue for the next call.
void GameServer::ApplyMatchResults() {
  for (; !matchResults.empty(); matchResults.pop_front()) {
    RunForOthers("apply the result of a real-time match", [&] {
      const MatchResult& result = matchResults.front();
      Store::Transaction transaction(store);
      for (const std::string& key : {result.Winner, result.Loser}) {
        UpdateOtherAccount(store, key, [&](Account& account) {
          RequestContext context(account, *world.Data, store, Now());
          ConfigureContext(context);
          context.Refresh();  // First applies whatever is due, such as the start of a new season.
          Net::Api::FinishPvpMissionResponse ignored;
          FinishMatch(context, result.Arena, key == result.Winner, ignored);
          context.Refresh();
        });
      }
      transaction.Commit();
    });
  }
}

}  // namespace Server
