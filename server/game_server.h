#pragma once

#include <deque>

#include "server/fault_injector.h"
#include "server/match_relay.h"
#include "server/request_context.h"
#include "server/store.h"
#include "server/web_server.h"
#include "server/world.h"

namespace Server {

struct Settings {
  int Port = 8503;
  std::string Data = "server.db";  // The database file.
  std::string World;               // The file that contains the world document.
  std::string Texts;               // The folder with the text tables.
  std::string Pictures;            // The folder with the images.
  // Clients sign their requests with this key. They need the same SigningKey and DatabaseKey as the server.
  std::string SigningKey = "dev-signing-key";
  std::string DatabaseKey;
  // The public key of the store that sells gems. Without it, the server refuses purchases, and they stay pending in the
  // store until a server accepts them. If Tools is "on", purchases are accepted without this key.
  std::string StoreKey;
  std::string Packs;  // The file with the special offers that players get now and then.
  std::string News;   // The file with the news for players.
  std::string Codes;  // The file with the promo codes.
  // Features to enable in addition to the default ones, such as "interstitial_ads,analytics_essentials_only". A "-"
  // before a name disables a feature.
  std::string Features;
  // New players start with this mission, as if they had won all missions before it. Empty for the first one.
  std::string FirstMission;
  // "welcome" to let players with an unknown key start over. Otherwise they are rejected, unless the server may have
  // lost their account because its database was damaged.
  std::string Strangers;
  // "log" to accept the results of all battles, and only log those that the replay contradicts. Implied by Tools.
  std::string Replays;
  // "on" for developers and testers. Enables, for example, /fault, /earned, cheats and very short battles. Without a
  // StoreKey, purchases don't need the store's signature.
  std::string Tools;
  FIELDS(Port, Data, World, Texts, Pictures, SigningKey, DatabaseKey, StoreKey, Packs, News, Codes, Features,
         FirstMission, Strangers, Replays, Tools)
};

// The game server. It handles all requests from the game, and connects the players of real-time matches.
class GameServer {
public:
  explicit GameServer(const Settings& settings);

  int Port() const { return web.Port(); }
  void Run() { web.Run(); }
  void Stop() { web.Stop(); }  // Can be called from any thread.
  void StopOnSignals(std::initializer_list<int> signals) { web.StopOnSignals(signals); }

private:
  WebResponse HandleRequest(const WebRequest& request);
  WebResponse HandleBatch(const WebRequest& request);
  WebResponse HandleToolRequest(const WebRequest& request);
  Account RegisterPlayer(const std::string& reasonTextId);
  // Returns the player's account. Creates it for new players, and for those who have to start over. Returns nullopt if
  // the player is rejected.
  std::optional<Account> FindOrCreateAccount(const std::string& key, int requestId);
  std::string RepeatLastReply(const Account& account);
  // Returns false if the game started this server for its own use. Such a server listens on any free port.
  bool IsDedicated() const { return settings.Port != 0; }
  void SetUpMatches();
  // Stores the tokens and the products of the current game database. They are still needed after its next update, for
  // players who still use this version or have bought something in it.
  void ArchiveTokensAndPackages();
  WebResponse HandleTextsRequest(const std::string& language, const std::string& hash);
  int64_t Now();                                   // The time of the server's clock, in Unix milliseconds.
  int64_t HoursSkipped();                          // How many hours tests have moved the server's clock forward.
  void ConfigureContext(RequestContext& context);  // Sets everything that is the same for all players.
  std::string FindMatch(RequestContext& context, const std::string& arena);
  std::string HandleActions(Account& account, JsonView batch, const std::vector<FaultInjector::Fault>& faults);
  void ApplyMatchResults();
  template <class Work>
  auto RetryAfterRecovery(Work work);  // If the database is damaged, recovers it and calls `work` again.

  const Settings settings;
  Store store;
  World world;
  const Json packs, news;
  const std::vector<PromoCode> codes;
  ActionHandlers actionHandlers;
  FaultInjector faultInjector;
  MatchRelay matches;
  struct MatchResult {
    std::string Winner, Loser;  // The account keys of the two players.
    std::string Arena;
  };
  std::deque<MatchResult> matchResults;  // Results that haven't been applied to the accounts yet.
  WebServer web;
};

}  // namespace Server
