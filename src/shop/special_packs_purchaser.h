#pragma once

#include "data/inbox.h"
#include "ui_common/card_memory.h"

// Presents the contents of a pack that the server has just credited: in a chest, on the player's summoner, or as coins
// and gems that fly to their counters.
namespace App::Ui::SpecialPacksPurchaser {

// `reward` is what the server credited, and `previousStatus` is the player's state before that. `showConfirmPopUp` adds
// a message that confirms the purchase, unless the contents are shown in a chest or on the summoner.
void ProcessReward(const Usr::Data::ShopOfferMessage& offer, const Db::Reward& reward,
                   const Data::UserStatusData& previousStatus, bool showConfirmPopUp);

}  // namespace App::Ui::SpecialPacksPurchaser
