/*
 * Shows the clan leaderboard with a small pool of reused rows, plus a fixed row for the player's
 * own clan. Open fills the fixed row from data that is already loaded and requests the
 * leaderboard. CreateClansItems then stores the records, fills the first rows and sets the
 * player's rank. During scrolling, OnItemRefresh fills a row again from the stored records.
 */
#include "clans/clan_leaderboard.h"

#include <algorithm>

#include "base/if_alive.h"
#include "data/user.h"
#include "ui/game.h"

namespace App::Ui {

using Net::Api::GetClansLeaderboardResponse;

void ClanLeaderboardController::Open(ClansContentController& clans, const ClanController& ownClan) {
  clansController = &clans;
  // Open can run more than once, and without this each call would add another handler.
  ScrollArea->OnItemRefresh.Clear();
  ScrollArea->OnItemRefresh.Add<&ClanLeaderboardController::OnItemRefresh>(this);
  if (ownClan.Clan()) ShowOwnClan(*ownClan.Clan());
  clans.Handler.GetClansLeaderboard(IfAlive(this, [this](const auto& response) { CreateClansItems(response); }));
}

void ClanLeaderboardController::ShowOwnClan(const Net::Api::Clan& clan) {
  GetClansLeaderboardResponse::Record record{clan.Key, clan.Name, ClansUtils::GetClanTrophies(clan.Members),
                                             int(clan.Members.size()), clan.Icon};
  // The position text is cleared below, so position 1 mainly selects the background used for odd
  // rows.
  clansController->FillClanDetail(/*position*/ 1, record, *MyClanItem);
  MyClanItem->PositionTxt->SetText("");  // Unknown until the leaderboard has been loaded.
}

Ref<ClanDetail> ClanLeaderboardController::CreateRow() {
  Ref<ClanDetail> row = clansController->CreateClanDetail();
  Ref<Engine::Rectangle> rectangle = row->Get<Engine::Rectangle>();
  // Saved first, because the new anchors and size delta below replace the template's layout.
  float height = rectangle->Size().y;
  rectangle->SetPivot({0.5f, 1});  // The list positions rows by their top edge.
  rectangle->SetAnchors({0, 1}, {1, 1});
  rectangle->SetSizeDelta({0, height});
  return row;
}

void ClanLeaderboardController::CreateClansItems(const GetClansLeaderboardResponse& response) {
  // OnItemRefresh reads allRecords by index, so the records are replaced before the scroll area
  // learns the new count.
  allRecords = response.Records;
  ScrollArea->Init(int(allRecords.size()));
  // 100 records need 15 rows, while 8 records need 8 and any further rows from an earlier call are
  // hidden.
  size_t rowCount = std::min<size_t>(allRecords.size(), LEADERBOARD_LIMIT);  // Rows are reused while scrolling.
  for (size_t i = 0; i < rowCount; i++) {
    bool isNew = i == clanDetails.size();
    if (isNew) clanDetails.push_back(CreateRow());
    ClanDetail& row = *clanDetails[i];
    row.Owner()->SetActive(true);
    clansController->FillClanDetail(int(i) + 1, allRecords[i], row);
    // A row is added to the scroll area only once. Rows from an earlier call are reset instead.
    if (isNew) ScrollArea->AddItem(*row.Owner());
    else ScrollArea->ResetItem(*row.Owner());
  }
  for (size_t i = rowCount; i < clanDetails.size(); i++) clanDetails[i]->Owner()->SetActive(false);

  auto ownRecord = std::ranges::find(allRecords, Player().Profile.ClanKey, &GetClansLeaderboardResponse::Record::Key);
  // The server only lists the top 100 clans.
  bool isListed = ownRecord != allRecords.end();
  // The distance is zero-based, so a clan at index 4 is shown as "5.".
  MyClanItem->PositionTxt->SetText(isListed ? std::to_string(ownRecord - allRecords.begin() + 1) + "." : ">100");
}

void ClanLeaderboardController::OnItemRefresh(Engine::Object& row, int index) {
  clansController->FillClanDetail(index + 1, allRecords[size_t(index)], *row.Get<ClanDetail>());
}

}  // namespace App::Ui
