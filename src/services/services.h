#pragma once

#include <functional>
#include <string>

#include "base/event.h"
#include "base/json.h"

// Houses outside the game that it works with. Whoever brings one registers it in AGame; as long as there is none, the
// game does without. They answer in a later frame, never inside a call.
namespace App {

class IAds {
public:
  virtual ~IAds() = default;
  virtual void InitializeMediation(const std::string& playerId, bool hasConsent) = 0;
  virtual bool IsRewardedVideoReady() const = 0;
  virtual bool IsInterstitialReady() const = 0;
  virtual bool ShowRewardedVideoIfReady(const std::string& place) = 0;
  virtual bool ShowInterstitialIfReady(const std::string& place) = 0;
  ::Event<const std::string& /*place*/, bool /*completed*/> OnRewardedVideoResult;
  ::Event<> OnInterstitialClosed;
};

class IAnalytics {
public:
  virtual ~IAnalytics() = default;
  virtual void SessionStart(const std::string& playerId) = 0;
  virtual void LogEvent(const std::string& name, const Json& parameters) = 0;  // An object of numbers and texts.
};

// Tells the makers which advertisement brought the player.
class IAttribution {
public:
  virtual ~IAttribution() = default;
  virtual void SetEnabled(bool enabled) = 0;
  virtual void TrackEvent(const std::string& name, const Json& texts) = 0;
  virtual void SetCurrencyCode(const std::string& code) = 0;  // Of the purchases that follow.
};

class ISocialNetwork {
public:
  virtual ~ISocialNetwork() = default;
  virtual void Init(std::function<void()> initialized) = 0;  // Inside the game's first start only.
  virtual bool IsInitialized() const = 0;
  virtual void ActivateApp() = 0;
  virtual void LogAppEvent(const std::string& name, const Json& parameters) = 0;
  virtual bool IsLoggedIn() const = 0;
  virtual void LogOut() = 0;
  virtual void RefreshAccessToken(std::function<void(const std::string& userId, const std::string& token)> refreshed) = 0;

  // The link that opened the game, or that led to its installation; empty for none.
  virtual void GetAppLink(std::function<void(const std::string& link)> found) = 0;
  virtual void FetchDeferredAppLink(std::function<void(const std::string& link)> found) = 0;
};

}  // namespace App
