#pragma once

#include "engine/canvas/image.h"
#include "engine/canvas/label.h"
#include "social/login_flow.h"
#include "ui/button.h"
#include "ui/scroll_lists.h"
#include "ui/window.h"
#include "ui_common/localized_sprite_loader.h"

namespace App::Ui {

// Offers to sign in with Facebook, and explains the benefits.
class FacebookLoginController final : public Lib::Ui::WindowController {
public:
  struct FacebookLoginParams {
    bool AutoFindFriend = false;  // Opens the list of friends after login, instead of calling OnLoginComplete.
    LoginFlow::OnResult OnLoginComplete = {};  // Called with OK after login, or with FAILED if the player declines.
  };

  RequiredRef<Lib::Ui::Comp::CButton> BtnLogin;
  RequiredRef<Lib::Ui::Comp::CButton> BtnBack;
  FIELDS_WITH_BASE(WindowController, BtnLogin, BtnBack)

  void Created() override;
  using WindowController::Init;
  void Init() override { loginParams = {}; }
  void Init(const std::any& param) override;

private:
  void Login();
  void Cancel();
  FacebookLoginParams loginParams;
};

// Lists players who have linked a Facebook account, not only friends: the server doesn't know who is friends with whom.
class FacebookFriendsController final : public Lib::Ui::WindowController {
public:
  RequiredRef<UiScrollView> FriendsScrollView;
  RequiredRef<Engine::Object> FriendItemPrefab;  // The template of a MemberItem.
  RequiredRef<Engine::Object> LblNoFriends;
  RequiredRef<Lib::Ui::Comp::CButton> BtnOk;
  FIELDS_WITH_BASE(WindowController, FriendsScrollView, FriendItemPrefab, LblNoFriends, BtnOk)

  void Created() override;
  using WindowController::Init;
  void Init() override { LoadFriends(); }
  void Init(const std::any&) override { LoadFriends(); }

private:
  void LoadFriends();
  void OnFriendsLoaded(const Net::Api::FindFacebookFriendsResponse& response);
  void OnLoginResult(LoginFlow::Result result);
};

// Explains real-time matches with friends. Shown before the first match, and if the player has no friends in the game.
class FacebookSyncInfoController final : public Lib::Ui::WindowController {
public:
  struct FacebookSyncInfoParams {
    std::function<void()> OnClose;
    std::string Txt;  // The text key of an additional line, shown in red.
  };

  RequiredRef<Engine::Image> ImgBanner;
  RequiredRef<LocalizedSpriteLoader> Loader;
  RequiredRef<Engine::Object> NetLoadingGo;
  RequiredRef<Engine::Label> LblDesc3;
  RequiredRef<Engine::Object> Texts;
  RequiredRef<Lib::Ui::Comp::CButton> BtnBack;
  FIELDS_WITH_BASE(WindowController, ImgBanner, Loader, NetLoadingGo, LblDesc3, Texts, BtnBack)

  void Created() override;
  using WindowController::Init;
  void Init(const std::any& param) override;

private:
  void Leave();
  FacebookSyncInfoParams infoParams;
  LocalizedSpriteLoader::SpritePtr banner;
};

}  // namespace App::Ui
