/*
 * Signs the player in to an external account and links that account to a profile. Begin starts the
 * timeout and calls the platform's SignIn; OnSignInResult then leads to LinkAccount, whose request
 * brings OnResponse to one of three ends: linked, a choice between two profiles, or a switch to
 * another profile. The derived flows supply SignIn and SendRequest. Callbacks hold a shared
 * pointer to the flow, which keeps it alive while it waits, so a flow has to be owned by a shared
 * pointer from the start, as both Start functions ensure.
 */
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
  latestFlow = weak_from_this();  // From now on, ignore earlier attempts that succeed after their timeout.
  inputLock.emplace("SocialLogin", InputLock::Spinner::Immediate);
  // Set before SignIn, so that OnSignInResult finds a timeout to end even if the service answers
  // at once.
  timeout = ServiceTimeout::Begin([self = shared_from_this()] { self->OnSignInResult(false); });
  SignIn();
}

void LoginFlow::OnSignInResult(bool success) {
  // Holds the flow until the function returns, since ending the timeout may drop a callback that
  // owned it.
  auto self = shared_from_this();
  if (std::exchange(isSignInFinished, true)) {  // The service responded after the timeout.
    Ref<UiManager> ui = UiManager::Current();
    // A late success is still used, but only for the newest attempt, and through the queue instead
    // of at once. By then the timeout has already reported FAILED and released the input lock.
    if (success && ui && latestFlow.lock() == self) ui->PopupQueue.Add([self] { self->LinkAccount(); });
    return;
  }
  if (timeout) timeout->End();
  if (success) return LinkAccount();
  inputLock.reset();
  ReportResult(Result::FAILED);
}

void LoginFlow::LinkAccount() {
  // The lock is gone if the sign-in outlasted the timeout; otherwise the one from Begin is still
  // held.
  if (!inputLock) inputLock.emplace("SocialLogin", InputLock::Spinner::Immediate);
  auto onOutdated = [self = shared_from_this()] {
    self->inputLock.reset();
    self->ReportResult(Result::FAILED);
  };
  // The empty first argument means that the player hasn't chosen a profile yet, so the server can
  // answer with NeedsDecision.
  SendRequest({}, {[self = shared_from_this()](const Response& response) { self->OnResponse(response); }, onOutdated});
}

// Called when the server has linked the external account to the player's profile, or has found another profile that is
// linked to it.
void LoginFlow::OnResponse(const Response& response) {
  // Input has to work again before a window below asks the player for a decision.
  inputLock.reset();
  if (response.NeedsDecision && response.PreviousUserInfo) return OpenChooseProfileWindow(*response.PreviousUserInfo);
  // An empty key means that the external account has been linked to the current profile.
  if (response.UseKey.empty()) return ReportResult(Result::OK);

  // Switch to the other profile when the player has confirmed the message. This restarts the game.
  auto switchUser = [response] {
    Game().Session->ChangeUser(response.UseKey, response.UseSessionKey, response.LastResponseKey);
  };
  bool isNewProfile = response.UserType == "new";  // The server has just created it for the external account.
  const char* textKey = isNewProfile ? "STR_FACEBOOK_NEW_USER_CREATED" : "STR_FACEBOOK_OLD_PROFILE_FOUND";
  Game().WindowManager->OpenWindow(KvUiConfig::Window::MessageWindow,
                                   MessageParams{.Message = Lib::Ui::Translate(textKey), .OnConfirmClick = switchUser});
  // Closes the list of Facebook friends, which belongs to the old profile. Other platforms have no such window.
  if (platform == PlatformType::facebook) ReportResult(Result::OTHER_ACCOUNT_LOADED);
}

void LoginFlow::OpenChooseProfileWindow(const Usr::Data::UserInfo& otherProfile) {
  const Usr::Data::UserProfile& player = Player().Profile;
  ChooseProfileController::Params params{.PreviousName = otherProfile.Name,
                                         .PreviousId = otherProfile.Id,
                                         .PreviousLevel = otherProfile.LastKnownLevel,
                                         .PreviousCustomization = otherProfile.Customization,
                                         .PreviousUnits = otherProfile.Units,
                                         .CurrentName = player.Name,
                                         .CurrentId = player.Id,
                                         .CurrentLevel = player.Level,
                                         .PlatformType = platform};
  // Only reports the result; the window itself switches the user afterwards.
  params.OnProfileChosen = [self = shared_from_this()](bool keepCurrent) {
    self->ReportResult(keepCurrent ? Result::OK : Result::OTHER_ACCOUNT_LOADED);
  };
  // Sends the same request a second time, now with the player's choice filled in.
  params.ChooseProfileNetworkAction = [self = shared_from_this()](bool keepCurrent, auto onResponse) {
    self->SendRequest(keepCurrent, std::move(onResponse));
  };
  Game().WindowManager->OpenWindow(KvUiConfig::Window::ExternalAccountChooseProfileWindow, params,
                                   {.ToFrontLayer = true});
}

void FacebookLoginFlow::Start(OnResult onResult) { std::make_shared<FacebookLoginFlow>(std::move(onResult))->Begin(); }

void FacebookLoginFlow::SignIn() {
  Ref<ISocialNetwork> network = Kelvar::AGame::Service<ISocialNetwork>();
  auto self = std::static_pointer_cast<FacebookLoginFlow>(shared_from_this());
  // The failure goes through CallLater, so that OnSignInResult doesn't run while Begin is still
  // calling SignIn.
  if (!network) return Engine::CallLater(UiManager::Current(), 0, [self] { self->OnSignInResult(false); });
  network->LogOut();
  network->LogIn({"public_profile", "email"}, [self](const std::string& id, const std::string& accessToken) {
    // Both values must be stored before OnSignInResult, because it can go straight on to
    // SendRequest, which reads them. An empty token counts as a failed sign-in.
    self->userId = id;
    self->token = accessToken;
    self->OnSignInResult(!accessToken.empty());
  });
}

void FacebookLoginFlow::SendRequest(std::optional<bool> keepCurrent, Net::ResponseHandler<Response> onResponse) {
  Net::NetActions& actions = *Player().Actions;
  // Tests whether a choice exists, not what it is: a keepCurrent of false still takes this branch,
  // and the dereference passes false on.
  if (keepCurrent) actions.Accounts->FacebookLogin(userId, token, *keepCurrent, std::move(onResponse));
  else actions.Accounts->FacebookLogin(userId, token, std::move(onResponse));
}

void SocialPlatformLoginFlow::Start(OnResult onResult, PlatformType platform) {
  std::make_shared<SocialPlatformLoginFlow>(std::move(onResult), platform)->Begin();
}

void SocialPlatformLoginFlow::SignIn() {
  auto self = std::static_pointer_cast<SocialPlatformLoginFlow>(shared_from_this());
  constexpr bool showLoadingWheel = false;  // Begin already shows one.
  Game().SocialPlatformController->Login([self](bool success) { self->OnSignInResult(success); }, showLoadingWheel);
}

void SocialPlatformLoginFlow::SendRequest(std::optional<bool> keepCurrent, Net::ResponseHandler<Response> onResponse) {
  Net::NetActions& actions = *Player().Actions;
  SocialPlatformController& service = *Game().SocialPlatformController;
  std::string type(NameOf(service.GetPlatformType()));
  // Here too, an empty optional means the first request, and true or false is the player's answer.
  if (keepCurrent)
    actions.Accounts->SocialPlatformLogin(type, service.GetUserId(), *keepCurrent, std::move(onResponse));
  else actions.Accounts->SocialPlatformLogin(type, service.GetUserId(), std::move(onResponse));
}

}  // namespace App::Ui
