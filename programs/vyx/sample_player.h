#pragma once

namespace App::Net {
class Session;
}

// Creates a player who has played for a while, for screens that are shown without a server. Requests to the server
// aren't answered.
void MakeSamplePlayer(App::Net::Session& session);
