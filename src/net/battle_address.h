#pragma once

#include <string>

namespace App::Net {

// Where the line of a real-time match leads. "/battle?..." lies on the game's own server, by whatever name that is
// reached. Who plays without TLS there fights without it.
std::string BattleAddress(const std::string& url, const std::string& server);

}  // namespace App::Net
