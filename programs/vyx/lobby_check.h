#pragma once

#include <string>
#include <vector>

// For scripts: each thing of the lobby that isn't where it belongs, one a line. The figures of a hidden page stay away,
// and while the player stands in the lobby, its strip and its bar are there and tell the truth: then it says "all in place".
std::string FindMisplaced(const std::vector<std::string>& words);

std::string FollowLink(const std::vector<std::string>& words);  // For scripts, too.
