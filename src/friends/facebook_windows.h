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

  Ref<Lib::Ui::Comp::CButton> BtnLogin;
  Ref<Lib::Ui::Comp::CButton> BtnBack;
  FIELDS_AFTER(WindowController, Required(BtnLogin), Required(BtnBack))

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
  Ref<UiScrollView> FriendsScrollView;
  Ref<Engine::Object> FriendCardParrentRes;  // A MemberItem.
  Ref<Engine::Object> LblNoFriends;
  Ref<Lib::Ui::Comp::CButton> BtnOk;
  FIELDS_AFTER(WindowController, Required(FriendsScrollView), Required(FriendCardParrentRes), Required(LblNoFriends),
               Required(BtnOk))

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

  Ref<Engine::Image> ImgBanner;
  Ref<LocalizedSpriteLoader> Loader;
  Ref<Engine::Object> NetLoadingGo;
  Ref<Engine::Label> LblDesc3;
  Ref<Engine::Object> Words;
  Ref<Lib::Ui::Comp::CButton> BtnBack;
  FIELDS_AFTER(WindowController, Required(ImgBanner), Required(Loader), Required(NetLoadingGo), Required(LblDesc3),
               Required(Words), Required(BtnBack))

  void Created() override;
  using WindowController::Init;
  void Init(const std::any& param) override;

private:
  void Leave();
  FacebookSyncInfoParams infoParams;
  LocalizedSpriteLoader::Picture banner;
};

}  // namespace App::Ui
