#pragma once

#include <string>
#include <string_view>

#include "progress/event_model.h"

// Opens live event windows.
namespace App::Ui::EventWindowOpener {

std::string GetWindowName(const Db::LiveOpsEvent& event);
void OpenFromIntroduction(EventModelPtr model);
// Opens an event's introduction. If `eventId` is empty, picks the first available event. Does nothing if the requested
// event isn't available, or if there is none.
void DeepLinkOpen(std::string_view eventId);
// Loads the lobby, and reopens the event's window unless the event has ended.
void ReturnFromBattle(bool useSplash, const std::string& closeWindowId, std::string_view eventId);

}  // namespace App::Ui::EventWindowOpener
