#pragma once

namespace App::Net {
class Session;
}

// Somebody who has played for a while, for screens that are looked at without a server. What they ask of it stays
// unanswered.
void MakeSamplePlayer(App::Net::Session& session);
