#pragma once

#include <vector>

#include "events/map_notif_item.h"
#include "progress/event_model.h"

// Makes the buttons that lead from the map to what goes on. Whoever shows them puts them into a row.
namespace App::Ui::EventIconFactory {

// Each live event of the player: those to come first, then those that run, those that are closing, and those to join.
// They go by themselves when there is nothing left to claim.
std::vector<Ref<MapNotifItemController>> CreateMapNotifItemsForActiveEvents();
Ref<MapNotifItemController> Create(EventModelPtr eventModel);

Ref<MapNotifItemController> CreateForNews();  // None while there is no news.

}  // namespace App::Ui::EventIconFactory
