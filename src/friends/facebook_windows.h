#pragma once

#include "engine/canvas/image.h"
#include "engine/canvas/label.h"
#include "friends/login_flow.h"
#include "kit/localized_sprite_loader.h"
#include "ui/button.h"
#include "ui/scroll_lists.h"
#include "ui/window.h"

namespace App::Ui {

// Offers to sign in with Facebook, and says what that is good for.
class FacebookLoginController final : public Lib::Ui::WindowController {
public:
  struct FacebookLoginParams {
    bool AutoFindFriend = false;               // Then the player's friends are shown.
    LoginFlow::OnResult OnLoginComplete = {};  // Hears of a success, and of who didn't want to.
  };

  Must<Lib::Ui::Comp::CButton> BtnLogin;
  Must<Lib::Ui::Comp::CButton> BtnBack;
  FIELDS_AFTER(WindowController, BtnLogin, BtnBack)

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
  Must<UiScrollView> FriendsScrollView;
  Must<Engine::Object> FriendCardParrentRes;  // A MemberItem.
  Must<Engine::Object> LblNoFriends;
  Must<Lib::Ui::Comp::CButton> BtnOk;
  FIELDS_AFTER(WindowController, FriendsScrollView, FriendCardParrentRes, LblNoFriends, BtnOk)

  void Created() override;
  using WindowController::Init;
  void Init() override { LoadFriends(); }
  void Init(const std::any&) override { LoadFriends(); }

private:
  void LoadFriends();
  void OnFriends(const Net::Api::FindFacebookFriendsResponse& response);
  void OnLoginResult(LoginFlow::Result result);
};

// Why one signs in before the first match with friends. It is shown once.
class FacebookSyncInfoController final : public Lib::Ui::WindowController {
public:
  struct FacebookSyncInfoParams {
    std::function<void()> OnClose;
    std::string Txt;  // The key of a line in red.
  };

  Must<Engine::Image> ImgBanner;
  Must<LocalizedSpriteLoader> Loader;
  Must<Engine::Object> NetLoadingGo;
  Must<Engine::Label> LblDesc3;
  Must<Engine::Object> Words;
  Must<Lib::Ui::Comp::CButton> BtnBack;
  FIELDS_AFTER(WindowController, ImgBanner, Loader, NetLoadingGo, LblDesc3, Words, BtnBack)

  void Created() override;
  using WindowController::Init;
  void Init(const std::any& param) override;

private:
  void Leave();
  FacebookSyncInfoParams infoParams;
  LocalizedSpriteLoader::Picture banner;
};

}  // namespace App::Ui
