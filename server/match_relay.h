#pragma once

#include <map>
#include <memory>
#include <random>

#include "net/pvp_messages.h"
#include "server/web_server.h"

namespace Server {

// The battle server of real-time matches. It brings two players together and tells both of every move at what time of
// the battle it counts; the battle itself runs on their devices.
class MatchRelay {
public:
  struct Player {
    std::string Key;  // By which only they recognise themselves.
    App::Usr::Data::UserInfo Info;
    Lib::DbDictionary<std::string, int> Costs;  // The energy that each card of their team takes.
  };

  // More energy than anybody ever has in an honest battle: at its beginning, and by each second.
  double InitialEnergy = 1000;
  double EnergyPerSecond = 1000;
  int64_t PingInterval = 1000;  // Of both games, in milliseconds.
  int64_t MinBattleTime = 0;    // In milliseconds. What ends sooner was no battle, and nobody has won.

  // The ticket with which this player may call, once. They meet somebody who looks for a match in the same arena.
  std::string Invite(Player player, const std::string& arena,
                     const App::Net::PvpServer::Data::SyncPvpBattle::MissionSetup& place);
  void Cancel(const std::string& playerKey);  // While nobody has come yet.
  // Nothing came of their last match, so nobody else has to wait for them yet. The key of the text that tells them why;
  // empty when they may look for an opponent.
  std::string CooldownReason(const std::string& playerKey) const;

  std::function<void(const std::string& winnerKey, const std::string& loserKey, const std::string& arena)> Won;

  bool AcceptConnection(const std::string& ticket, Connection& caller);

private:
  struct Seat;
  struct Match;

  void HandleMessage(const std::shared_ptr<Match>& match, size_t seat, const std::string& text);
  void Leave(const std::shared_ptr<Match>& match, size_t seat);
  void ResolveMatch(Match& match);
  bool Pay(const Match& match, Seat& seat, const std::string& card);
  int64_t PingDelay(const Seat& seat) const;
  void UpdateDelay(Seat& seat) const;
  int64_t NextMoveTime(Match& match) const;
  struct Cooldown {
    int64_t Until = 0;
    const char* Reason = "";
    std::string Match;  // Which has yet to begin. Only that one ends it early.
  };
  void EndLastMatch(const std::string& playerKey);
  void StartCooldown(const std::string& playerKey, Cooldown rest);
  void EndCooldown(const std::string& playerKey, const Match& match);

  struct Invitation {
    Player User;
    std::string Arena;
    App::Net::PvpServer::Data::SyncPvpBattle::MissionSetup Battlefield;
  };
  std::map<std::string, Invitation> invitations;
  std::map<std::string, std::shared_ptr<Match>> open;  // By arena: the first player waits for the second.
  std::map<std::string, Connection*> connections;      // Of those who wait or fight, by their keys.
  std::map<std::string, Cooldown> cooldowns;           // By the players' keys.
  std::mt19937 random{std::random_device()()};
};

}  // namespace Server
