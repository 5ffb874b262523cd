#pragma once

#include "net/boot_sequence.h"

namespace App::Net {

class Session;

// From nothing to a player who can play: consent, profile and features, game database.
std::vector<BootSequence::BootStep> BootSteps(Session& session);

// When the player comes back to the game.
std::vector<BootSequence::BootStep> ResumeSteps(Session& session);

}  // namespace App::Net
