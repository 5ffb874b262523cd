#pragma once

#include <string>

namespace App::Net {

// Returns the WebSocket URL of a real-time match. If `url` starts with "/", it is a path on the game server, whose URL
// is `server`. The match is encrypted only if the connection to the game server is, too.
std::string BattleAddress(const std::string& url, const std::string& server);

}  // namespace App::Net
