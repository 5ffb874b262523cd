#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "base/fields.h"

namespace App::Usr::Data {

// A summoner's appearance.
struct CustomizationConfig {
  std::string BodyId = "SummonerMale";
  Lib::DbDictionary<std::string, std::string> SpriteOptions;  // The item or colour for each body part.
  std::string ProfilePhotoUrl;
  FIELDS(Named("bodyTypeId", BodyId), Named("spriteOptions", SpriteOptions), Named("profilePhotoUrl", ProfilePhotoUrl))
  void AfterRead(JsonView json);

  // Returns the entry for `category` in SpriteOptions, or "" if there is none.
  std::string GetCustomSpriteId(std::string_view category) const;
};

// Another player's card.
struct PublicUnit {
  std::string Id;
  int Level = 0;
  std::vector<std::string> EquippedPerks;
  FIELDS(Named("prototypeId", Id), Required("level", Level), Required("equippedPerks", EquippedPerks))
};

// Public information about a player, such as an opponent, a clan member or somebody on a leaderboard.
struct UserInfo {
  std::string Key;  // Starts with "m/" for bots.
  std::string ClanKey;
  std::string Id;
  std::string Name;  // The id if the player has no name.
  bool IsOnline = false;
  bool Vip = false;
  int LastKnownLevel = 0;
  int TeamPower = 0;
  Lib::DbDictionary<std::string, int> LastKnownTrophies;  // By arena.
  Lib::DbDictionary<std::string, int> LeagueIndexes;
  CustomizationConfig Customization;
  std::vector<PublicUnit> Units;
  FIELDS(Named("key", Key), Named("clanKey", ClanKey), Named("id", Id), Named("nick", Name),
         Named("isActive", IsOnline), Named("vip", Vip), Required("level", LastKnownLevel),
         Named("teamPower", TeamPower), Required("trophies", LastKnownTrophies),
         Required("leagueIndexes", LeagueIndexes), Required("visual", Customization), Required("team", Units))
  void AfterRead(JsonView json);
};

inline bool IsBot(std::string_view playerKey) { return playerKey.starts_with("m/"); }

}  // namespace App::Usr::Data
