#include <gtest/gtest.h>
#include <sys/ptrace.h>
#include <sys/syscall.h>
#include <sys/wait.h>

#include <algorithm>
#include <csignal>
#include <filesystem>

#include "../folder.h"
#include "base/files.h"
#include "server/store.h"

// Tests how the server's database handles mistakes in statements and damaged files.

namespace {

struct StoreTest : testing::Test {
  Folder folder;
  std::string file = folder.Path / "server.db";

  static std::string DamageHeader(std::string database) { return database.replace(16, 8, 8, '?'); }
  bool WasRecovered() const { return std::filesystem::exists(file + ".broken"); }
};

}  // namespace

TEST_F(StoreTest, InvalidStatementIsNoDamage) {
  Server::Store store(file);
  store.Write("player", "ann", "secret");
  const std::string statement = "SELECT colour FROM things WHERE key = ?";
  try {
    store.Query(statement, {"secret"});
    FAIL();
  } catch (const Server::Store::InvalidStatement& error) {
    EXPECT_NE(std::string(error.what()).find(statement), std::string::npos) << error.what();
    EXPECT_EQ(std::string(error.what()).find("secret"), std::string::npos) << error.what();
  }
  // This statement is valid, but fails while it runs.
  EXPECT_THROW(store.Query("SELECT json(text) FROM things"), Server::Store::InvalidStatement);
  EXPECT_EQ(store.Read("player", "ann"), "secret");
}

// SQLite reports a damaged table definition in the same way as a mistake in a statement that uses the table.
TEST_F(StoreTest, DamagedDefinitionOfTableIsDamage) {
  Server::Store store(file);
  store.Write("clan overview", "c1", R"({"name":"Larks"})");
  Server::Store(file).Query("DROP TABLE clans");
  const std::string clans = "SELECT name FROM clans";
  EXPECT_THROW(store.Query(clans), Server::Store::Damage);
  store.Recover();
  EXPECT_EQ(store.Query(clans), std::vector<Server::Store::Row>{{"larks"}});
}

TEST_F(StoreTest, RecoversOnlyOnceUntilRestart) {
  Server::Store(file).Write("player", "ann", "1");
  IOUtils::Save(DamageHeader(IOUtils::LoadText(file)), file);
  auto store = std::make_unique<Server::Store>(file);
  EXPECT_TRUE(WasRecovered());
  EXPECT_THROW(store->Recover(), Server::Store::Failure);
  EXPECT_EQ(store->Read("player", "ann"), "1");
  store = std::make_unique<Server::Store>(file);
  store->Recover();
  EXPECT_EQ(store->Read("player", "ann"), "1");
}

namespace {

// The system calls that rename or delete a file.
constexpr uint64_t folderChanges[] = {
#ifdef SYS_rename
    SYS_rename, SYS_unlink,
#endif
    SYS_renameat, SYS_renameat2, SYS_unlinkat};

// Recovers a database in another process, and kills that process right before it renames or deletes a file for the
// `count`th time. Returns false if the process finishes before that.
bool IsKilledWhileRecovering(const std::string& file, int count) {
  pid_t process = fork();
  if (process == 0) {
    if (ptrace(PTRACE_TRACEME, 0, nullptr, nullptr) != 0) _exit(1);
    raise(SIGSTOP);
    Server::Store backup(file);  // While the file is open twice, SQLite keeps the latest changes in a separate file.
    Server::Store(file).Recover();
    _exit(0);
  }
  int status = 0;
  while (waitpid(process, &status, 0) == process && WIFSTOPPED(status)) {
    ptrace(PTRACE_SETOPTIONS, process, nullptr, PTRACE_O_TRACESYSGOOD);
    __ptrace_syscall_info call{};
    ptrace(PTRACE_GET_SYSCALL_INFO, process, sizeof call, &call);
    bool isChange = call.op == PTRACE_SYSCALL_INFO_ENTRY && std::ranges::count(folderChanges, call.entry.nr) > 0;
    if (isChange && --count == 0) kill(process, SIGKILL);
    else ptrace(PTRACE_SYSCALL, process, nullptr, nullptr);
  }
  EXPECT_TRUE(WIFSIGNALED(status) || WEXITSTATUS(status) == 0);
  return WIFSIGNALED(status);
}

}  // namespace

TEST_F(StoreTest, KeepsLatestChangesIfKilledDuringRecovery) {
  int count = 1;
  for (bool wasKilled = true; wasKilled; count++) {
    Server::Store(file).Write("player", "ann", std::to_string(count));
    std::string database, latestChanges;
    {
      Server::Store store(file);
      store.Write("player", "ann", "latest");
      database = IOUtils::LoadText(file);
      latestChanges = IOUtils::LoadText(file + "-wal");
    }
    IOUtils::Save(database, file);
    IOUtils::Save(latestChanges, file + "-wal");
    wasKilled = IsKilledWhileRecovering(file, count);
    ASSERT_EQ(Server::Store(file).Read("player", "ann"), "latest") << "killed before change " << count;
  }
  EXPECT_GT(count, 5);
}
