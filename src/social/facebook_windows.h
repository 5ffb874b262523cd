#pragma once

#include "engine/canvas/image.h"
#include "engine/canvas/label.h"
#include "social/login_flow.h"
#include "ui/button.h"
#include "ui/scroll_lists.h"
#include "ui/window.h"
#include "ui_common/localized_sprite_loader.h"

namespace App::Ui {

// Offers to sign in with Facebook, and says what that is good for.
class FacebookLoginController final : public Lib::Ui::WindowController {
public:
  struct FacebookLoginParams {
    bool AutoFindFriend = false;               // Then the player's friends are shown.
    LoginFlow::OnResult OnLoginComplete = {};  // Hears of a success, and of who didn't want to.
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

// The player's friends who play, too.
class FacebookFriendsController final : public Lib::Ui::WindowController {
public:
  RequiredRef<UiScrollView> FriendsScrollView;
  RequiredRef<Engine::Object> FriendItemPrefab;  // A MemberItem.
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

// Why one signs in before the first match with friends. It is shown once.
class FacebookSyncInfoController final : public Lib::Ui::WindowController {
public:
  struct FacebookSyncInfoParams {
    std::function<void()> OnClose;
    std::string Txt;  // The key of a line in red.
  };

  RequiredRef<Engine::Image> ImgBanner;
  RequiredRef<LocalizedSpriteLoader> Loader;
  RequiredRef<Engine::Object> NetLoadingGo;
  RequiredRef<Engine::Label> LblDesc3;
  RequiredRef<Engine::Object> Words;
  RequiredRef<Lib::Ui::Comp::CButton> BtnBack;
  FIELDS_WITH_BASE(WindowController, ImgBanner, Loader, NetLoadingGo, LblDesc3, Words, BtnBack)

  void Created() override;
  using WindowController::Init;
  void Init(const std::any& param) override;

private:
  void Leave();
  FacebookSyncInfoParams infoParams;
  LocalizedSpriteLoader::Picture banner;
};

}  // namespace App::Ui
