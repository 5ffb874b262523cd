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
  int64_t Uptime = 0;  // The server's uptime when the battle started, in milliseconds.
  FIELDS(Conditions, World, Simulation, Uptime)
};

// What the server stores about a player.
struct Account {
  // These fields identify the player and ensure that each batch is handled only once.
  std::string Key;         // The player's secret key, which gives access to the account.
  std::string SessionKey;  // Required in every batch except the one that signs in.
  int NextRequestId = 0;
  std::string LastBatchDigest;  // The digest of the last batch, used to detect when it is sent again.

  Usr::Data::UserProfile Profile;
  // True if the account was changed by something other than the player's own batches, such as another player's batch or
  // the result of a real-time match. The next reply must then contain the whole profile.
  bool IsChangedByOthers = false;
  int64_t CreatedAt = 0;  // 0 for accounts from older servers.
  int64_t LastSeenAt = 0;
  Lib::DbDictionary<std::string, bool> Consents;
  Lib::DbDictionary<std::string, std::string> Logins;  // IDs of linked accounts, by service.
  std::string Inviter;                                 // The public ID of the friend who invited the player.
  int InvitedFriends = 0;

  std::string World;  // The game database version that the account was last migrated to.
  // Cards that the current game database lacks, and card levels above its maximum. They are restored as soon as a later
  // version supports them.
  Usr::Data::OwnedCards StashedCards;
  int StashedLevel = 0;  // The player's earned level if it exceeds the current maximum, otherwise 0.
  std::vector<Usr::Data::ChestSlot> StashedChests;

  // The most recently started battle, except for real-time matches: the ID of a mission or live event, or "pvp" for the
  // arena. Empty once the game has reported its end. "any" for accounts from older servers, which didn't store it.
  std::string Battle = "any";
  int64_t BattleStartedAt = 0;
  std::optional<Server::StartedBattle> StartedBattle;  // Unset after the battle, or if an older server started it.
  bool HasHalfHealthStun = false;  // True if the game was told to enable Experimentation::EnableHalfHealthStun.
  int64_t LastToleratedAt = 0;     // When a result was last accepted even though the replay contradicted it.
  // The next opponent, by venue.
  Lib::DbDictionary<std::string, Usr::Data::UserInfo> Candidates;
  Lib::DbDictionary<std::string, int64_t> CandidatesChosenAt;  // When each candidate was chosen.
  // The minimum card level to assume for the player when choosing the next opponent, by venue. See BeginBattle.
  Lib::DbDictionary<std::string, double> LastTeamLevels;
  // The environments most recently chosen by PickBattlefield, so that it can avoid them.
  std::vector<std::string> RecentBattlefields;
  int64_t PvpMissionId = 0;
  std::string ArenaFight;  // The arena of the battle whose result is pending, or empty.
  std::string PvpMission;  // The map mission that an opponent was last chosen for.
  int ChestsWon = 0;
  int64_t LastSeason = 0;             // The arena season in which the account was last refreshed.
  std::vector<std::string> CampsWon;  // Camps that the player has won. Only the first victory gives the full reward.
  int QuestDay = 0;                   // The day of the current daily quests, in days since 1970.
  bool HasRequestedCards = false;     // True while the player's card request in the clan is open.
  int64_t CardsRequestedAt = 0;
  // The start of the last week in which RefreshClan checked whether the player can open the clan chest.
  int64_t LastChestNotice = 0;
  int64_t LastClanUpdate = 0;  // The start of the week in which the clan was last refreshed for this player.
  // The source of the last reward that can be doubled by watching an ad: "pve_chest", "beat_them_up" or "shop".
  std::string DoublableRewardSource;
  int TrophiesInClan = 0;        // The player's trophies when the clan was last updated.
  int64_t LastSeasonNotice = 0;  // The last season whose end was announced to the player.
  int TicketsKept = 0;  // Purchased tickets left over from the last live event. They are valid in the next one.
  std::vector<int> UnclaimedGems;                          // Gems from the offer wall that haven't been claimed yet.
  bool HasChosenLook = false;                              // True once the player has saved their name or look.
  Lib::DbDictionary<std::string, int64_t> EventCooldowns;  // When each live event can start again.
  // Live events that ended while the player was fighting in them. Their results are sent once that battle is over.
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
