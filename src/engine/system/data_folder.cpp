/*
 * Reads and writes files below one root folder. Names go through PathOf first, which throws for
 * those it doesn't accept. Complete files are written under a temporary name and then renamed,
 * while appending changes the file in place. Failed writes throw an Error, but Read returns
 * nothing and Delete ignores the failure.
 */
#include "engine/system/data_folder.h"

#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>

#include <cerrno>
#include <cstdlib>
#include <cstring>
#include <fstream>
#include <sstream>

#include "base/error.h"

namespace Engine {

namespace fs = std::filesystem;

namespace {

[[noreturn]] void Fail(const char* action, const fs::path& path) {
  throw Error(std::string("Can't ") + action + " " + path.string() + ": " + std::strerror(errno));
}

// If `mustSync` is set, waits until the data has reached the disk.
void WriteFile(const fs::path& path, std::string_view content, int flags, mode_t mode, bool mustSync = false) {
  int file = open(path.c_str(), O_WRONLY | O_CREAT | O_CLOEXEC | flags, mode);
  if (file < 0) Fail("create", path);
  // One call may write only a part: if 4096 of 10,000 bytes are written, the loop continues with
  // the other 5904.
  while (!content.empty()) {
    ssize_t writtenSize = write(file, content.data(), content.size());
    if (writtenSize < 0 && errno == EINTR) continue;
    if (writtenSize < 0) {
      close(file);
      Fail("write", path);
    }
    content.remove_prefix(size_t(writtenSize));
  }
  // Keep the result instead of failing here, so that the file is closed in either case.
  bool isSynced = !mustSync || fsync(file) == 0;
  if (close(file) != 0 || !isSynced) Fail("write", path);
}

// Renaming replaces the old file in one step, so readers find either the old content or the new.
// The temporary file is in the same folder because rename can't move files between file systems.
void WriteAtomically(const fs::path& path, std::string_view content, mode_t mode, bool mustSync) {
  fs::create_directories(path.parent_path());
  fs::path temporary = path;
  temporary += ".new";
  try {
    WriteFile(temporary, content, O_TRUNC, mode, mustSync);
    if (rename(temporary.c_str(), path.c_str()) != 0) Fail("write", path);
  } catch (const Error&) {
    // Delete the incomplete file. On a full disk, it would take up space that other files need.
    unlink(temporary.c_str());
    throw;
  }
}

}  // namespace

DataFolder::DataFolder(fs::path root) : root(std::move(root)) {}

fs::path DataFolder::DefaultPath() {
  // A variable that is set but empty counts as missing.
  if (const char* dataHome = std::getenv("XDG_DATA_HOME"); dataHome && *dataHome) return fs::path(dataHome) / "vyx";
  const char* home = std::getenv("HOME");
  return fs::path(home && *home ? home : ".") / ".local/share/vyx";
}

fs::path DataFolder::PathOf(std::string_view name) const {
  fs::path relative(name);
  // A null character would cut the path short when it is passed on as a C string.
  bool isOutside = relative.empty() || relative.is_absolute() || name.find('\0') != name.npos;
  // Compares whole parts, so "a/../b" is rejected but "a..b" is allowed.
  for (const fs::path& part : relative) isOutside |= part == "..";
  if (isOutside) throw Error("\"" + std::string(name) + "\" isn't a file in the data folder");
  return root / relative;
}

std::optional<std::string> DataFolder::Read(std::string_view name) const {
  std::ifstream file(PathOf(name), std::ios::binary);
  std::ostringstream content;
  // An empty file also gives nullopt, because inserting no characters sets the stream's fail bit.
  if (!file || !(content << file.rdbuf())) return std::nullopt;
  return std::move(content).str();
}

void DataFolder::Write(std::string_view name, std::string_view content) {
  WriteAtomically(PathOf(name), content, 0644, /*mustSync*/ false);
}

void DataFolder::WriteSynced(std::string_view name, std::string_view content) {
  WriteAtomically(PathOf(name), content, 0644, /*mustSync*/ true);
}

void DataFolder::WritePrivate(std::string_view name, std::string_view content) {
  WriteAtomically(PathOf(name), content, 0600, /*mustSync*/ true);
}

// Doesn't create the parent folder, so that must exist already. The mode applies only if the file
// is new.
void DataFolder::AppendPrivate(std::string_view name, std::string_view content) {
  WriteFile(PathOf(name), content, O_APPEND, 0600);
}

// Replaces an earlier quarantined file of the same name. A missing file isn't an error.
void DataFolder::Quarantine(std::string_view name) {
  fs::path file = PathOf(name), renamed = file;
  renamed += ".unreadable";
  if (rename(file.c_str(), renamed.c_str()) != 0 && errno != ENOENT) Fail("rename", file);
}

void DataFolder::Delete(std::string_view name) {
  std::error_code none;
  fs::remove(PathOf(name), none);
}

uintmax_t DataFolder::FreeBytes() const {
  std::error_code none;
  fs::create_directories(root, none);  // fs::space fails if the folder doesn't exist.
  // On failure, this is the largest uintmax_t, so an unknown amount looks like plenty of space.
  return fs::space(root, none).available;
}

}  // namespace Engine
