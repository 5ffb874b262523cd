#pragma once

#include <filesystem>
#include <string>
#include <vector>

namespace Engine {

// The folder of the running program: the build folder, or the folder in which the game was installed. It also contains
// the folder "content".
std::string ProgramFolder();

// The folders with the game's assets. An installed game has only one. A build folder has two: "content" contains only
// the generated files, and "source_content" is a link to the others.
std::vector<std::filesystem::path> ContentFolders();

}  // namespace Engine
