#pragma once

#include <string>
#include <string_view>

#include "ui/ui_config.h"

// The game's configuration for the UI framework: what happens when a scene is entered or left, and the names of scenes,
// windows and stored data.
namespace App::Ui::KvUiConfig {

Lib::Ui::UiConfig Create();  // Includes the shared images and materials from Prefabs/Ui/UiResources.

namespace Scene {
inline constexpr auto Intro = "Intro", Game = "Game", GameRandomDeck = "GameRandomDeck", Map = "MapScene",
                      Loading = "Loading", Restart = "Restart", DownloadAssets = "DownloadAssetsScene",
                      ResTest = "ResTest";
}

namespace Transition {
inline constexpr auto FadeInFadeOut = "FadeInFadeOut", LoadingWithSplash = "LoadingWithSplash",
                      LoadingTransparent = "LoadingTransparent";
}

namespace Window {
inline constexpr auto LoadingWindow = "LoadingWindow", MessageWindow = "MessageWindow",
                      InboxMessageWindow = "InboxMessageWindow", ArenaWindow = "NewArenaWindow",
                      WinLoseWindow = "WinLoseWindow", LeagueIntroWindow = "LeagueIntroWindow",
                      QuitWindow = "QuitWindow", ShopOfferConfirmWindow = "ShopOfferConfirmWindow",
                      OnboardingRewardWindow = "OnboardingRewardWindow", TutV2Hint = "TutV2Hint",
                      PlayerProfileWindow = "PlayerProfileWindow", TutorialNarrator = "TutorialNarrator",
                      TutorialNarratorDown = "TutorialNarratorDown", LoseWindow = "LoseWindow",
                      NewHeroLevelUpWindow = "NewHeroLevelUpWindow",
                      NewSummonerLevelUpWindow = "NewSummonerLevelUpWindow", ConfirmationWindow = "ConfirmationWindow",
                      PromoRewardWindow = "PromoRewardWindow", ShopWatchAdWindow = "ShopWatchAdWindow",
                      EventInfoWindow = "EventInfoWindow", BeatThemUpEventWindow = "BeatThemUpWindow",
                      SoloEventWindow = "SoloEventWindow", EventIntroductionWindow = "EventIntroductionWindow",
                      TrophyExchangeWindow = "TrophyExchangeWindow", GiftMessageWindow = "GiftMessageWindow",
                      ShopBuyConfirmWindow = "ShopBuyConfirmWindow", ShopCoinsConfirmWindow = "ShopCoinsConfirmWindow",
                      ShopGemsThxWindow = "ShopGemsThxWindow", FinishLeagueRewardWindow = "FinishLeagueRewardWindow",
                      PlayerNameWindow = "PlayerNameWindow", FacebookLoginWindow = "FacebookLoginWindow",
                      RateAppWindow = "RateAppWindow", RateAppQuestionWindow = "RateAppQuestionWindow",
                      CardInfoWindow = "CardInfoWindow", UserDetailsWindow = "UserDetailsWindow",
                      CustomisationWindow = "CustomisationWindow", SyncPvpMatchmakerWindow = "SyncPvpMatchmakerWindow",
                      NotEnoughResourcesWindow = "NotEnoughResourcesWindow", QuestionWindow = "QuestionWindow",
                      QuestsLandingWindow = "QuestsLandingWindow", ChestDropsWindow = "ChestDropsWindow",
                      LeaderboardWindow = "LeaderboardWindow", ChapterLockedWindow = "ChapterLockedWindow",
                      LeagueTransitionWindow = "LeagueTransitionWindow", LeagueWindow = "LeagueWindow",
                      ChestRewardWindow = "ChestRewardWindow", HeroEvolutionWindow = "HeroEvolutionWindow",
                      TestVideoAdWindow = "TestVideoAdWindow",
                      ExternalAccountChooseProfileWindow = "ExternalAccountChooseProfileWindow",
                      ClanDonationWindow = "ClanDonationWindow", BeatEmUpRewardWindow = "BeatEmUpRewardWindow",
                      EventLeaderboardRewardWindow = "EventLeaderboardRewardWindow",
                      ClanChestMessageWindow = "ClanChestMessageWindow",
                      ShopSpecialDealWindow = "NewShopSpecialDealWindow",
                      AccountRecoveryWindow = "AccountRecoveryWindow", EulaWindow = "EulaWindow",
                      WinEndlessWindow = "EndlessRewardWindow", FacebookSyncInfoWindow = "FacebookSyncInfoWindow",
                      ChooseAvatarWindow = "ChooseAvatarWindow", ArenaMessageWindow = "ArenaMessageWindow",
                      ClanInfoWindow = "ClanInfoWindow", ClanPasswordWindow = "ClanPasswordWindow",
                      KickMemberWindow = "KickMemberWindow", ClanMessageWindow = "ClanMessageWindow",
                      ClanLockedWindow = "ClanLockedWindow", EventLeaderboardWindow = "EventLeaderboardWindow",
                      EventLeaderboardWindow2 = "EventLeaderboardWindow2", ChapterInfoWindow = "ChapterInfoWindow",
                      WebViewWindow = "WebViewWindow", GDPRWindow = "GDPRWindow",
                      DungeonLootWindow = "DungeonLootWindow", ConsentSettingsWindow = "ConsentSettingsWindow",
                      PushNotificationWindow = "PushNotificationWindow", HunterWindow = "HunterWindow",
                      HunterResultWindow = "HunterResultWindow", VipSubscriptionWindow = "VipSubscriptionWindow",
                      EmailSupportWindow = "EmailSupportWindow";

// Return the names of windows that have two variants. The game database determines which variant is used.
std::string VersusWindow();
std::string PostBattleWindow();
}  // namespace Window

// Keys for data that screens store: permanently in the settings, or in PersistentData until another screen reads it.
namespace DataKey {
inline constexpr auto LeagueReward = "LeagueReward", ChestData = "ChestData",
                      SelectedBattleParams = "SelectedBattleParams", PvpMissionId = "PvpMissionId",
                      ReinitBattle = "ReinitBattle", Locale = "Locale", IsLocaleSupported = "IsLocaleSupported",
                      SeenQuests = "seenQuests", SeenChangeName = "SeenChangeName", UnitIntros = "unit_intros",
                      SeenInboxMsg = "seenInboxMsg", SeenEventMsg = "seenEventMsg", NewUnits = "NewUnits",
                      SeenHeroDescription = "SeenHeroDescription", NewArenaChestIndex = "NewArenaChestIndex",
                      FinishMissionResp = "FinishMissionResp", PlayerStatusData = "PlayerStatusData",
                      BattlesPlayedCount = "BattlesPlayedCount", ShowInterstitial = "ShowInterstitial",
                      SeenSyncPvpInfo = "SeenSyncPvpInfo", LastAnimFinshedChapter = "LastAnimFinshedChapter",
                      GdprAgreed = "GdprAgreed", Gdpr2Agreed = "Gdpr2Agreed", GdprAgreedTimestamp = "GdprTimestamp",
                      GdprServerTimestamp = "GdprServerTimestamp", Offerwall = "Offerwall";
}

}  // namespace App::Ui::KvUiConfig

// Functions that return to the lobby or start downloading additional content. They don't change the scene if another
// one is already being loaded.
namespace App::Ui::SceneUtils {

using Lib::Ui::LoadSceneParam;

void LoadSceneWithSplash(std::string sectionId, bool skipFade);
void LoadSceneTransparent(std::string sectionId, std::string closeWindowId, bool skipFade);
void LoadSceneTransparentWithWindow(std::string sectionId, std::string closeWindowId, bool skipFade,
                                    LoadSceneParam::WindowToOpen windowToOpen);
void LoadSceneSplashWithWindow(std::string sectionId, std::string closeWindowId, bool skipFade,
                               LoadSceneParam::WindowToOpen windowToOpen);
void LoadAssetBundlesDownload();

}  // namespace App::Ui::SceneUtils
