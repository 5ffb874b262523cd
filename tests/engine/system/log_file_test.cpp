/*
 * Opens log files in temporary folders and checks what is left in them after restarts, failed
 * writes and a flood of messages. The log file is global: each Open replaces the one before, and
 * Log then writes to the current one.
 */
#include "engine/system/log_file.h"

#include <gtest/gtest.h>
#include <sys/resource.h>

#include <csignal>

#include "../../folder.h"
#include "base/files.h"
#include "engine/system/log.h"

using Engine::Severity;

TEST(LogFileTest, KeepsLogOfPreviousStart) {
  Folder folder;
  std::string data = folder.Path / "new folder";
  for (const char* start : {"first", "second", "third"}) {
    Engine::LogFile::Open(data);
    Engine::Log(Severity::Error, start, "a test");
  }
  std::string log = IOUtils::LoadText(data + "/log.txt");
  // Skips everything before the first space, which differs from run to run. Only the last two
  // starts are kept, so "first" is gone.
  EXPECT_EQ(log.substr(log.find(' ')), " error: third\n  in a test\n");
  EXPECT_TRUE(IOUtils::LoadText(data + "/log_previous.txt").ends_with(" error: second\n  in a test\n"));
}

TEST(LogFileTest, FailedWritesDoNotStopTheGame) {
  Folder folder;
  Engine::LogFile::Open(folder.Path);
  rlimit usual;
  getrlimit(RLIMIT_FSIZE, &usual);
  // By default, exceeding the size limit kills the process with this signal. When it is ignored,
  // the write just fails, as on a full disk.
  auto handler = std::signal(SIGXFSZ, SIG_IGN);
  // Only the soft limit is lowered, so it can be raised again below.
  rlimit small{.rlim_cur = 10, .rlim_max = usual.rlim_max};
  setrlimit(RLIMIT_FSIZE, &small);
  Engine::Log(Severity::Log, "The disk is full.");
  Engine::Log(Severity::Log, "The disk is still full.");
  setrlimit(RLIMIT_FSIZE, &usual);
  std::signal(SIGXFSZ, handler);
  EXPECT_EQ(IOUtils::LoadText(folder.Path / "log.txt").size(), 10u);

  IOUtils::Save("", folder.Path / "file");
  Engine::LogFile::Open(folder.Path / "file");  // Can't be created, because the parent isn't a folder.
  Engine::Log(Severity::Log, "There is no log file.");
  EXPECT_EQ(Engine::LogFile::Descriptor(), -1);
}

// An error that is repeated in every frame must not fill the disk.
TEST(LogFileTest, LimitsItsSize) {
  Folder folder;
  Engine::LogFile::Open(folder.Path);
  // Tries to write 15 MB. The file must stop near 11 MB and end with a note that explains why.
  for (int i = 0; i < 15; i++) Engine::LogFile::Write(std::string(1'000'000, 'x') + "\n");
  std::string log = IOUtils::LoadText(folder.Path / "log.txt");
  EXPECT_LT(log.size(), 11'100'000u);
  EXPECT_TRUE(log.ends_with("The log is too long. Further messages are only written to stderr.\n"));
}
