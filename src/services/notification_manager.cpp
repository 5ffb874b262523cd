/*
 * Remembers in saved data whether the system's permission dialog was shown, and hands a push token
 * to the game server through the session's account actions.
 */
#include "services/notification_manager.h"

#include "engine/system/settings.h"
#include "net/account_actions.h"
#include "net/session.h"
#include "ui/ui_context.h"

namespace App {

constexpr auto DialogShownKey = "notificationsAlreadyShown";

bool NotificationManager::AlreadyShownSystemDialog() const { return context.DataSaver->GetBool(DialogShownKey); }
void NotificationManager::SetAlreadyShownSystemDialog(bool shown) { context.DataSaver->Save(DialogShownKey, shown); }

void NotificationManager::IdsAvailable(const std::string&, const std::string& pushToken) {
  // An empty token leaves Registered as it was and sends nothing.
  if (pushToken.empty()) return;
  Registered = true;
  context.Session->Actions.Accounts->RegisterForNotifications("android", pushToken, {});
}

}  // namespace App
