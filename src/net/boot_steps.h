#pragma once

#include "net/boot_sequence.h"

namespace App::Net {

class Session;

// The steps at the start of the game, such as downloading the profile and the game database.
std::vector<BootSequence::BootStep> BootSteps(Session& session);

// The steps when the player returns to the game.
std::vector<BootSequence::BootStep> ResumeSteps(Session& session);

}  // namespace App::Net
