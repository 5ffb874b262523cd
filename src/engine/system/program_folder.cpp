/*
 * Locates the program and its assets through Linux's /proc/self/exe link, so the result doesn't
 * depend on the working directory.
 */
#include "engine/system/program_folder.h"

namespace Engine {

namespace fs = std::filesystem;

std::string ProgramFolder() { return fs::read_symlink("/proc/self/exe").parent_path(); }

std::vector<fs::path> ContentFolders() {
  const fs::path folder = ProgramFolder();
  if (!fs::exists(folder / "source_content")) return {folder / "content"};
  return {folder / "source_content", folder / "content"};
}

}  // namespace Engine
