/*
 * Defines the kinds of goal that a quest task can have and gives each a name for serialisation.
 * The enum supplies the values and ENUM_NAMES the matching text, so the two lists have to be
 * changed together. There is no logic here.
 */
#pragma once

#include "base/fields.h"

namespace App::Db {

// All types of quest tasks. The table in quests/quests_model.cpp defines the text for each type except `none`.
enum class TaskType {
  // Has the value 0, so it is what a value-initialised TaskType holds.
  none,
  gotSoft,
  gotHard,
  spentSoft,
  spentHard,
  boughtHard,
  leveledUp,
  wonMissionPVP,
  wonMissionPVE,
  killedMinionInFaction,
  killedMinionRanged,
  killedMinion,
  killedMinionType,
  gotMinionWithRarity,
  gotMinion,
  changedPartySize,
  minionLeveledUp,
  playMissionPVP,
  gotMinionType,
  facebookLogin,
  findFacebookFriends,
  setNick,
  claimedFreeChest,
  wonTrophies,
  requestCard,
  donateCard,
  useSpell,
  leveledMinionFromFaction,
  reachedTrophiesArena,
  joinClan,
  getClanChest,
  participateInEvent,
  customizeSummoner,
  evolveMinion,
  winSnakeMathcesInRow,
  collectFreeItems,
  finishSnakeChapters,
  donateCardsOfRarity,
  reachArenaLeagueX,
  openChestOnSnake,
  openChestInArena,
  watchAds,
  winMatchWithCommon,
  winMatchWithRare,
  winMatchWithEpic,
  winMatchWithLegendary,
  winMatchWithUltimate,
  finishMission,
  // The values are implicit and count up from 0, which makes this one 48. A type inserted further
  // up would shift all later values, which matters wherever enums are stored as numbers; one added
  // after this line shifts none.
  friendInvite
};
// Has the same entries in the same order as the enum. A renamed or removed enumerator has to be
// changed here too.
ENUM_NAMES(TaskType, none, gotSoft, gotHard, spentSoft, spentHard, boughtHard, leveledUp, wonMissionPVP, wonMissionPVE,
           killedMinionInFaction, killedMinionRanged, killedMinion, killedMinionType, gotMinionWithRarity, gotMinion,
           changedPartySize, minionLeveledUp, playMissionPVP, gotMinionType, facebookLogin, findFacebookFriends,
           setNick, claimedFreeChest, wonTrophies, requestCard, donateCard, useSpell, leveledMinionFromFaction,
           reachedTrophiesArena, joinClan, getClanChest, participateInEvent, customizeSummoner, evolveMinion,
           winSnakeMathcesInRow, collectFreeItems, finishSnakeChapters, donateCardsOfRarity, reachArenaLeagueX,
           openChestOnSnake, openChestInArena, watchAds, winMatchWithCommon, winMatchWithRare, winMatchWithEpic,
           winMatchWithLegendary, winMatchWithUltimate, finishMission, friendInvite)

}  // namespace App::Db
