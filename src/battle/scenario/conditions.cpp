/*
 * Turns stored battle conditions into the rules and the BattleConfig of a battle, and a user into
 * the player data that such conditions contain. SelectRules comes first, because Configure takes
 * its result.
 */
#include "battle/scenario/conditions.h"

#include "data/battle_rules.h"
#include "data/custom_settings.h"
#include "data/globals.h"
#include "data/user.h"

namespace App::Battle {

Db::CustomSettings BattleConditions::SelectRules(const Db::Data& data, const Usr::User* user) const {
  // In other battles the mission only lends its battlefield, so its name is withheld and its rules
  // don't apply.
  bool hasMissionRules = Mode == BattleModes::Pve || Arena == data.Globals.MapArena;
  return data.Utils.SelectBattleSettings(Event, Arena, NameOf(Mode), hasMissionRules ? Mission : "", user);
}

BattleConfig BattleConditions::Configure(const Db::Data& data, const Db::CustomSettings& rules, int seed) const {
  BattleConfig config(data, rules, seed, HasHalfHealthStun);
  const Db::Mission* mission = data.Missions.Find(Mission);
  const Db::MissionEnvSetup* battlefield = Battlefield ? &*Battlefield : nullptr;
  if (Mode == BattleModes::Pve) {
    config.InitScriptedBattle(Player, mission, battlefield);
  } else {
    // Checked before the optional is dereferenced in the next statement.
    if (!Opponent) throw BattleConfigException("A battle against another player needs an opponent");
    config.InitPvpBattle(Mode, Arena, Player, *Opponent, IsSecondPlayer, mission, battlefield);
  }
  if (!Event.empty()) config.MarkAsEventBattle(Event);
  return config;
}

Usr::Data::UserInfo DescribePlayer(const Usr::User& user) {
  Usr::Data::UserInfo info;
  info.Key = user.Profile.Key;
  info.Id = user.Profile.Id;
  info.Name = user.Profile.Name;
  info.LastKnownLevel = user.Profile.Level;
  info.TeamPower = user.TeamPower();
  info.Customization = user.Profile.Customization;
  for (const Usr::Data::CardInfo* card : user.CurrentTeam()) {
    // Empty team slots are null and are skipped, so Units can be shorter than the team.
    if (card) info.Units.push_back({card->Id, card->Level, card->EquippedPerks});
  }
  return info;
}

}  // namespace App::Battle
