#pragma once

#include <string>
#include <vector>

// For scripts: returns a line for each thing in the lobby that is wrong, such as a body that is visible on a hidden
// page. While the player is idle in the lobby, this includes the HUD, its numbers and the button bar, and the result is
// "all in place" if there are no mistakes.
std::string CheckLobby(const std::vector<std::string>& words);

std::string FollowLink(const std::vector<std::string>& words);  // For scripts: follows a link into the game.
