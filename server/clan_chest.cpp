#include <algorithm>

#include "data/chest_records.h"
#include "data/globals.h"
#include "server/clans.h"
#include "server/players.h"

// The chest that a clan fills by winning matches: five days to fill it, and the rest of the week to open it.
namespace Server {

using Net::Api::ClanChestEvent;

namespace {

constexpr int64_t ChestRuns = 5 * Day;
constexpr int64_t ChestIsClaimed = Week - ChestRuns;  // What is left then comes by mail.

// The made-up members win as the days go by, some more and some less.
int VictoriesOf(const Turn& turn, const ClanState& clan, const std::string& member) {
  const int* won = clan.Victories.Find(member);
  if (!won || !IsMadeUp(member)) return won ? *won : 0;
  int64_t played = std::clamp<int64_t>(turn.Now - clan.ChestStart, 0, ChestRuns);
  return int(played * EagernessOf(member) / Day);
}

const Db::ClanChestTier* ReachedTier(Turn& turn, const ClanState& clan) {
  int total = 0;
  for (const auto& [member, none] : clan.Victories) total += VictoriesOf(turn, clan, member);
  const Db::ClanChestTier* reached = nullptr;
  for (const Db::ClanChestTier& tier : turn.Data.ClanChestTiers) {
    if (total >= tier.Victories) reached = &tier;
  }
  return reached;
}

void SendChest(Turn& turn, Account& member, const std::string& chestId) {
  ForgetChestNews(member);
  Post(member, turn.Now, Usr::Data::InboxMessageTypes::PlainText, Json::Object({{"text", "STR_INBOX_CLAN_CHEST"}}),
       turn.UnpackFor(member, chestId));
}

// Whoever has helped and never opened the chest gets it by mail.
void SendLastChest(Turn& turn, const ClanState& clan) {
  const Db::ClanChestTier* reached = ReachedTier(turn, clan);
  if (!reached) return;
  auto send = [&](Account& member) { SendChest(turn, member, reached->ChestId); };
  for (const auto& [member, won] : clan.Victories) {
    bool hasClaimed = std::ranges::find(clan.ChestClaimed, member) != clan.ChestClaimed.end();
    if (IsMadeUp(member) || won < 1 || hasClaimed) continue;
    if (member == turn.Account.Key) send(turn.Account);
    else ChangeOther(turn.Store, member, send);
  }
}

void BeginChest(Turn& turn, ClanState& clan, int64_t start) {
  if (clan.ChestStart == 0 && !IsMadeUp(clan.Leader)) {
    bool isFull = turn.Now >= start + ChestRuns;  // Others open theirs now, and a new clan waits for the next one.
    clan.FirstChest = isFull ? start + Week : start;
  }
  if (clan.ChestStart < start) SendLastChest(turn, clan);  // Else a clock was wrong.
  clan.ChestStart = start;
  clan.Victories.Clear();
  clan.ChestClaimed.clear();
  if (start < clan.FirstChest) return;
  for (const std::string& member : clan.Members) clan.Victories.Set(member, 0);
}

// Friends who found a clan don't all come in the same moment.
void LetFriendsHelp(ClanState& clan) {
  if (clan.ChestStart != clan.FirstChest) return;
  for (const std::string& member : clan.Members) {
    if (!IsMadeUp(member) && !clan.Victories.Contains(member)) clan.Victories.Set(member, 0);
  }
}

}  // namespace

void RenewChest(Turn& turn, ClanState& clan) {
  // A clock that ran ahead had founded the clan far away. It is as if that were now.
  if (clan.FirstChest > turn.Now + ChestIsClaimed) clan.FirstChest = clan.ChestStart = 0;
  if (int64_t start = turn.Now / Week * Week; clan.ChestStart != start) BeginChest(turn, clan, start);
  LetFriendsHelp(clan);
}

ClanChestEvent ChestFor(Turn& turn, const ClanState& clan) {
  using enum ClanChestEvent::EventState;
  ClanChestEvent chest{
      .State = RUNNING,
      .StarTime = clan.ChestStart,
      .EndTime = clan.ChestStart + ChestRuns,
      .EndGraceTime = clan.ChestStart + ChestRuns + ChestIsClaimed,
      .IsChestClaimed = std::ranges::find(clan.ChestClaimed, turn.Account.Key) != clan.ChestClaimed.end()};
  for (const auto& [member, none] : clan.Victories) {
    if (std::string key = PublicKey(turn, member); !key.empty())
      chest.Contributors.Set(key, VictoriesOf(turn, clan, member));
  }
  if (turn.Now >= chest.EndTime) chest.State = CLAIMING;
  // For who has nothing to claim (any more) it is over, and they see when the next one starts.
  bool isOver = turn.Now >= chest.EndGraceTime || !chest.IsParticipating(turn.Account.Key);
  if (chest.State == CLAIMING && isOver) {
    chest.State = CLOSED;
    chest.StarTime = clan.ChestStart + Week;
  }
  return chest;
}

const Db::ClanChestTier* ChestToClaim(Turn& turn, const ClanState& clan) {
  if (ChestFor(turn, clan).State != ClanChestEvent::EventState::CLAIMING || clan.Victories[turn.Account.Key] < 1)
    return nullptr;
  return ReachedTier(turn, clan);
}

void SendWaitingChest(Turn& turn, ClanState& clan) {
  const Db::ClanChestTier* reached = ChestToClaim(turn, clan);
  if (!reached) return;
  clan.ChestClaimed.push_back(turn.Account.Key);
  SendChest(turn, turn.Account, reached->ChestId);
}

// Once a week those who helped to fill the chest hear that it can be opened.
void Turn::RenewClan() {
  int64_t start = Now / Week * Week;
  if (!Profile.ClanKey.empty() && !ReadClan(Store, Profile.ClanKey)) Profile.ClanKey.clear();  // It was damaged.
  if (Profile.ClanKey.empty()) return;
  SettleOwnRequest(*this);
  int trophies = ClanTrophies(Account);
  bool hasChanged = std::exchange(Account.TrophiesInClan, trophies) != trophies;
  if (std::exchange(Account.ClanWeek, start) != start || hasChanged) OwnClan(*this);  // There may be mail.
  if (Account.ToldOfClanChest == start || Now < start + ChestRuns) return;
  Account.ToldOfClanChest = start;
  if (ChestToClaim(*this, OwnClan(*this)))
    Post(Account, Now, Usr::Data::InboxMessageTypes::ClanChestInfoMessage, Json::Object());
}

void ForgetChestNews(Account& member) {
  std::erase_if(member.Profile.Inbox.Messages, [](const auto& letter) {
    return letter.second->MessageType == int(Usr::Data::InboxMessageTypes::ClanChestInfoMessage);
  });
}

void AddClanVictory(Turn& turn) {
  if (turn.Profile.ClanKey.empty()) return;
  ClanState clan = OwnClan(turn);
  int* won = clan.Victories.Find(turn.Account.Key);
  if (!won || turn.Now >= clan.ChestStart + ChestRuns) return;
  ++*won;
  Freshen(clan, turn.Now);
  WriteClan(turn.Store, clan);
}

}  // namespace Server
