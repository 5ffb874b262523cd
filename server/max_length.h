#pragma once

#include <cstddef>

// How long each text may be that players send and the server keeps. Names of players and clans have rules of their own
// (data/player_text.h).
namespace Server::MaxLength {

// What people write, in letters.
constexpr size_t ClanDescription = 120;
constexpr size_t ClanPassword = 30;
constexpr size_t ChatMessage = 200;

// What devices write, in bytes.
constexpr size_t LookPart = 40;      // What is worn, where, and in which colour.
constexpr size_t AccountId = 100;    // In another network.
constexpr size_t OrderId = 200;      // Of a store.
constexpr size_t StoreToken = 2000;  // By which it knows a subscription.
constexpr size_t Other = 2000;
constexpr size_t Repeated = 300;  // Of what they have asked for, in an answer or the log.

}  // namespace Server::MaxLength
