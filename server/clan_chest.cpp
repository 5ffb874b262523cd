#include <algorithm>

#include "data/chest_records.h"
#include "data/globals.h"
#include "server/clans.h"
#include "server/players.h"

// The chest that the members of a clan fill by winning matches. They have five days to fill it, and the rest of the
// week to open it.
namespace Server {

using Net::Api::ClanChestEvent;

namespace {

constexpr int64_t ChestDuration = 5 * Day;
// How long members have to open the chest. After that, unopened chests are sent to their inboxes.
constexpr int64_t ClaimDuration = Week - ChestDuration;

// Returns a member's victories. For bots, the number grows over time, depending on how active they are.
int VictoriesOf(const RequestContext& context, const ClanState& clan, const std::string& member) {
  const int* victories = clan.Victories.Find(member);
  if (!victories) return 0;
  if (!IsBot(member)) return *victories;
  int64_t playedTime = std::clamp<int64_t>(context.Now - clan.ChestStart, 0, ChestDuration);
  return int(playedTime * ActivityLevel(member) / Day);
}

const Db::ClanChestTier* FindReachedTier(RequestContext& context, const ClanState& clan) {
  int victories = 0;
  for (const auto& [member, unusedValue] : clan.Victories) victories += VictoriesOf(context, clan, member);
  const Db::ClanChestTier* reached = nullptr;
  for (const Db::ClanChestTier& tier : context.Data.ClanChestTiers) {
    if (victories >= tier.Victories) reached = &tier;
  }
  return reached;
}

void SendChest(RequestContext& context, Account& member, const std::string& chestId) {
  RemoveChestNews(member);
  PostToInbox(member, context.Now, Usr::Data::InboxMessageTypes::PlainText,
              Json::Object({{"text", "STR_INBOX_CLAN_CHEST"}}), context.RollRewardFor(member, chestId));
}

// Sends the chest to members who helped to fill it but haven't opened it.
void PostUnclaimedChests(RequestContext& context, const ClanState& clan) {
  const Db::ClanChestTier* reached = FindReachedTier(context, clan);
  if (!reached) return;
  auto sendChest = [&](Account& member) { SendChest(context, member, reached->ChestId); };
  for (const auto& [member, victories] : clan.Victories) {
    bool hasClaimed = std::ranges::find(clan.ChestClaimedBy, member) != clan.ChestClaimedBy.end();
    if (IsBot(member) || victories < 1 || hasClaimed) continue;
    if (member == context.Account.Key) sendChest(context.Account);
    else UpdateOtherAccount(context.Store, member, sendChest);
  }
}

void StartNewChest(RequestContext& context, ClanState& clan, int64_t start) {
  bool isNewPlayerClan = clan.ChestStart == 0 && !IsBot(clan.Leader);
  if (isNewPlayerClan) {
    // If other clans can already open this week's chest, a new clan starts with next week's chest.
    bool isClaimTime = context.Now >= start + ChestDuration;
    clan.FirstChest = isClaimTime ? start + Week : start;
  }
  // Send the previous chest to those who haven't opened it. ChestStart is only later than `start` if the server's clock
  // was ahead.
  if (clan.ChestStart < start) PostUnclaimedChests(context, clan);
  clan.ChestStart = start;
  clan.Victories.Clear();
  clan.ChestClaimedBy.clear();
  if (start < clan.FirstChest) return;  // Nobody can contribute before the start of the clan's first chest.
  for (const std::string& member : clan.Members) clan.Victories.Set(member, 0);
}

// Lets new members help to fill the clan's first chest, because friends who start a clan together don't all join it at
// the same moment.
void AddChestContributors(ClanState& clan) {
  if (clan.ChestStart != clan.FirstChest) return;
  for (const std::string& member : clan.Members) {
    if (!IsBot(member) && !clan.Victories.Contains(member)) clan.Victories.Set(member, 0);
  }
}

}  // namespace

void RefreshChest(RequestContext& context, ClanState& clan) {
  // A clan's first chest starts at most ClaimDuration after the clan was founded, unless the server's clock was ahead
  // at that time. In that case, treat the clan as if it were founded now.
  if (clan.FirstChest > context.Now + ClaimDuration) clan.FirstChest = clan.ChestStart = 0;
  if (int64_t weekStart = context.Now / Week * Week; clan.ChestStart != weekStart)
    StartNewChest(context, clan, weekStart);
  AddChestContributors(clan);
}

ClanChestEvent BuildChestEvent(RequestContext& context, const ClanState& clan) {
  using enum ClanChestEvent::EventState;
  ClanChestEvent chest{
      .State = RUNNING,
      .StarTime = clan.ChestStart,
      .EndTime = clan.ChestStart + ChestDuration,
      .EndGraceTime = clan.ChestStart + ChestDuration + ClaimDuration,
      .IsChestClaimed = std::ranges::find(clan.ChestClaimedBy, context.Account.Key) != clan.ChestClaimedBy.end()};
  for (const auto& [member, unusedValue] : clan.Victories) {
    if (std::string key = FindVisibleKey(context, member); !key.empty())
      chest.Contributors.Set(key, VictoriesOf(context, clan, member));
  }
  if (context.Now >= chest.EndTime) chest.State = CLAIMING;
  // The event is over for players who can't claim the chest, or no longer can. Their game shows when the next one
  // starts.
  bool isOver = context.Now >= chest.EndGraceTime || !chest.IsParticipating(context.Account.Key);
  if (chest.State == CLAIMING && isOver) {
    chest.State = CLOSED;
    chest.StarTime = clan.ChestStart + Week;
  }
  return chest;
}

const Db::ClanChestTier* FindClaimableTier(RequestContext& context, const ClanState& clan) {
  if (BuildChestEvent(context, clan).State != ClanChestEvent::EventState::CLAIMING ||
      clan.Victories[context.Account.Key] < 1)
    return nullptr;
  return FindReachedTier(context, clan);
}

void SendUnclaimedChest(RequestContext& context, ClanState& clan) {
  const Db::ClanChestTier* reached = FindClaimableTier(context, clan);
  if (!reached) return;
  clan.ChestClaimedBy.push_back(context.Account.Key);
  SendChest(context, context.Account, reached->ChestId);
}

// Updates the player's clan once a week and whenever their trophies have changed. Also notifies players once a week
// that they can open the chest, if they have helped to fill it.
void RequestContext::RefreshClan() {
  int64_t weekStart = Now / Week * Week;
  // If the clan can't be read because its record is damaged, the player leaves it.
  if (!Profile.ClanKey.empty() && !ReadClan(Store, Profile.ClanKey)) Profile.ClanKey.clear();
  if (Profile.ClanKey.empty()) return;
  CloseOwnRequest(*this);
  int trophies = MemberTrophies(Account);
  if (Account.TrophiesInClan != trophies || Account.LastClanUpdate != weekStart) {
    Account.TrophiesInClan = trophies;
    Account.LastClanUpdate = weekStart;
    RefreshOwnClan(*this);  // This also sends unopened chests.
  }
  if (Account.LastChestNotice == weekStart || Now < weekStart + ChestDuration) return;
  Account.LastChestNotice = weekStart;
  if (FindClaimableTier(*this, RefreshOwnClan(*this)))
    PostToInbox(Account, Now, Usr::Data::InboxMessageTypes::ClanChestInfoMessage, Json::Object());
}

void RemoveChestNews(Account& member) {
  std::erase_if(member.Profile.Inbox.Messages, [](const auto& message) {
    return message.second->MessageType == int(Usr::Data::InboxMessageTypes::ClanChestInfoMessage);
  });
}

void AddClanVictory(RequestContext& context) {
  if (context.Profile.ClanKey.empty()) return;
  ClanState clan = RefreshOwnClan(context);
  int* victories = clan.Victories.Find(context.Account.Key);
  if (!victories || context.Now >= clan.ChestStart + ChestDuration) return;
  ++*victories;
  MarkUpdated(clan, context.Now);
  WriteClan(context.Store, clan);
}

}  // namespace Server
