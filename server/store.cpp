#include "server/store.h"

#include <sqlite3.h>

#include <filesystem>
#include <initializer_list>
#include <utility>

#include "base/error.h"
#include "base/files.h"
#include "base/logging.h"
#include "server/salvage.h"

namespace Server {

namespace fs = std::filesystem;

void Store::Fail(sqlite3* database, const std::string& what) {
  std::string message = "The server's database: " + what + ": " + sqlite3_errmsg(database);
  switch (sqlite3_errcode(database) & 0xFF) {
    case SQLITE_CORRUPT:
    case SQLITE_NOTADB:
    case SQLITE_ERROR: throw Damage(message);  // Its statements are always the same: only the file can be wrong.
    default: throw Trouble(message);
  }
}

// One use of a prepared statement.
class Store::Statement {
public:
  Statement(sqlite3_stmt* statement, std::initializer_list<std::string_view> values) : statement(statement) {
    if (!statement) throw Damage("The server's database waits for its rescue");
    int place = 0;
    for (std::string_view value : values) {
      sqlite3_bind_text(statement, ++place, value.data(), int(value.size()), SQLITE_TRANSIENT);
    }
  }
  ~Statement() { sqlite3_reset(statement); }

  bool Next() {
    int result = sqlite3_step(statement);
    if (result == SQLITE_ROW || result == SQLITE_DONE) return result == SQLITE_ROW;
    Fail(sqlite3_db_handle(statement), sqlite3_sql(statement));
  }
  std::string Text(int column = 0) const {
    return {reinterpret_cast<const char*>(sqlite3_column_text(statement, column)),
            size_t(sqlite3_column_bytes(statement, column))};
  }

private:
  sqlite3_stmt* statement;
};

Store::Store(const std::string& file) : file(file) {
  if (auto folder = fs::path(file).parent_path(); !folder.empty()) fs::create_directories(folder);
  try {
    Open();
  } catch (const Damage& error) {
    Dbg::Logging::Get("default").Error(error.what());
    Rescue();
  } catch (...) {
    Close();
    throw;
  }
}

// Until the new file takes the place of the old one, that stays as it is: whoever is killed meanwhile does it again.
void Store::Rescue() {
  Close();
  const std::string fresh = file + ".new", aside = file + ".broken";
  auto remove = [](const std::string& database, std::initializer_list<const char*> parts) {
    for (const char* part : parts) fs::remove(database + part);
  };
  remove(fresh, {"", "-wal", "-shm"});
  remove(aside, {"", "-wal", "-shm"});
  Store(fresh).Write("server", "rescued", "yes");
  for (const char* part : {"", "-wal"}) {
    if (fs::exists(file + part)) fs::copy_file(file + part, aside + part);
  }
  Salvage::MendStart(aside, IOUtils::LoadText(fresh));
  MergeLog(aside);
  size_t kept = 0;
  {
    Store into(fresh);
    Change change(into);
    Salvage(IOUtils::LoadText(aside)).ReadAll([&](auto kind, auto key, auto text) {
      into.Write(kind, key, text);
      kept++;
    });
    change.Keep();
  }
  remove(file, {"-wal", "-shm"});
  fs::rename(fresh, file);
  Dbg::Logging::Get("default").Error("The server's database was damaged. It lies in " + aside + " now, and " +
                                     std::to_string(kept) + " of its records go on in a new one.");
  Open();
}

// What was written last lies in a file beside the database.
void Store::MergeLog(const std::string& file) {
  sqlite3* database = nullptr;
  sqlite3_open(file.c_str(), &database);
  int result = sqlite3_wal_checkpoint_v2(database, nullptr, SQLITE_CHECKPOINT_TRUNCATE, nullptr, nullptr);
  if (result != SQLITE_OK) Dbg::Logging::Get("default").Error(std::string(file) + ": " + sqlite3_errmsg(database));
  sqlite3_close(database);
}

void Store::PutAside(const std::string& kind, const std::string& key, const std::string& text, const std::string& why) {
  Dbg::Logging::Get("default").Error("A " + kind + " is damaged and begins anew: " + why);
  Write("damaged " + kind, key, text);
  Delete(kind, key);
}

void Store::Open() {
  if (sqlite3_open(file.c_str(), &database) != SQLITE_OK) Fail(database, "can't open " + file);
  sqlite3_busy_timeout(database, 5000);
  Run("PRAGMA journal_mode = WAL");
  Run("PRAGMA synchronous = NORMAL");
  Run("CREATE TABLE IF NOT EXISTS things (kind TEXT, key TEXT, text TEXT, PRIMARY KEY (kind, key)) WITHOUT ROWID");
  auto prepare = [&](sqlite3_stmt*& statement, const char* sql) {
    if (sqlite3_prepare_v2(database, sql, -1, &statement, nullptr) != SQLITE_OK) Fail(database, sql);
  };
  prepare(read, "SELECT text FROM things WHERE kind = ? AND key = ?");
  prepare(write, "INSERT INTO things VALUES (?, ?, ?) ON CONFLICT DO UPDATE SET text = excluded.text");
  prepare(remove, "DELETE FROM things WHERE kind = ? AND key = ?");
  prepare(all, "SELECT key, text FROM things WHERE kind = ? ORDER BY key");
  prepare(changed, "PRAGMA data_version");
}

Store::~Store() { Close(); }

void Store::Close() {
  for (sqlite3_stmt** statement : {&read, &write, &remove, &all, &changed})
    sqlite3_finalize(std::exchange(*statement, nullptr));
  lists.clear();
  sqlite3_close(std::exchange(database, nullptr));
}

void Store::Run(const char* sql) {
  if (!database) throw Damage("The server's database waits for its rescue");
  if (sqlite3_exec(database, sql, nullptr, nullptr, nullptr) != SQLITE_OK) Fail(database, sql);
}

Store::Change::Change(Store& store)
    : store(store), isWithin(store.database && !sqlite3_get_autocommit(store.database)) {
  store.Run(isWithin ? "SAVEPOINT part" : "BEGIN IMMEDIATE");
}

void Store::Change::Keep() {
  store.Run(isWithin ? "RELEASE part" : "COMMIT");
  isKept = true;
}

Store::Change::~Change() {
  if (isKept) return;
  store.lists.clear();
  if (!store.database || sqlite3_get_autocommit(store.database)) return;  // A full disk has undone it already.
  try {
    store.Run(isWithin ? "ROLLBACK TO part; RELEASE part" : "ROLLBACK");
  } catch (const Error& error) {
    Dbg::Logging::Get("default").Error(error.what());
  }
}

std::optional<std::string> Store::Read(std::string_view kind, std::string_view key) {
  Statement row(read, {kind, key});
  return row.Next() ? std::optional(row.Text()) : std::nullopt;
}

void Store::Write(std::string_view kind, std::string_view key, std::string_view text) {
  Forget(kind);
  Statement(write, {kind, key, text}).Next();
}
void Store::Delete(std::string_view kind, std::string_view key) {
  Forget(kind);
  Statement(remove, {kind, key}).Next();
}

std::vector<std::string> Store::Keys(std::string_view kind) {
  std::vector<std::string> found;
  for (Statement rows(all, {kind}); rows.Next();) found.push_back(rows.Text());
  return found;
}

void Store::Forget(std::string_view kind) {
  if (auto list = lists.find(kind); list != lists.end()) lists.erase(list);
}

Store::List Store::ReadAll(std::string_view kind) {
  Statement version(changed, {});
  version.Next();
  if (std::string now = version.Text(); std::exchange(listsFrom, now) != now) lists.clear();
  if (auto known = lists.find(kind); known != lists.end()) return known->second;
  List found;
  for (Statement rows(all, {kind}); rows.Next();) found.emplace_back(rows.Text(0), rows.Text(1));
  return lists.emplace(kind, std::move(found)).first->second;
}

}  // namespace Server
