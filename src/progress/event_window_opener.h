#pragma once

#include <string>
#include <string_view>

#include "progress/event_model.h"

// Opens the windows of live events.
namespace App::Ui::EventWindowOpener {

std::string GetWindowName(const Db::LiveOpsEvent& event);
void OpenFromIntroduction(EventModelPtr model);
// Opens the introduction of an event. Without an ID, chooses the first available event. Does nothing if there is none.
void DeepLinkOpen(std::string_view eventId);
// Loads the lobby, and reopens the event's window unless the event has ended.
void ReturnFromBattle(bool useSplash, const std::string& closeWindowId, std::string_view eventId);

}  // namespace App::Ui::EventWindowOpener
