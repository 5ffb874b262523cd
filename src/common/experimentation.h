/*
 * Names the feature flags and holds the values received for them. Code asks Passes with one of the
 * constants, which looks the name up in Data. Until Data is filled, every flag counts as off.
 */
#pragma once

#include <string>
#include <string_view>

#include "base/dictionary.h"

namespace App {

// Feature flags, which the server sets for each player. The game requests all of them whenever it starts or restarts,
// and again when it returns from the background.
class Experimentation {
public:
  // The strings are the keys used in Data, so they have to match the server's spelling exactly. A
  // mistyped key causes no error; the flag just stays off. The constants can be renamed freely,
  // the strings can't. A new flag also has to be added to the list All below, or it won't be
  // requested.
  static constexpr std::string_view CheatEnabled = "cheat_enabled";
  static constexpr std::string_view AppInvites = "app_invites";
  static constexpr std::string_view FastFreeChest = "fast_free_chest";
  static constexpr std::string_view AutoPlay = "auto_play";
  static constexpr std::string_view ABEnergyPresets = "ab_energy_presets";
  static constexpr std::string_view RandomCards = "random_cards";
  // This flag and the next one are separate keys. Passes looks up just the name it is given, so
  // enabling one doesn't enable the other.
  static constexpr std::string_view SyncPvp = "sync_pvp";
  static constexpr std::string_view FacebookSyncPvp = "facebook_sync_pvp";
  static constexpr std::string_view SpritesFade = "sprites_fade";
  static constexpr std::string_view ShowTeamPower = "show_team_power";
  static constexpr std::string_view EnableHalfHealthStun = "enable_half_health_stun";
  static constexpr std::string_view RepeatableMissions = "repeatable_missions";
  static constexpr std::string_view InterstitialAds = "interstitial_ads";
  // The key spells "speedup" as one word, unlike the constant.
  static constexpr std::string_view ChestSpeedUpAds = "chest_speedup_ads";
  static constexpr std::string_view AnalyticsEssentialsOnly = "analytics_essentials_only";
  static constexpr std::string_view NewArenaList = "new_arena_list";
  static constexpr std::string_view ChooseAvatar = "choose_avatar";
  static constexpr std::string_view FreeShopStuffAds = "free_shop_stuff_ads";
  static constexpr std::string_view ClanChestEnabled = "clan_chest_enabled";
  static constexpr std::string_view PveDoubleCoinsAds = "pve_double_coins_ads";
  static constexpr std::string_view LiveOpsDoubleCoinsAds = "live_ops_double_coins_ads";
  static constexpr std::string_view IOSArEnabled = "ios_ar_enabled";
  // The key doesn't follow the constant's name: it has neither an underscore nor "enabled".
  static constexpr std::string_view GameCenterEnabled = "gamecenter";
  // The key is plural, while the constant is singular.
  static constexpr std::string_view ClanCardRequest = "clan_card_requests";
  static constexpr std::string_view LandingScreen = "landing_screen";
  static constexpr std::string_view AmazonAds = "amazon_ads";
  static constexpr std::string_view VisualHitEffects = "visual_hit_effects";
  static constexpr std::string_view RewardsOnMap = "rewards_on_map";
  // Phrased as a restriction, so a missing flag, which counts as false, means that nothing is
  // hidden.
  static constexpr std::string_view HideLiveOpsSkipButton = "hide_live_ops_skip_button";
  static constexpr std::string_view EventChestsInfo = "event_chests_info";
  static constexpr std::string_view DropChanceWindow = "drop_chance_window";
  static constexpr std::string_view LandingChapterInfo = "landing_chapter_info";
  static constexpr std::string_view MultiDecks = "multi_decks";
  static constexpr std::string_view VipSubscription = "vip_subscription";
  static constexpr std::string_view TrophyArena = "trophy_arena";

  // All flags that the game requests from the server.
  static constexpr std::string_view All[] = {
      CheatEnabled,
      AppInvites,
      FastFreeChest,
      AutoPlay,
      ABEnergyPresets,
      RandomCards,
      SyncPvp,
      FacebookSyncPvp,
      SpritesFade,
      ShowTeamPower,
      EnableHalfHealthStun,
      RepeatableMissions,
      InterstitialAds,
      ChestSpeedUpAds,
      AnalyticsEssentialsOnly,
      NewArenaList,
      ChooseAvatar,
      FreeShopStuffAds,
      ClanChestEnabled,
      PveDoubleCoinsAds,
      LiveOpsDoubleCoinsAds,
      IOSArEnabled,
      GameCenterEnabled,
      ClanCardRequest,
      LandingScreen,
      AmazonAds,
      VisualHitEffects,
      RewardsOnMap,
      HideLiveOpsSkipButton,
      EventChestsInfo,
      DropChanceWindow,
      LandingChapterInfo,
      MultiDecks,
      VipSubscription,
      TrophyArena,
  };

  // The flag needs an entry whose value is true; an entry with false gives the same result as no
  // entry.
  bool Passes(std::string_view feature) const;  // Returns false for flags that the server didn't send.

  // The keys are the strings above, not the names of the constants: "gamecenter", for example,
  // rather than "GameCenterEnabled".
  Lib::DbDictionary<std::string, bool> Data;  // The server's response.
};

}  // namespace App
