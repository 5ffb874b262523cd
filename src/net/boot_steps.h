#pragma once

#include "net/boot_sequence.h"

namespace App::Net {

class Session;

// Returns the steps for starting the game, such as downloading the profile and the game database.
std::vector<BootSequence::BootStep> BootSteps(Session& session);

// Returns the steps for updating the profile when the player returns to the game.
std::vector<BootSequence::BootStep> ResumeSteps(Session& session);

}  // namespace App::Net
