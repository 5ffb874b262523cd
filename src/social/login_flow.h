#pragma once

#include <functional>
#include <memory>
#include <optional>
#include <string>

#include "net/account_actions.h"
#include "services/service_timeout.h"
#include "social/social_platform_controller.h"
#include "ui_common/input_lock.h"

namespace App::Ui {

// Links the player's profile to an external account, so that the profile can be restored if the device is lost. Start
// begins an attempt and takes a callback for the result:
//
//   FacebookLoginFlow::Start([](LoginFlow::Result result) { ... });
//
// If that account is already linked to another profile, the player chooses between the two. If they choose the other
// one, the game restarts with it.
class LoginFlow : public std::enable_shared_from_this<LoginFlow> {
public:
  enum class Result { FAILED, OTHER_ACCOUNT_LOADED, OK };
  using OnResult = std::function<void(Result)>;
  using PlatformType = SocialPlatformController::PlatformType;
  using Response = Net::Api::ExternalAccountLoginResponse;

  virtual ~LoginFlow() = default;

protected:
  LoginFlow(PlatformType platform, OnResult onResult) : platform(platform), onResult(std::move(onResult)) {}

  void Begin();               // Blocks touch input while the player waits for a response.
  virtual void SignIn() = 0;  // Signs in to the external service and reports the result to OnSignInResult.
  // Asks the server to link the external account. `keepCurrent` is unset at first. If the player has to choose between
  // two profiles, the request is repeated with their choice: true to keep the current profile.
  virtual void SendRequest(std::optional<bool> keepCurrent, Net::ResponseHandler<Response> onResponse) = 0;
  void OnSignInResult(bool success);
  void ReportResult(Result result) {
    if (onResult) onResult(result);
  }

private:
  void LinkAccount();
  void OnResponse(const Response& response);
  void OpenChooseProfileWindow(const Usr::Data::UserInfo& otherProfile);

  // The latest attempt. Earlier ones are ignored if they succeed after their timeout.
  static inline std::weak_ptr<LoginFlow> latestFlow;
  const PlatformType platform;
  OnResult onResult;
  Ref<ServiceTimeout> timeout;    // External services may never respond.
  bool isSignInFinished = false;  // True after a response or a timeout.
  std::optional<InputLock> inputLock;
};

class FacebookLoginFlow final : public LoginFlow {
public:
  explicit FacebookLoginFlow(OnResult onResult) : LoginFlow(PlatformType::facebook, std::move(onResult)) {}
  static void Start(OnResult onResult);

private:
  void SignIn() override;
  void SendRequest(std::optional<bool> keepCurrent, Net::ResponseHandler<Response> onResponse) override;
  std::string userId, token;
};

class SocialPlatformLoginFlow final : public LoginFlow {
public:
  SocialPlatformLoginFlow(OnResult onResult, PlatformType platform) : LoginFlow(platform, std::move(onResult)) {}
  static void Start(OnResult onResult, PlatformType platform = PlatformType::googleplaygames);

private:
  void SignIn() override;
  void SendRequest(std::optional<bool> keepCurrent, Net::ResponseHandler<Response> onResponse) override;
};

}  // namespace App::Ui
