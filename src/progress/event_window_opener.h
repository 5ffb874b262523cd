#pragma once

#include <string>
#include <string_view>

#include "progress/event_model.h"

// The ways into a live event's window: from its introduction, by a link, and back from a battle.
namespace App::Ui::EventWindowOpener {

std::string GetWindowName(const Db::LiveOpsEvent& event);
void OpenFromIntroduction(EventModelPtr model);
void DeepLinkOpen(std::string_view eventId);  // Without an id the first one that runs. None opens nothing.
void ReturnFromBattle(bool useSplash, const std::string& closeWindowId, std::string_view eventId);

}  // namespace App::Ui::EventWindowOpener
