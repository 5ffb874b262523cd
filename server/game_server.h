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
  std::string Data = "server.db";              // Everything that the server remembers.
  std::string World;                           // The file of the world document.
  std::string Texts;                           // The folder of the text tables
  std::string Pictures;                        // and that of the pictures.
  std::string SigningKey = "dev-signing-key";  // As the clients have them, both.
  std::string DatabaseKey;
  std::string StoreKey;      // The public key of the store that sells gems. Without it purchases wait there.
  std::string Packs;         // The file of what is offered to players now and then.
  std::string News;          // The file of what they are told.
  std::string Codes;         // The file of what they can type in for a present.
  std::string Features;      // Switched on beside the usual ones: "interstitial_ads,analytics_essentials_only".
  std::string FirstMission;  // With which new players begin: all before it is won. Empty is the very first one.
  // "welcome": who comes with a key that it doesn't know begins anew. Else they are turned away.
  std::string Strangers;
  // "on": for those who build and test the game. /fault, /earned and cheats work, a battle may be over in a moment, and
  // without a StoreKey whatever was bought counts as paid.
  std::string Tools;
  FIELDS(Port, Data, World, Texts, Pictures, SigningKey, DatabaseKey, StoreKey, Packs, News, Codes, Features,
         FirstMission, Strangers, Tools)
};

// The server's side of everything that the game asks for.
class GameServer {
public:
  explicit GameServer(const Settings& settings);

  int Port() const { return web.Port(); }
  void Run() { web.Run(); }
  void Stop() { web.Stop(); }  // From any thread.
  void StopOnSignals(std::initializer_list<int> signals) { web.StopOnSignals(signals); }

private:
  WebResponse HandleRequest(const WebRequest& request);
  WebResponse HandleBatch(const WebRequest& request);
  WebResponse HandleToolRequest(const WebRequest& request);
  Account RegisterPlayer(const std::string& why);
  bool IsDedicated() const { return settings.Port != 0; }  // Any will do for the game that brings its own server.
  void SetUpMatches();
  void ArchiveWorld();  // For those who still play by it, or have bought something in it, after the next update.
  WebResponse HandleTextsRequest(const std::string& language, const std::string& hash);
  int64_t Now();                                   // Unix milliseconds by the server's clock.
  int64_t HoursSkipped();                          // By which that clock is ahead, for tests.
  void ConfigureContext(RequestContext& context);  // With what this server has for everybody.
  std::string Play(Account& account, JsonView batch, const std::vector<FaultInjector::Fault>& faults);
  void ApplyMatchResults();
  template <class Work>
  auto RetryAfterRecovery(Work work);  // Once more when a damaged page is in the way.

  const Settings settings;
  Store store;
  World world;
  const Json packs, news;
  const std::vector<PromoCode> codes;
  ActionHandlers rules;
  const std::shared_ptr<PlayerCache> playerCache;
  FaultInjector faultInjector;
  MatchRelay matches;
  struct MatchResult {
    std::string Winner, Loser;  // By their keys.
    std::string Arena;
  };
  std::deque<MatchResult> matchResults;  // Which the players don't know yet.
  WebServer web;
};

}  // namespace Server
