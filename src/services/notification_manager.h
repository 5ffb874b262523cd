#pragma once

#include <string>

#include "base/ref.h"

namespace Lib::Ui {
struct UiContext;
}

namespace App {

// Push notifications. None are sent yet, because there is no notification service. When one is added, it has to pass
// the device's push token to IdsAvailable, which sends it to the game server.
class NotificationManager : public Tracked {
public:
  enum class PromptReason { Social, DailyGacha };

  explicit NotificationManager(const Lib::Ui::UiContext& context) : context(context) {}

  // True if the device has asked the player for permission to show notifications, which it does only once.
  bool AlreadyShownSystemDialog() const;
  void SetAlreadyShownSystemDialog(bool shown);
  bool AlreadyAskedThisSession = false;
  bool Registered = false;

  void IdsAvailable(const std::string& userId, const std::string& pushToken);

  // Placeholders for a future notification service. They do nothing yet.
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
