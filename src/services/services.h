#pragma once

#include <functional>
#include <string>
#include <vector>

#include "base/event.h"
#include "base/json.h"

// Interfaces to third-party services, except for ads (iron_source.h) and purchases (iap_manager.h). To support a
// service, register an implementation in AGame. All services are optional. They respond asynchronously: in a later
// frame, never during a call.
namespace App {

// Collects usage statistics.
class IAnalytics {
public:
  virtual ~IAnalytics() = default;
  virtual void SessionStart(const std::string& playerId) = 0;
  // `parameters` is a JSON object of numbers and strings.
  virtual void LogEvent(const std::string& name, const Json& parameters) = 0;
  virtual void SetUserProperty(const std::string& name, const std::string& value) = 0;
  virtual void SetCurrentScreen(const std::string& screenName, const std::string& screenClass) = 0;
};

// A purchase with the store's signature.
struct StoreReceipt {
  std::string IapData;
  std::string IapSignature;
};

// Finds out which ad brought a player to the game.
class IAttribution {
public:
  virtual ~IAttribution() = default;
  virtual void Start(const std::string& userId) = 0;  // Called once, as soon as the player has given consent.
  virtual void SetEnabled(bool enabled) = 0;
  virtual void TrackEvent(const std::string& name, const Json& values) = 0;
  virtual void SetCurrencyCode(const std::string& code) = 0;  // Applies to all purchases reported afterwards.
  virtual void ValidatePurchase(const StoreReceipt& receipt, const std::string& revenue, const std::string& currency,
                                const std::string& orderId) = 0;
};

// A social network. Players can log in with their account, for example to continue on another device. The network also
// tracks events and provides the deep links that brought players to the game.
class ISocialNetwork {
public:
  virtual ~ISocialNetwork() = default;
  // Initialises the service. Called each time the game starts or restarts, unless the service is already initialised.
  virtual void Init(std::function<void()> onInitialized) = 0;
  virtual bool IsInitialized() const = 0;
  virtual void ActivateApp() = 0;
  virtual void LogAppEvent(const std::string& name, const Json& parameters) = 0;
  virtual bool IsLoggedIn() const = 0;
  // Asks the player to log in. The token is empty if they refuse or if the login fails.
  virtual void LogIn(const std::vector<std::string>& permissions,
                     std::function<void(const std::string& userId, const std::string& token)> onFinished) = 0;
  virtual void LogOut() = 0;
  virtual void RefreshAccessToken(
      std::function<void(const std::string& userId, const std::string& token)> onRefreshed) = 0;

  // GetAppLink finds the deep link that opened the game. FetchDeferredAppLink finds the one that led to its
  // installation. The result is empty if there is none.
  virtual void GetAppLink(std::function<void(const std::string& link)> onFound) = 0;
  virtual void FetchDeferredAppLink(std::function<void(const std::string& link)> onFound) = 0;
};

// The platform's game service, with achievements and leaderboards.
class IGameService {
public:
  virtual ~IGameService() = default;
  virtual void Activate() = 0;  // Called only once per run of the program, before any other function.
  virtual void Authenticate(std::function<void(bool success)> onFinished) = 0;
  virtual bool IsAuthenticated() const = 0;
  virtual std::string UserId() const = 0;
  virtual void SignOut() = 0;
  virtual void ReportProgress(const std::string& achievement, int percent) = 0;
  virtual void ReportScore(const std::string& leaderboard, int64_t score) = 0;
  virtual void ShowLeaderboard(const std::string& leaderboard) = 0;
  virtual void ShowAchievements() = 0;
};

// Records the screens of a few players, so that the developers can see where players get stuck.
class IScreenRecorder {
public:
  virtual ~IScreenRecorder() = default;
  virtual void StartRecording(const std::string& apiKey, int framesPerSecond) = 0;
  virtual void TrackEvent(const std::string& name) = 0;
};

// Reports crashes to the developers.
class ICrashReporter {
public:
  virtual ~ICrashReporter() = default;
  virtual void Start(const std::string& projectId, const std::string& version, const std::string& userId) = 0;
};

}  // namespace App
