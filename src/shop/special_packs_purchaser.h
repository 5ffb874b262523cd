#pragma once

#include "data/inbox.h"
#include "ui_common/card_memory.h"

// Shows what was in a pack that the server has just credited: in a chest, on the player's own figure, or as coins and
// gems that fly to their counters.
namespace App::Ui::SpecialPacksPurchaser {

// `reward` is what the server gave, `before` the player as they were without it. A pack that was paid for is also
// thanked for.
void ProcessReward(const Usr::Data::ShopOfferMessage& offer, const Db::Reward& reward,
                   const Data::UserStatusData& before, bool showConfirmPopUp);

}  // namespace App::Ui::SpecialPacksPurchaser
