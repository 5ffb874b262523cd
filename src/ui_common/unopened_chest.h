#pragma once

#include <functional>

#include "net/battle_responses.h"

// Who comes out of a chest stands in the team at once. Whoever closes the game before they have met them finds the chest
// of their last fight at the next start.
namespace App::Ui::UnopenedChest {

void Keep(const Net::Api::MissionReward& won);  // Only with a card that is the player's first of its kind.
void Forget();
bool Open(std::function<void()> onClosed);  // There may be none.

}  // namespace App::Ui::UnopenedChest
