#pragma once

#include <map>
#include <memory>
#include <random>

#include "battle/scenario/replay.h"
#include "net/pvp_messages.h"
#include "server/web_server.h"

namespace Server {

// The server for real-time matches. It pairs players and relays each valid move to both of them, with the time in the
// battle at which it takes effect. The battle itself is simulated on their devices. If the devices disagree about the
// end or the winner, a replay decides.
class MatchRelay {
public:
  struct Player {
    // The secret key, which identifies the player to their own game. The opponent only gets the public key, Info.Key.
    std::string Key;
    App::Usr::Data::UserInfo Info;
    Lib::DbDictionary<std::string, int> Costs;  // The energy cost of each card in the team.
    bool HasHalfHealthStun = false;             // See Battle::BattleConditions.
  };

  // The maximum energy that a player can have at the start of a battle, and gain per second, without cheating. Cards
  // that would exceed this limit are rejected.
  double InitialEnergy = 1000;
  double EnergyPerSecond = 1000;
  int64_t PingInterval = 1000;  // How often each game sends a ping, in milliseconds.
  int64_t MinBattleTime = 0;    // In milliseconds. If a battle ends earlier, nobody wins.

  // Returns a ticket that lets the player connect once. The opponent is another player who is looking for a match in
  // the same arena.
  std::string Invite(Player player, const std::string& arena,
                     const App::Net::PvpServer::Data::SyncPvpBattle::MissionSetup& battlefield);
  void Cancel(const std::string& playerKey);  // Stops looking for an opponent. Has no effect once one has been found.
  // Returns why the player can't look for another opponent yet, for example because they left their last match before
  // it started. The result is a text key, or empty if the player can start now.
  std::string CooldownReason(const std::string& playerKey) const;

  struct PlayedMatch {
    const Player &First, &Second;
    const App::Net::PvpServer::Data::SyncPvpBattle& Battle;
    std::span<const Json> Uses;  // The messages about all cards that were used.
    int Duration = 0;            // How many milliseconds to replay. New moves only take effect after this time.
  };
  // Replays a match and returns its result, or nullopt if the match can't be replayed. Without this function, only the
  // devices' results count.
  std::function<std::optional<App::Battle::MatchResult>(const PlayedMatch&)> Replay;
  std::function<void(const std::string& winnerKey, const std::string& loserKey, const std::string& arena)> OnWon;

  bool AcceptConnection(const std::string& ticket, Connection& connection);

private:
  struct Seat;
  struct Match;

  void HandleMessage(const std::shared_ptr<Match>& match, size_t seat, const std::string& text);
  void HandleDisconnect(const std::shared_ptr<Match>& match, size_t seat);
  void ResolveMatch(Match& match);
  bool ResolveByReplay(Match& match);
  void EndWithWinner(Match& match, size_t winner, App::Net::PvpServer::Data::SyncPvpBattle::BattleState state);
  void PlayCard(Match& match, size_t seatIndex, JsonView payload);
  bool PayForCard(const Match& match, Seat& seat, const std::string& card);
  int64_t PingDelay(const Seat& seat) const;
  void UpdateDelay(Seat& seat) const;
  int64_t NextMoveTime(Match& match) const;
  struct Cooldown {
    int64_t Until = 0;
    const char* Reason = "";
    // The key of the match that the player is loading. The cooldown ends early when the player is ready for this match
    // or the opponent leaves it. Empty for cooldowns that never end early.
    std::string Match;
  };
  void CloseEarlierConnection(const std::string& playerKey);
  void StartCooldown(const std::string& playerKey, Cooldown cooldown);
  void EndCooldown(const std::string& playerKey, const Match& match);

  struct Invitation {
    Player User;
    std::string Arena;
    App::Net::PvpServer::Data::SyncPvpBattle::MissionSetup Battlefield;
  };
  std::map<std::string, Invitation> invitations;
  // Matches whose first player is waiting for an opponent, by arena.
  std::map<std::string, std::shared_ptr<Match>> waitingMatches;
  // The connections of all players who are waiting or fighting, by player key.
  std::map<std::string, Connection*> connections;
  std::map<std::string, Cooldown> cooldowns;  // By player key.
  std::mt19937 random{std::random_device()()};
};

}  // namespace Server
