#pragma once

#include "clans/clans_content_controller.h"

namespace App::Ui {

// For players without a clan: lists suggested clans or search results, and lets them create a clan of their own.
class JoinClanController final : public ClanContentBase {
public:
  RequiredRef<Lib::Ui::Comp::CButton> BtnSearchClan;
  RequiredRef<Lib::Ui::Comp::CButton> BtnCreateClan;
  RequiredRef<Engine::Object> PnlClans;
  RequiredRef<Engine::Object> NoClans;
  RequiredRef<Engine::Object> CreateClanWindowPrefab;
  RequiredRef<Engine::Object> SearchClanWindowPrefab;
  FIELDS(BtnSearchClan, BtnCreateClan, PnlClans, NoClans, CreateClanWindowPrefab, SearchClanWindowPrefab)

  void Init(ClansContentController& clans);
  void Refresh();
  void CreateClansItems(const std::vector<Net::Api::ClanOverview>& clans);
  void Close() override {}

private:
  void FillRow(int position, const Net::Api::ClanOverview& clan, ClanDetail& row);
  void OnJoinClick(const Net::Api::ClanOverview& clan);

  Ref<ClansContentController> clansContentController;
  std::vector<Ref<ClanDetail>> clanDetails;  // One row for each clan. Surplus rows are hidden and reused.
};

}  // namespace App::Ui
