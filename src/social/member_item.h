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

// A row in a list of players, such as a clan's member list or a leaderboard.
class MemberItem : public Lib::Ui::Component {
public:
  RequiredRef<Engine::Label> MemberPositionTxt;
  RequiredRef<Engine::Label> MemberNameTxt;
  Ref<Lib::Ui::Comp::CButton> BtnProfile;
  RequiredRef<UiEnemyIconController> MemberIconCntr;
  RequiredRef<Engine::Image> ImgBG;
  Color OthersColor = {1, 1, 1, 1};  // The background of other players' rows. Only visible in every second row.
  Color PlayerColor = {1, 1, 1, 1};  // The background of the player's own row.
  FIELDS(MemberPositionTxt, MemberNameTxt, BtnProfile, MemberIconCntr, ImgBG, OthersColor, PlayerColor)

  std::string MemberId;  // The public ID.

  void FillMember(int position, const Usr::Data::UserInfo& member,
                  std::function<void(const Usr::Data::UserInfo&)> onProfileClick);
  void FillMember(const Net::Api::GetLeaderboardResponse::Record& record,
                  std::function<void(const std::string& key)> onProfileClick);
  void SetPosition(int position);  // Values below 1 hide the position.

  void SetParent(Ref<Engine::Object> parent) override;  // Centres the row in its parent.

private:
  void Fill(int position, const std::string& id, const std::string& name,
            const Usr::Data::CustomizationConfig& customization, std::function<void()> onClick);
};

}  // namespace App::Ui
