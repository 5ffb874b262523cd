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

// The phone's game service, as the game sees it: signing in, and what the player's friends there may see of their
// deeds.
class SocialPlatformController : public Tracked {
public:
  enum class PlatformType { googleplaygames, gamecenter, facebook };

  virtual ~SocialPlatformController() = default;
  static std::unique_ptr<SocialPlatformController> GetController();  // Of this device.

  virtual PlatformType GetPlatformType() const = 0;
  // The wheel turns on until somebody hides "SocialLogin".
  virtual void Login(std::function<void(bool success)> onComplete, bool showLoadingWheel);
  virtual void Logout() {}
  virtual void ReportTrophies(int trophies);
  virtual void ReportAchievement(const std::string& achievementId);
  virtual void OpenLeaderboards();
  virtual void OpenAchievements();
  virtual void ResetProgress() {}

  bool IsLoggedIn() const;
  std::string GetUserId() const;                  // Empty for nobody.
  void ProcessUserUpdate(const Usr::User* user);  // The player has changed. What was reported before is reported again.
};
ENUM_NAMES(SocialPlatformController::PlatformType, googleplaygames, gamecenter, facebook)

// It has names of its own for the game's achievements and its ladder.
class GooglePlayGamesController final : public SocialPlatformController {
public:
  GooglePlayGamesController();

  PlatformType GetPlatformType() const override { return PlatformType::googleplaygames; }
  void Logout() override;
  void ReportTrophies(int trophies) override;
  void ReportAchievement(const std::string& achievementId) override;
  void OpenLeaderboards() override;

private:
  static inline bool activated = false;  // Once in a process, however often the game restarts.
};

}  // namespace App
