#pragma once

#include "server/turn.h"

namespace Server {

std::string NewKey();  // That nobody guesses.

// Accounts as they lie in the store, and what players see of each other.
Account NewAccount(const Db::Data& data, Store& store, int64_t now);
std::optional<Account> ReadAccount(Store& store, const std::string& key);
void WriteAccount(Store& store, const Account& account);

// By which the player finds back from a new device.
std::string RecoveryToken(const Account& account);

// Nobody is told the key of another, since whoever has it is that player. Their own they may recognise.
std::string KeyFor(const Account& viewer, const Account& account);
Usr::Data::UserInfo PublicInfo(const Account& viewer, const Account& account, const Db::Data& data);
std::optional<Usr::Data::UserInfo> FindPlayer(Turn& turn, const std::string& key);  // Also one of the made-up ones.

// A player who doesn't exist, always the same for one number. There are as many as anybody wants.
Usr::Data::UserInfo MakeUpPlayer(const Db::Data& data, unsigned number, int cardLevel, int trophies,
                                 std::string_view arena);

}  // namespace Server
