#pragma once

#include "battle/scenario/conditions.h"
#include "data/profile.h"

namespace Server {

using namespace App;

// What the server needs to replay the most recently started battle.
struct StartedBattle {
  Battle::BattleConditions Conditions;
  std::string World;   // The version of the game database.
  int Simulation = 0;  // See Battle::SimulationVersion.
  int64_t Uptime = 0;  // How long the server had been running when the battle started, in milliseconds.
  FIELDS(Conditions, World, Simulation, Uptime)
};

// What the server stores about a player.
struct Account {
  // These fields identify the player, and make sure that each of their batches is handled only once.
  std::string Key;         // The secret key of the player. Whoever sends it is treated as this player.
  std::string SessionKey;  // Required in every batch except the one that signs in.
  int NextRequestId = 0;
  std::string LastBatchDigest;  // The digest of the last batch, used to recognise it if it is sent again.

  Usr::Data::UserProfile Profile;
  // True if something other than the player's own batches has changed the account, such as another player's batch or
  // the result of a real-time match. The next reply must then contain the whole profile.
  bool IsChangedByOthers = false;
  int64_t CreatedAt = 0;  // 0 for accounts from older servers.
  int64_t LastSeenAt = 0;
  Lib::DbDictionary<std::string, bool> Consents;
  Lib::DbDictionary<std::string, std::string> Logins;  // Ids of linked accounts, by service.
  std::string Inviter;                                 // The public id of the friend who has invited the player.
  int InvitedFriends = 0;

  std::string World;  // The version of the game database to which the account has been adapted.
  // Cards and card levels that the current game database doesn't contain. The player gets them back as soon as a later
  // version contains them.
  Usr::Data::OwnedCards StashedCards;
  int StashedLevel = 0;  // The player's own level, while it exceeds the current maximum.
  std::vector<Usr::Data::ChestSlot> StashedChests;

  // The last battle that has started, except for real-time matches: the id of a mission or live event, or "pvp" for the
  // arena. Empty once the game has reported its end. "any" in accounts from older servers, which didn't store it.
  std::string Battle = "any";
  int64_t BattleStartedAt = 0;
  std::optional<Server::StartedBattle> StartedBattle;  // Unset after the battle, and if an older server has started it.
  bool HasHalfHealthStun = false;  // The game was told to switch on Experimentation::EnableHalfHealthStun.
  int64_t LastToleratedAt = 0;     // When a result last counted although the replay contradicted it.
  // The next opponent in each arena or live event, and on the map.
  Lib::DbDictionary<std::string, Usr::Data::UserInfo> Candidates;
  Lib::DbDictionary<std::string, int64_t> CandidatesChosenAt;  // When these opponents were chosen.
  // The minimum card level of the next opponent, by arena or live event like Candidates. See BeginBattle.
  Lib::DbDictionary<std::string, double> LastTeamLevels;
  // The environments that PickBattlefield has chosen last, so that it can avoid them.
  std::vector<std::string> RecentBattlefields;
  int64_t PvpMissionId = 0;
  std::string ArenaFight;  // The arena of a battle whose result is still expected. Empty if there is none.
  std::string PvpMission;  // The mission on the map for which an opponent was chosen last.
  int ChestsWon = 0;
  int64_t LastSeason = 0;             // The arena season in which the account was last refreshed.
  std::vector<std::string> CampsWon;  // Camps that the player has won. Only the first victory brings all rewards.
  int QuestDay = 0;                   // The day of the current daily quests, counted since 1970.
  bool HasRequestedCards = false;     // True while the clan can still donate for the player's card request.
  int64_t CardsRequestedAt = 0;       // The time of the player's last card request.
  // The start of the last week in which RefreshClan checked the clan chest for this player.
  int64_t LastChestNotice = 0;
  int64_t LastClanUpdate = 0;  // The start of the week in which the clan was last refreshed for this player.
  // The source of the last reward that can be doubled by watching an ad: "pve_chest", "beat_them_up" or "shop".
  std::string DoublableRewardSource;
  int TrophiesInClan = 0;        // The player's trophies when the clan was last updated.
  int64_t LastSeasonNotice = 0;  // The last season whose end was announced to the player.
  int TicketsKept = 0;  // Bought tickets that are left from the last live event. They are valid in the next one.
  std::vector<int> UnclaimedGems;                          // Gems from the offer wall that haven't been claimed yet.
  bool HasChosenLook = false;                              // True once the player has saved their name or look.
  Lib::DbDictionary<std::string, int64_t> EventCooldowns;  // The time until which each live event can't start again.
  // Live events that have ended, but whose results wait until the player has finished a battle there.
  std::vector<std::string> PendingResults;

  FIELDS(Key, SessionKey, NextRequestId, Named("LastBatch", LastBatchDigest), Profile, IsChangedByOthers,
         Named("BeganAt", CreatedAt), Named("SeenAt", LastSeenAt), Consents, Logins, Inviter,
         Named("FriendsBrought", InvitedFriends), World, Named("CardsSetAside", StashedCards),
         Named("ChestsSetAside", StashedChests), Battle, Named("BattleBegan", BattleStartedAt), Candidates,
         Named("CandidatesCame", CandidatesChosenAt), Named("FoughtWith", LastTeamLevels), PvpMissionId, ArenaFight,
         PvpMission, ChestsWon, Named("Season", LastSeason), CampsWon, QuestDay, HasRequestedCards,
         Named("ToldOfClanChest", LastChestNotice), Named("ClanWeek", LastClanUpdate),
         Named("DoublableFrom", DoublableRewardSource), TrophiesInClan, Named("ToldOfSeason", LastSeasonNotice),
         TicketsKept, UnclaimedGems, HasChosenLook, Named("EventsLast", EventCooldowns),
         Named("ResultsToTell", PendingResults), Named("CardsAskedAt", CardsRequestedAt),
         Named("LevelSetAside", StashedLevel), Named("Battlefields", RecentBattlefields), StartedBattle,
         HasHalfHealthStun, LastToleratedAt)
};

}  // namespace Server
