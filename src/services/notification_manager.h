#pragma once

#include <string>

#include "base/ref.h"

namespace Lib::Ui {
struct UiContext;
}

namespace App {

// Messages that reach the player while the game is closed. Nobody sends any yet: what it does is to tell the game's
// server where this device can be reached, as soon as a service says so.
class NotificationManager : public Tracked {
public:
  enum class PromptReason { Social, DailyGacha };

  explicit NotificationManager(const Lib::Ui::UiContext& context) : context(context) {}

  bool AlreadyShownSystemDialog() const;  // On this device. The system asks only once.
  void SetAlreadyShownSystemDialog(bool shown);
  bool AlreadyAskedThisSession = false;
  bool Registered = false;

  void IdsAvailable(const std::string& userId, const std::string& pushToken);

  // For a service that wants to know.
  void Init() {}
  void ProvideConsent(bool) {}
  void Register() {}
  void EnableDebugging() {}
  void OnSessionResume() {}
  void PerformNotificationDeeplink() {}

private:
  const Lib::Ui::UiContext& context;
};

}  // namespace App
