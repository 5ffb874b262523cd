#pragma once

#include <functional>
#include <string>

#include "base/color.h"
#include "data/user_info.h"
#include "engine/canvas/image.h"
#include "engine/canvas/label.h"
#include "net/leaderboard_actions.h"
#include "player/player_icon.h"
#include "ui/button.h"
#include "ui/controller.h"

namespace App::Ui {

// A row that shows a player among others: in a clan, on a leaderboard.
class MemberItem : public Lib::Ui::Component {
public:
  RequiredRef<Engine::Label> MemberPositionTxt;
  RequiredRef<Engine::Label> MemberNameTxt;
  Ref<Lib::Ui::Comp::CButton> BtnProfile;  // Maybe none.
  RequiredRef<UiEnemyIconController> MemberIconCntr;
  RequiredRef<Engine::Image> ImgBG;
  Color OthersColor = {1, 1, 1, 1};  // The background's, for everybody else...
  Color PlayerColor = {1, 1, 1, 1};  // ... and for the player.
  FIELDS(MemberPositionTxt, MemberNameTxt, BtnProfile, MemberIconCntr, ImgBG, OthersColor, PlayerColor)

  std::string MemberId;  // The public one.

  void FillMember(int position, const Usr::Data::UserInfo& member,
                  std::function<void(const Usr::Data::UserInfo&)> onProfileClick);
  void FillMember(const Net::Api::GetLeaderboardResponse::Record& record,
                  std::function<void(const std::string& key)> onProfileClick);
  void SetPosition(int position);  // Below 1 it has none.

  void SetParent(Ref<Engine::Object> parent) override;  // In its middle.

private:
  void Fill(int position, const std::string& id, const std::string& name, const Usr::Data::CustomizationConfig& look,
            std::function<void()> onClick);
};

}  // namespace App::Ui
