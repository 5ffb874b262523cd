#pragma once

#include "clans/clan_controller.h"
#include "clans/clans_content_controller.h"
#include "ui/vertical_scroll_area.h"

namespace App::Ui {

// The clan leaderboard. A separate row below the list shows the player's own clan and its rank.
class ClanLeaderboardController final : public Engine::Component {
public:
  // The maximum number of rows that are created. They are reused while scrolling.
  static constexpr int LEADERBOARD_LIMIT = 15;

  RequiredRef<Lib::Ui::VerticalScrollArea> ScrollArea;
  RequiredRef<ClanDetail> MyClanItem;
  FIELDS(ScrollArea, MyClanItem)

  void Open(ClansContentController& clans, const ClanController& ownClan);
  void CreateClansItems(const Net::Api::GetClansLeaderboardResponse& response);

private:
  Ref<ClanDetail> CreateRow();
  void ShowOwnClan(const Net::Api::Clan& clan);
  void OnItemRefresh(Engine::Object& row, int index);

  Ref<ClansContentController> clansController;
  std::vector<Ref<ClanDetail>> clanDetails;
  std::vector<Net::Api::GetClansLeaderboardResponse::Record> allRecords;
};

}  // namespace App::Ui
