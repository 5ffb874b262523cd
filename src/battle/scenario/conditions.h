#pragma once

#include <optional>
#include <string>

#include "battle/sim/battle_config.h"
#include "data/battle_record.h"
#include "data/mission_records.h"

namespace App::Usr {
class User;
}

namespace App::Battle {

// Everything that determines a battle, except for its seed and the cards that are played. The game uses the conditions
// to configure its battles. The server stores them when a battle starts, so that it can replay the battle later.
struct BattleConditions {
  BattleModes Mode = BattleModes::Pve;
  // In Pve mode, the mission that defines the enemy. In duels on the map, the mission that the duel belongs to. In all
  // other battles, the mission whose battlefield is used. The mission's league always determines an AI opponent's
  // initial energy.
  std::string Mission;
  std::optional<Db::MissionEnvSetup> Battlefield;
  std::string Arena;  // "Map", "arena" or "Event". Empty for campaign missions.
  std::string Event;  // The live event that the battle belongs to, if any.
  Usr::Data::UserInfo Player;
  std::optional<Usr::Data::UserInfo> Opponent;  // Unset in Pve mode.
  bool IsSecondPlayer = false;     // True for the second player of a real-time match, who is the summoner on the right.
  bool HasHalfHealthStun = false;  // Units are stunned when their health falls below half.
  FIELDS(Mode, Mission, Battlefield, Arena, Event, Player, Opponent, IsSecondPlayer, HasHalfHealthStun)

  // Returns the rules of the battle. In live events with hunters, they depend on the rewards that `user` has claimed.
  Db::CustomSettings SelectRules(const Db::Data& data, const Usr::User* user) const;
  // Throws an error if the game database lacks something that the battle needs.
  BattleConfig Configure(const Db::Data& data, const Db::CustomSettings& rules, int seed) const;
};

// Returns the player's data for a battle, including the current team.
Usr::Data::UserInfo DescribePlayer(const Usr::User& user);

}  // namespace App::Battle
