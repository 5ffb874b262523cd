#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "base/fields.h"

namespace App::Db {

// What a player must have achieved to unlock a feature.
struct Requirement {
  int Level = 0;
  std::vector<std::string> Missions;
};

// The game's balance settings. The initial values are the defaults for settings that are missing from the world
// document. Booleans are true if the setting is 1. Times are in seconds, unless their names end in Ms (milliseconds) or
// a comment gives another unit.
class Globals {
public:
  static constexpr std::string_view FirstMissionId = "l01_t01_pve01";
  static constexpr std::string_view EVENT = "Event";  // The arena for live events.
  static constexpr std::string_view FIRST_ARENA = "arena";
  static constexpr std::string_view TROPHY_ARENA = "trophyArena";
  static constexpr std::string_view SummonerMale = "SummonerMale";
  static constexpr std::string_view SummonerFemale = "SummonerFemale";
  static constexpr std::string_view StoreUrl = "market://details?id=app.vyx";

  Globals() = default;
  explicit Globals(const Lib::DbDictionary<std::string, std::string>& settings);

  // Required settings. These functions throw an Error if the setting is missing.
  int MaxSummonerLevel() const { return Required("SummonerMaxLevel"); }
  int SCCostForPvpRefresh() const { return Required("PVPExchanceOpponentSCCost"); }
  float MinionBaseMovemementSpeed() const { return float(Required("MinionBaseMovementSpeed")); }

  int GetMaxUnitLevel(std::string_view rarity) const;

  // Return the setting with this key, or `fallback` if it is missing or has the wrong type. Any setting that can be
  // parsed as a number is treated as one, so GetStr returns `fallback` for it.
  int GetInt(std::string_view key, int fallback) const;  // Truncates: 2.9 becomes 2.
  float GetFloat(std::string_view key, float fallback) const;
  std::string GetStr(std::string_view key, std::string_view fallback) const;
  Requirement CreateRequirement(std::string_view key) const;  // A number is a level, a string is a mission id.

  // When each feature is unlocked.
  Requirement ShopLockedLevelOrMission;  // Not used: the shop is always open.
  Requirement PartyLockedLevelOrMission;
  Requirement ClanLockedLevelOrMission;
  Requirement ArenaLockedLevelOrMission;
  Requirement EventsLockedLevelOrMission;
  Requirement SummonerSkinsLockedLevelOrMission;
  Requirement QuestsLockedLevelOrMission;

  // Statuses and spells.
  float BerserkFactor = 0.5f;
  float SlowFactor = 0.3f;
  float HasteFactor = 0.25f;
  float DecayPercent = 0.05f;
  float DecayTick = 2;
  float FearMovementCoef = 2;
  int PoisonTickMs = 1000;
  float PoisonHealthPercent = 0.05f;
  bool SpellDamageOnPlayers = false;
  int AuraTickMs = 1000;
  int KnockbackDurationPerDistance = 50;  // Milliseconds, like the next two.
  int KnockbackBaseDuration = 75;
  int KnockbackImmunityPeriod = 2000;
  float FeatherWeightCoef = 2;
  float FrozenExtraDamageCoef = 1.3f;
  int FrozenTickMs = 1000;
  float FrozenHealthPercent = 0.05f;
  int HurricaneTier2DazeDurationMs = 3000;
  int HurricaneDurationMs = 3000;
  float HurricaneSpeed = 0.005f;
  bool PerfectTargetting = true;
  bool UseStunAnimationForDazed = true;

  // Damage factors between unit types.
  float TankOnFighterCoef = 1;
  float TankOnRangerCoef = 1;
  float FighterOnTankCoef = 1;
  float FighterOnRangerCoef = 1;
  float RangerOnTankCoef = 1;
  float RangerOnFighterCoef = 1;

  // Time limits, and the meteor storm that ends long battles.
  int PvpEnrageTimer = 180000;  // Milliseconds.
  float EnragedBonusDamageCoef = 3;
  float MeteorPowerCoef = 1;
  int MeteorFrequency = 2;
  float MeteorInitialRateCoef = 1;
  float MeteorMaxRateCoef = 2;
  float MeteorTimeUntilMaxRate = 120;
  int SpeedUpBeginTime = 30000;
  float SpeedUpCoef = 0.00833f;
  float SpeedUpMaxCoef = 2;
  int PvpBattleDurationLimitSec = 1200;

  // Energy and AI opponents.
  int EnergyMax = 10;
  float EnergyRechargeSpeedMs = 0.001f;  // Energy per millisecond.
  int InitialEnergyAmount = 10;
  float EnergyRechargeSilverBonus = 1;
  float EnergyRechargeGoldenBonus = 1;
  float EnergyRechargeRegularBonus = 1;
  int BaseAISlowdown = 3000;  // Milliseconds.
  bool UseGen2AI = true;
  int AITeamPowerStep = 1000;
  int SyncPvpPingTimeout = 1000;  // Milliseconds.

  // The shop, ads and the map.
  std::string FreeChestId = "FreeChestBronze";
  std::string FreeCoinsId = "free_coins";
  std::string FreeAndroidGemsId = "vyx_android_free";
  std::string FreeIOSGemsId = "vyx_IOS_free";
  std::string FreeAmazonGemsId = "vyx_Amazon_free";
  int DoubleRewardMultiplicator_PveChest = 5;
  int ShowInterstitialEachXMission = 5;
  std::string VideoAdsEnabler = "l01_t01_pvp04";
  std::string AssetBundlesCheck = "l01_t01_pvp04";
  std::string MapArena = "Map";

  // Clans.
  int ClanMemberLimit = 30;
  int ClanCost = 20;
  int ClanEditCost = 5;
  int ClanEpicCardRequestDuration = 86400;
  int DailyDonationResetTimer = 86400;

  // Not used by the game or its server.
  int PVPRetryCost = 1;
  int PVPRevengeCost = 1;
  bool IsPveDoubleCoinsAds = true;
  int PartyGeneratorLeagueUnlockBonus = 2;
  float PartyGeneratorTeamPowerCoef = 1;
  std::string EventImage = "RobotRelease.jpg";
  std::string InviteImageA;
  std::string InviteImageB;
  std::string PlatformSubscriptionFlag = "_vip_";

  FIELDS(ShopLockedLevelOrMission, PartyLockedLevelOrMission, ClanLockedLevelOrMission, ArenaLockedLevelOrMission,
         EventsLockedLevelOrMission, SummonerSkinsLockedLevelOrMission, QuestsLockedLevelOrMission, BerserkFactor,
         SlowFactor, HasteFactor, DecayPercent, DecayTick, FearMovementCoef, PoisonTickMs, PoisonHealthPercent,
         SpellDamageOnPlayers, AuraTickMs, KnockbackDurationPerDistance, KnockbackBaseDuration, KnockbackImmunityPeriod,
         FeatherWeightCoef, FrozenExtraDamageCoef, FrozenTickMs, FrozenHealthPercent, HurricaneTier2DazeDurationMs,
         HurricaneDurationMs, HurricaneSpeed, PerfectTargetting, UseStunAnimationForDazed, TankOnFighterCoef,
         TankOnRangerCoef, FighterOnTankCoef, FighterOnRangerCoef, RangerOnTankCoef, RangerOnFighterCoef,
         PvpEnrageTimer, EnragedBonusDamageCoef, MeteorPowerCoef, MeteorFrequency, MeteorInitialRateCoef,
         MeteorMaxRateCoef, MeteorTimeUntilMaxRate, SpeedUpBeginTime, SpeedUpCoef, SpeedUpMaxCoef,
         PvpBattleDurationLimitSec, EnergyMax, EnergyRechargeSpeedMs, InitialEnergyAmount, EnergyRechargeSilverBonus,
         EnergyRechargeGoldenBonus, EnergyRechargeRegularBonus, BaseAISlowdown, UseGen2AI, AITeamPowerStep,
         SyncPvpPingTimeout, FreeChestId, Named("FreeSCBundleId", FreeCoinsId),
         Named("FreeHCBundleIdAndroid", FreeAndroidGemsId), Named("FreeHCBundleIdIOS", FreeIOSGemsId),
         Named("FreeHCBundleIdAmazon", FreeAmazonGemsId), DoubleRewardMultiplicator_PveChest,
         ShowInterstitialEachXMission, VideoAdsEnabler, AssetBundlesCheck, MapArena,
         Named("clanMemberLimit", ClanMemberLimit), ClanCost, ClanEditCost, ClanEpicCardRequestDuration,
         DailyDonationResetTimer, PVPRetryCost, PVPRevengeCost, Named("PveDoubleCoinsAds", IsPveDoubleCoinsAds),
         PartyGeneratorLeagueUnlockBonus, PartyGeneratorTeamPowerCoef, EventImage, InviteImageA, InviteImageB,
         PlatformSubscriptionFlag)

private:
  int Required(std::string_view key) const;

  Lib::DbDictionary<std::string, float> numValues;
  Lib::DbDictionary<std::string, std::string> strValues;
};

}  // namespace App::Db
