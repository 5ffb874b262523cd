#pragma once

#include "clans/clan_controller.h"
#include "social/clan_info_data.h"
#include "ui/window.h"

namespace App::Ui {

// Shows any clan. Players without a clan can join it here once they have unlocked clans.
class ClanInfoController final : public Lib::Ui::WindowController {
public:
  RequiredRef<ClanController> Clan;
  RequiredRef<Engine::Object> NetLoadingWheel;
  RequiredRef<Engine::Rectangle> ScrollArea;
  RequiredRef<Lib::Ui::Comp::CButton> BtnJoin;
  FIELDS_WITH_BASE(WindowController, Clan, NetLoadingWheel, ScrollArea, BtnJoin)

  void Created() override;
  using WindowController::Init;
  void Init(const std::any& param) override;  // Expects a ClanInfoData.

private:
  void OnClanInfoLoaded(const Net::Api::Clan& clan);
  void OnJoinClick();
  void JoinClan(const std::string& key, const std::string& password);

  ClanInfoData infoData;
};

}  // namespace App::Ui
