#pragma once

#include "clans/clans_content_controller.h"

namespace App::Ui {

// The way into a clan: those that have room, those that were looked for, and a clan of one's own.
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
  std::vector<Ref<ClanDetail>> clanDetails;  // As many rows as the longest list needed.
};

}  // namespace App::Ui
