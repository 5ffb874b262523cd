#include "social/login_flow.h"

#include "data/user.h"
#include "framework/service_locator.h"
#include "net/account_actions.h"
#include "net/session.h"
#include "services/services.h"
#include "social/choose_profile_window.h"
#include "ui/game.h"
#include "ui/kv_ui_config.h"
#include "ui/text_ext.h"
#include "ui/ui_manager.h"
#include "ui_common/message_windows.h"

namespace App::Ui {

using Lib::Ui::UiManager;

void LoginFlow::Begin() {
  newest = weak_from_this();
  inputLock.emplace("SocialLogin", InputLock::Spinner::Immediate);
  timeout = ServiceTimeout::Begin([self = shared_from_this()] { self->OnSignInResult(false); });
  SignIn();
}

void LoginFlow::OnSignInResult(bool success) {
  auto self = shared_from_this();
  if (std::exchange(isSignInFinished, true)) {  // The service has responded after the timeout.
    Ref<UiManager> ui = UiManager::Current();
    if (success && ui && newest.lock() == self) ui->PopupQueue.Add([self] { self->LinkAccount(); });
    return;
  }
  if (timeout) timeout->End();
  if (success) return LinkAccount();
  inputLock.reset();
  Finish(Result::FAILED);
}

void LoginFlow::LinkAccount() {
  if (!inputLock) inputLock.emplace("SocialLogin", InputLock::Spinner::Immediate);
  auto fail = [self = shared_from_this()] {
    self->inputLock.reset();
    self->Finish(Result::FAILED);
  };
  SendRequest({}, {[self = shared_from_this()](const Response& response) { self->OnResponse(response); }, fail});
}

void LoginFlow::OnResponse(const Response& response) {
  inputLock.reset();
  if (response.NeedsDecision && response.PreviousUserInfo) return OpenChooseProfileWindow(*response.PreviousUserInfo);
  if (response.UseKey.empty()) return Finish(Result::OK);

  // The external account is linked to another profile.
  auto switchUser = [response] {
    Game().Session->ChangeUser(response.UseKey, response.UseSessionKey, response.LastResponseKey);
  };
  const char* text = response.UserType == "new" ? "STR_FACEBOOK_NEW_USER_CREATED" : "STR_FACEBOOK_OLD_PROFILE_FOUND";
  Game().WindowManager->OpenWindow(KvUiConfig::Window::MessageWindow,
                                   MessageParams{.Message = Lib::Ui::Translate(text), .OnConfirmClick = switchUser});
  if (platform == PlatformType::facebook) Finish(Result::OTHER_ACCOUNT_LOADED);
}

void LoginFlow::OpenChooseProfileWindow(const Usr::Data::UserInfo& other) {
  const Usr::Data::UserProfile& player = Player().Profile;
  ChooseProfileController::Params params{.PreviousName = other.Name,
                                         .PreviousId = other.Id,
                                         .PreviousLevel = other.LastKnownLevel,
                                         .PreviousCustomization = other.Customization,
                                         .PreviousUnits = other.Units,
                                         .CurrentName = player.Name,
                                         .CurrentId = player.Id,
                                         .CurrentLevel = player.Level,
                                         .PlatformType = platform};
  params.OnProfileChosen = [self = shared_from_this()](bool keepCurrent) {
    self->Finish(keepCurrent ? Result::OK : Result::OTHER_ACCOUNT_LOADED);
  };
  params.ChooseProfileNetworkAction = [self = shared_from_this()](bool current, auto reply) {
    self->SendRequest(current, std::move(reply));
  };
  Game().WindowManager->OpenWindow(KvUiConfig::Window::ExternalAccountChooseProfileWindow, params,
                                   {.ToFrontLayer = true});
}

// Facebook

void FacebookLoginFlow::Start(OnResult onResult) { std::make_shared<FacebookLoginFlow>(std::move(onResult))->Begin(); }

void FacebookLoginFlow::SignIn() {
  Ref<ISocialNetwork> network = Kelvar::AGame::Service<ISocialNetwork>();
  auto self = std::static_pointer_cast<FacebookLoginFlow>(shared_from_this());
  if (!network) return Engine::CallLater(UiManager::Current(), 0, [self] { self->OnSignInResult(false); });
  network->LogOut();
  network->LogIn({"public_profile", "email"}, [self](const std::string& id, const std::string& accessToken) {
    self->userId = id;
    self->token = accessToken;
    self->OnSignInResult(!accessToken.empty());
  });
}

void FacebookLoginFlow::SendRequest(std::optional<bool> keepCurrent, Net::ResponseHandler<Response> reply) {
  Net::NetActions& server = *Player().Actions;
  if (keepCurrent) server.Accounts->FacebookLogin(userId, token, *keepCurrent, std::move(reply));
  else server.Accounts->FacebookLogin(userId, token, std::move(reply));
}

// The device's game service

void SocialPlatformLoginFlow::Start(OnResult onResult, PlatformType platform) {
  std::make_shared<SocialPlatformLoginFlow>(std::move(onResult), platform)->Begin();
}

void SocialPlatformLoginFlow::SignIn() {
  auto self = std::static_pointer_cast<SocialPlatformLoginFlow>(shared_from_this());
  Game().SocialPlatformController->Login([self](bool success) { self->OnSignInResult(success); }, false);
}

void SocialPlatformLoginFlow::SendRequest(std::optional<bool> keepCurrent, Net::ResponseHandler<Response> reply) {
  Net::NetActions& server = *Player().Actions;
  SocialPlatformController& service = *Game().SocialPlatformController;
  std::string type(NameOf(service.GetPlatformType()));
  if (keepCurrent) server.Accounts->SocialPlatformLogin(type, service.GetUserId(), *keepCurrent, std::move(reply));
  else server.Accounts->SocialPlatformLogin(type, service.GetUserId(), std::move(reply));
}

}  // namespace App::Ui
