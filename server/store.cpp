#include "server/store.h"

#include <sqlite3.h>

#include <filesystem>
#include <initializer_list>
#include <utility>

#include "base/error.h"
#include "base/logging.h"

namespace Server {

// One use of a prepared statement.
class Store::Statement {
public:
  Statement(sqlite3_stmt* statement, std::initializer_list<std::string_view> values) : statement(statement) {
    int place = 0;
    for (std::string_view value : values) {
      sqlite3_bind_text(statement, ++place, value.data(), static_cast<int>(value.size()), SQLITE_TRANSIENT);
    }
  }
  ~Statement() { sqlite3_reset(statement); }

  bool Next() {
    int result = sqlite3_step(statement);
    if (result == SQLITE_ROW || result == SQLITE_DONE) return result == SQLITE_ROW;
    std::string why = std::string("The server's database: ") + sqlite3_errmsg(sqlite3_db_handle(statement));
    if (result == SQLITE_CORRUPT) throw Damage(why);
    throw Error(why);
  }
  std::string Text(int column = 0) const {
    return {reinterpret_cast<const char*>(sqlite3_column_text(statement, column)),
            static_cast<size_t>(sqlite3_column_bytes(statement, column))};
  }

private:
  sqlite3_stmt* statement;
};

Store::Store(const std::string& file) : file(file) {
  if (auto folder = std::filesystem::path(file).parent_path(); !folder.empty())
    std::filesystem::create_directories(folder);
  try {
    Open();
  } catch (const Error& error) {
    if (!IsDamaged()) throw;
    Dbg::Logging::Get("default").Error(error.what());
    Rescue();
  }
}

// The rows before the damaged part and those behind it. Whom that leaves out begins anew.
void Store::Rescue() {
  std::string fresh = file + ".new", aside = file + ".broken";
  for (const char* side : {"", "-wal", "-shm"}) std::filesystem::remove(fresh + side);
  size_t kept = 0;
  {
    Store into(fresh);
    Change change(into);
    for (const char* order : {"", " DESC"}) {
      std::string sql = std::string("SELECT kind, key, text FROM things ORDER BY kind") + order + ", key" + order;
      sqlite3_stmt* rows = nullptr;
      if (sqlite3_prepare_v2(database, sql.c_str(), -1, &rows, nullptr) != SQLITE_OK) break;
      try {
        for (Statement row(rows, {}); row.Next(); kept++) {
          if (into.Read(row.Text(0), row.Text(1))) break;  // From here on the way from the front has been.
          into.Write(row.Text(0), row.Text(1), row.Text(2));
        }
      } catch (const Damage&) {
      }
      sqlite3_finalize(rows);
    }
    into.Write("server", "rescued", "yes");
    change.Keep();
  }
  Close();
  std::filesystem::rename(file, aside);
  for (const char* side : {"-wal", "-shm"}) std::filesystem::remove(file + side);
  std::filesystem::rename(fresh, file);
  Dbg::Logging::Get("default").Error("The server's database was damaged. It lies in " + aside + " now, and " +
                                     std::to_string(kept) + " of its records go on in a new one.");
  Open();
}

void Store::PutAside(const std::string& kind, const std::string& key, const std::string& text, const std::string& why) {
  Dbg::Logging::Get("default").Error("A " + kind + " is damaged and begins anew: " + why);
  Write("damaged " + kind, key, text);
  Delete(kind, key);
}

bool Store::IsDamaged() const {
  int code = sqlite3_errcode(database) & 0xFF;
  return code == SQLITE_NOTADB || code == SQLITE_CORRUPT;
}

void Store::Open() {
  if (sqlite3_open(file.c_str(), &database) != SQLITE_OK)
    throw Error("Can't open " + file + ": " + sqlite3_errmsg(database));
  sqlite3_busy_timeout(database, 5000);
  Run("PRAGMA journal_mode = WAL");
  Run("PRAGMA synchronous = NORMAL");
  Run("CREATE TABLE IF NOT EXISTS things (kind TEXT, key TEXT, text TEXT, PRIMARY KEY (kind, key)) WITHOUT ROWID");
  auto prepare = [&](sqlite3_stmt*& statement, const char* sql) {
    if (sqlite3_prepare_v2(database, sql, -1, &statement, nullptr) != SQLITE_OK)
      throw Error(std::string("The server's database: ") + sqlite3_errmsg(database));
  };
  prepare(read, "SELECT text FROM things WHERE kind = ? AND key = ?");
  prepare(write, "INSERT INTO things VALUES (?, ?, ?) ON CONFLICT DO UPDATE SET text = excluded.text");
  prepare(remove, "DELETE FROM things WHERE kind = ? AND key = ?");
  prepare(all, "SELECT key, text FROM things WHERE kind = ? ORDER BY key");
}

Store::~Store() { Close(); }

void Store::Close() {
  for (sqlite3_stmt** statement : {&read, &write, &remove, &all}) sqlite3_finalize(std::exchange(*statement, nullptr));
  sqlite3_close(std::exchange(database, nullptr));
}

void Store::Run(const char* sql) {
  char* why = nullptr;
  if (sqlite3_exec(database, sql, nullptr, nullptr, &why) == SQLITE_OK) return;
  std::string message = std::string(sql) + ": " + (why ? why : "failed");
  sqlite3_free(why);
  throw Error("The server's database: " + message);
}

Store::Change::Change(Store& store) : store(store), isWithin(!sqlite3_get_autocommit(store.database)) {
  store.Run(isWithin ? "SAVEPOINT part" : "BEGIN IMMEDIATE");
}

void Store::Change::Keep() {
  store.Run(isWithin ? "RELEASE part" : "COMMIT");
  isKept = true;
}

Store::Change::~Change() {
  if (isKept || sqlite3_get_autocommit(store.database)) return;  // A full disk has undone it already.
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
  Statement(write, {kind, key, text}).Next();
}
void Store::Delete(std::string_view kind, std::string_view key) { Statement(remove, {kind, key}).Next(); }

std::vector<std::string> Store::Keys(std::string_view kind) {
  std::vector<std::string> found;
  for (Statement rows(all, {kind}); rows.Next();) found.push_back(rows.Text());
  return found;
}

std::vector<std::pair<std::string, std::string>> Store::ReadAll(std::string_view kind) {
  std::vector<std::pair<std::string, std::string>> found;
  for (Statement rows(all, {kind}); rows.Next();) found.emplace_back(rows.Text(0), rows.Text(1));
  return found;
}

}  // namespace Server
