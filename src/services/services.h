#pragma once

#include <functional>
#include <string>
#include <vector>

#include "base/event.h"
#include "base/json.h"

// Houses outside the game that it works with; advertisers (iron_source.h) and the store (iap_manager.h) have files of
// their own. Whoever brings one registers it in AGame; as long as there is none, the game does without. They answer in
// a later frame, never inside a call.
namespace App {

// Counts what players do.
class IAnalytics {
public:
  virtual ~IAnalytics() = default;
  virtual void SessionStart(const std::string& playerId) = 0;
  virtual void LogEvent(const std::string& name, const Json& parameters) = 0;  // An object of numbers and texts.
  virtual void SetUserProperty(const std::string& name, const std::string& value) = 0;
  virtual void SetCurrentScreen(const std::string& screenName, const std::string& screenClass) = 0;
};

// A purchase with the store's signature of it.
struct StoreReceipt {
  std::string IapData;
  std::string IapSignature;
};

// Tells the makers which advertisement brought the player.
class IAttribution {
public:
  virtual ~IAttribution() = default;
  virtual void Start(const std::string& userId) = 0;  // Once, as soon as the player agrees.
  virtual void SetEnabled(bool enabled) = 0;
  virtual void TrackEvent(const std::string& name, const Json& texts) = 0;
  virtual void SetCurrencyCode(const std::string& code) = 0;  // Of the purchases that follow.
  virtual void ValidatePurchase(const StoreReceipt& receipt, const std::string& revenue, const std::string& currency,
                                const std::string& orderId) = 0;
};

// Where the player has friends, and maybe a login for another device.
class ISocialNetwork {
public:
  virtual ~ISocialNetwork() = default;
  virtual void Init(std::function<void()> initialized) = 0;  // Inside the game's first start only.
  virtual bool IsInitialized() const = 0;
  virtual void ActivateApp() = 0;
  virtual void LogAppEvent(const std::string& name, const Json& parameters) = 0;
  virtual bool IsLoggedIn() const = 0;
  // Asks the player. Without a token they didn't want to, or it went wrong.
  virtual void LogIn(const std::vector<std::string>& permissions,
                     std::function<void(const std::string& userId, const std::string& token)> finished) = 0;
  virtual void LogOut() = 0;
  virtual void RefreshAccessToken(
      std::function<void(const std::string& userId, const std::string& token)> refreshed) = 0;

  // The link that opened the game, or that led to its installation; empty for none.
  virtual void GetAppLink(std::function<void(const std::string& link)> found) = 0;
  virtual void FetchDeferredAppLink(std::function<void(const std::string& link)> found) = 0;
};

// The phone's own house for games, with achievements and ladders.
class IGameService {
public:
  virtual ~IGameService() = default;
  virtual void Activate() = 0;  // Once in a process, before all else.
  virtual void Authenticate(std::function<void(bool success)> finished) = 0;
  virtual bool IsAuthenticated() const = 0;
  virtual std::string UserId() const = 0;
  virtual void SignOut() = 0;
  virtual void ReportProgress(const std::string& achievement, int percent) = 0;
  virtual void ReportScore(const std::string& leaderboard, int64_t score) = 0;
  virtual void ShowLeaderboard(const std::string& leaderboard) = 0;
  virtual void ShowAchievements() = 0;
};

// Films the screens of a few players, so that the makers see where they get stuck.
class IScreenRecorder {
public:
  virtual ~IScreenRecorder() = default;
  virtual void StartRecording(const std::string& apiKey, int framesPerSecond) = 0;
  virtual void TrackEvent(const std::string& name) = 0;
};

// Tells the makers when the program has crashed.
class ICrashReporter {
public:
  virtual ~ICrashReporter() = default;
  virtual void Start(const std::string& projectId, const std::string& version, const std::string& userId) = 0;
};

}  // namespace App
