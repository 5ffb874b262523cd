#pragma once

#include "data/profile.h"

namespace Server {

using namespace App;

// All that the server knows of one player.
struct Account {
  // How the talk with the player's device goes.
  std::string Key;         // Whoever has it is this player.
  std::string SessionKey;  // Has to come with every batch but the one that signs in.
  int NextRequestId = 0;
  std::string LastBatchDigest;  // Its digest, by which a repeat is known.

  Usr::Data::UserProfile Profile;
  bool IsChangedByOthers = false;  // Since the player's last batch, so that the whole profile has to go out.
  int64_t CreatedAt = 0;           // Older accounts didn't say.
  int64_t LastSeenAt = 0;
  Lib::DbDictionary<std::string, bool> Consents;
  Lib::DbDictionary<std::string, std::string> Logins;  // Ids of other accounts, by kind.
  std::string Inviter;                                 // The public id of the friend who brought them.
  int FriendsBrought = 0;

  std::string World;                   // The version of the game database at their last batch.
  Usr::Data::OwnedCards StashedCards;  // Those that it doesn't know, and levels of others. They come back with it.
  int StashedLevel = 0;                // The player's own, if it's above the top.
  std::vector<Usr::Data::ChestSlot> StashedChests;

  // Battles under way.
  std::string Battle = "any";  // A mission, a live event or "pvp", until its end is told. Older accounts didn't say.
  int64_t BattleBegan = 0;
  Lib::DbDictionary<std::string, Usr::Data::UserInfo> Candidates;  // The next opponent in each arena...
  Lib::DbDictionary<std::string, int64_t> CandidatesChosenAt;      // ... and since when they have stood there.
  Lib::DbDictionary<std::string, double> LastTeamLevels;  // Of their last team there, on average (BeginBattle).
  std::vector<std::string> RecentBattlefields;            // The last ones outside the map.
  int64_t PvpMissionId = 0;
  std::string ArenaFight;  // The arena of a fight whose end hasn't been told. Empty for none.
  std::string PvpMission;  // On the map; empty for arenas.
  int ChestsWon = 0;
  int64_t LastSeason = 0;             // Of the arena, the last that they have played in.
  std::vector<std::string> CampsWon;  // Each gives its present once, and can be played for ever.
  int QuestDay = 0;                   // The day of the daily quests, since 1970.
  bool HasRequestedCards = false;     // Of their clan, and not got them yet.
  int64_t CardsAskedAt = 0;           // The last time.
  int64_t LastChestNotice = 0;        // The start of the week whose chest they were told of.
  int64_t LastClanUpdate = 0;         // The last one in which they have looked after their clan.
  std::string DoublableFrom;          // The place where they have got what an advertisement may double.
  int TrophiesInClan = 0;             // As their clan knows them.
  int64_t LastSeasonNotice = 0;       // The last season whose coming end was told to them.
  int TicketsKept = 0;                // For the next live event that takes some.
  std::vector<int> UnclaimedGems;     // Of the offer wall.
  bool HasChosenLook = false;         // They have said who they are.
  Lib::DbDictionary<std::string, int64_t> EventCooldowns;  // Until when none of these live events begins again.
  std::vector<std::string> PendingResults;                 // Of live events that are over but for a fight under way.

  FIELDS(Key, SessionKey, NextRequestId, Named("LastBatch", LastBatchDigest), Profile, IsChangedByOthers,
         Named("BeganAt", CreatedAt), Named("SeenAt", LastSeenAt), Consents, Logins, Inviter, FriendsBrought, World,
         Named("CardsSetAside", StashedCards), Named("ChestsSetAside", StashedChests), Battle, BattleBegan, Candidates,
         Named("CandidatesCame", CandidatesChosenAt), Named("FoughtWith", LastTeamLevels), PvpMissionId, ArenaFight,
         PvpMission, ChestsWon, Named("Season", LastSeason), CampsWon, QuestDay, HasRequestedCards,
         Named("ToldOfClanChest", LastChestNotice), Named("ClanWeek", LastClanUpdate), DoublableFrom, TrophiesInClan,
         Named("ToldOfSeason", LastSeasonNotice), TicketsKept, UnclaimedGems, HasChosenLook,
         Named("EventsLast", EventCooldowns), Named("ResultsToTell", PendingResults), CardsAskedAt,
         Named("LevelSetAside", StashedLevel), Named("Battlefields", RecentBattlefields))
};

}  // namespace Server
