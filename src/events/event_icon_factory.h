#pragma once

#include <vector>

#include "events/map_notif_item.h"
#include "progress/event_model.h"

// Creates the buttons beside the map that open the live events and the news. The caller adds them to a container.
namespace App::Ui::EventIconFactory {

// Returns a button for each of the player's live events: first those that haven't started, then those that are running,
// closing, and ready to join. Each button disappears when the event's rewards can no longer be claimed.
std::vector<Ref<MapNotifItemController>> CreateMapNotifItemsForActiveEvents();
Ref<MapNotifItemController> Create(EventModelPtr eventModel);

Ref<MapNotifItemController> CreateForNews();  // Returns null if there is no news.

}  // namespace App::Ui::EventIconFactory
