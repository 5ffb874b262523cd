#pragma once

#include <functional>
#include <memory>
#include <string>

#include "base/fields.h"
#include "base/ref.h"

namespace App {

namespace Usr {
class User;
}

// Signs in to the device's game service and reports the player's trophies and achievements, which their friends can see
// there.
class SocialPlatformController : public Tracked {
public:
  enum class PlatformType { googleplaygames, gamecenter, facebook };

  virtual ~SocialPlatformController() = default;
  static std::unique_ptr<SocialPlatformController> GetController();  // Creates the controller for this device.

  virtual PlatformType GetPlatformType() const = 0;
  // Signs in to the game service. With `showLoadingWheel`, blocks touch input and shows a loading spinner until the
  // service has responded.
  virtual void Login(std::function<void(bool success)> onComplete, bool showLoadingWheel);
  virtual void Logout() {}
  virtual void ReportTrophies(int trophies);
  virtual void ReportAchievement(const std::string& achievementId);
  virtual void OpenLeaderboards();
  virtual void OpenAchievements();
  virtual void ResetProgress() {}

  bool IsLoggedIn() const;
  std::string GetUserId() const;  // Empty if nobody is signed in.
  // Call this whenever the player's data changes. Reports all trophies and achievements, even if they have been
  // reported before.
  void ProcessUserUpdate(const Usr::User* user);
};
ENUM_NAMES(SocialPlatformController::PlatformType, googleplaygames, gamecenter, facebook)

// Uses Google Play, which has its own IDs for the game's achievements and leaderboard.
class GooglePlayGamesController final : public SocialPlatformController {
public:
  GooglePlayGamesController();

  PlatformType GetPlatformType() const override { return PlatformType::googleplaygames; }
  void Logout() override;
  void ReportTrophies(int trophies) override;
  void ReportAchievement(const std::string& achievementId) override;
  void OpenLeaderboards() override;

private:
  static inline bool activated = false;  // The service is activated only once per process, even if the game restarts.
};

}  // namespace App
