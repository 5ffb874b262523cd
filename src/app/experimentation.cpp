/*
 * Lists the names of the game's experiments and tells whether a given one is switched on. The list
 * is fixed at compile time, while the answers come from Data, which is looked up afresh at each
 * question. The two are independent: Passes doesn't consult the list, so a name outside it gets
 * whatever answer Data holds.
 */
#include "app/experimentation.h"

namespace App {

std::span<const std::string_view> Experimentation::Experiments() {
  // The array must be static because the returned span only points to it. An ordinary local array
  // would be gone once the function returned, and the span would dangle.
  static constexpr std::string_view all[] = {CheatEnabled,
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
                                             TrophyArena};
  return all;
}

bool Experimentation::Passes(std::string_view experiment) const {
  // Find gives a pointer, so an experiment without an answer (null) differs from one answered
  // false, yet both come out as false here. An empty name isn't looked up and also gives false.
  const bool* answer = experiment.empty() ? nullptr : Data.Find(experiment);
  return answer && *answer;
}

}  // namespace App
