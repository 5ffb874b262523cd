#include "engine/system/log_file.h"

#include <fcntl.h>
#include <unistd.h>

#include <atomic>
#include <cerrno>
#include <cstring>
#include <filesystem>

#include "base/date.h"
#include "engine/system/clock.h"
#include "engine/system/log.h"

namespace Engine {

// The maximum size in bytes. Without a limit, an error that is repeated every frame could fill the disk.
constexpr int64_t maxSize = 10'000'000;
static std::atomic<int64_t> size = 0;

void LogFile::Open(const std::string& folder) {
  std::string path = folder + "/log.txt";
  std::error_code ignored;  // If the folder can't be used, `open` also fails.
  std::filesystem::create_directories(folder, ignored);
  std::filesystem::rename(path, folder + "/log_previous.txt", ignored);
  // Only the player can read the file, because it can contain links they have opened and text they have shared.
  descriptor = open(path.c_str(), O_WRONLY | O_CREAT | O_TRUNC | O_APPEND | O_CLOEXEC, 0600);
  size = 0;
  if (descriptor < 0) Log(Severity::Warning, "Can't write the log to " + path + ": " + std::strerror(errno));
}

void LogFile::Write(std::string_view message) {
  if (descriptor < 0 || size > maxSize) return;
  std::string entry = FormatDate(Clock::UtcMilliseconds()) + " " + std::string(message);
  size += int64_t(entry.size());
  if (size > maxSize) entry += "The log is too long. Further messages are only written to stderr.\n";
  [[maybe_unused]] ssize_t written = write(descriptor, entry.data(), entry.size());
}

}  // namespace Engine
