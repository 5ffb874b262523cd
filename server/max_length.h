#pragma once

#include <cstddef>

// The maximum length of texts that players send and the server stores. Names of players and clans have their own rules
// (data/player_text.h).
namespace Server::MaxLength {

// Texts that people write, in characters.
constexpr size_t ClanDescription = 120;
constexpr size_t ClanPassword = 30;
constexpr size_t ChatMessage = 200;

// Texts that devices create, in bytes.
constexpr size_t LookPart = 40;      // The name of a part of the player's look, such as "hat", or of a skin colour.
constexpr size_t AccountId = 100;    // The id in another network.
constexpr size_t OrderId = 200;      // The order number of a store.
constexpr size_t StoreToken = 2000;  // The token by which the store identifies a subscription.
constexpr size_t Other = 2000;
constexpr size_t Repeated = 300;  // An error message in a response, which can repeat a player's text.

}  // namespace Server::MaxLength
