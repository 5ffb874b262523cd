#pragma once

#include <string>
#include <vector>

// For scripts: finds faults in the lobby, such as a body that is visible on a hidden page, and returns a line for each.
// While the player is idle in the lobby, also checks the HUD and the button bar. The result starts with "all in place"
// if everything could be checked and there are no faults.
std::string CheckLobby(const std::vector<std::string>& arguments);

// For scripts: returns all text keys, such as "STR_OK", that are visible instead of their translations.
std::vector<std::string> FindVisibleTextKeys();

std::string FollowLink(const std::vector<std::string>& arguments);  // For scripts: opens a deep link.
