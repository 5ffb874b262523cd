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

// Ties the player's game to an account elsewhere, so that it can't be lost. One attempt, from Start to its result:
//
//   FacebookLoginFlow::Start([](LoginFlow::Result result) { ... });
//
// If another game belongs to that account, the player chooses between the two. Whoever goes on with the other one sees
// the game restart.
class LoginFlow : public std::enable_shared_from_this<LoginFlow> {
public:
  enum class Result { FAILED, OTHER_ACCOUNT_LOADED, OK };
  using OnResult = std::function<void(Result)>;
  using PlatformType = SocialPlatformController::PlatformType;
  using Response = Net::Api::ExternalAccountLoginResponse;

  virtual ~LoginFlow() = default;

protected:
  LoginFlow(PlatformType platform, OnResult onResult) : platform(platform), onResult(std::move(onResult)) {}

  void Begin();               // The screen is busy until there is a result.
  virtual void SignIn() = 0;  // Elsewhere; OnSignInResult tells how that went.
  // The choice, once it is made.
  virtual void SendRequest(std::optional<bool> keepCurrent, Net::ResponseHandler<Response> reply) = 0;
  void OnSignInResult(bool success);
  void Finish(Result result) {
    if (onResult) onResult(result);
  }

private:
  void LinkAccount();
  void OnResponse(const Response& response);
  void OpenChooseProfileWindow(const Usr::Data::UserInfo& other);

  static inline std::weak_ptr<LoginFlow> newest;  // An earlier attempt has nothing more to say.
  const PlatformType platform;
  OnResult onResult;
  Ref<ServiceTimeout> timeout;    // Those elsewhere may never answer.
  bool isSignInFinished = false;  // Or not: they have answered, or were given up.
  std::optional<InputLock> inputLock;
};

class FacebookLoginFlow final : public LoginFlow {
public:
  explicit FacebookLoginFlow(OnResult onResult) : LoginFlow(PlatformType::facebook, std::move(onResult)) {}
  static void Start(OnResult onResult);

private:
  void SignIn() override;
  void SendRequest(std::optional<bool> keepCurrent, Net::ResponseHandler<Response> reply) override;
  std::string userId, token;
};

class SocialPlatformLoginFlow final : public LoginFlow {
public:
  SocialPlatformLoginFlow(OnResult onResult, PlatformType platform) : LoginFlow(platform, std::move(onResult)) {}
  static void Start(OnResult onResult, PlatformType platform = PlatformType::googleplaygames);

private:
  void SignIn() override;
  void SendRequest(std::optional<bool> keepCurrent, Net::ResponseHandler<Response> reply) override;
};

}  // namespace App::Ui
