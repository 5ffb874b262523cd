#pragma once

#include <filesystem>
#include <string>
#include <vector>

namespace Engine {

// The directory of the running executable: the build directory, or the one where the game is installed. Contains the
// directory "content".
std::string ProgramFolder();

// The directories with the game's assets. An installed game has only one. A build has two: "content" contains only
// the generated files, and "source_content" is a link to the others.
std::vector<std::filesystem::path> ContentFolders();

}  // namespace Engine
