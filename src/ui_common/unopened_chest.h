#pragma once

#include <functional>

#include "net/battle_responses.h"

// Remembers the chest of the last battle until the player has opened it. The new cards in a chest belong to the player
// immediately, so a player who closes the game too early would never see them introduced. Instead, the chest appears at
// the next start.
namespace App::Ui::UnopenedChest {

// Stores the chest if it contains a card that the player didn't have before.
void Keep(const Net::Api::MissionReward& reward);
void Forget();
bool Open(std::function<void()> onClosed);  // Returns false if no chest could be opened.

}  // namespace App::Ui::UnopenedChest
