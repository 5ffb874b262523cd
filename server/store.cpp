#include "server/store.h"

#include <sqlite3.h>

#include <algorithm>
#include <filesystem>
#include <initializer_list>
#include <utility>

#include "base/error.h"
#include "base/files.h"
#include "base/logging.h"
#include "server/request_log.h"
#include "server/salvage.h"

namespace Server {

namespace fs = std::filesystem;

constexpr auto ListDefinitions = "SELECT name, sql FROM sqlite_schema WHERE sql IS NOT NULL ORDER BY name";

void Store::ThrowError(const std::string& action) {
  std::string message = std::string("Database error: ") + sqlite3_errmsg(database) + " (" + action + ")";
  int primaryCode = sqlite3_errcode(database) & 0xFF;  // The higher bits only contain details.
  switch (primaryCode) {
    case SQLITE_CORRUPT:
    case SQLITE_NOTADB: throw Damage(message);
    case SQLITE_ERROR:
      // If a table definition is damaged, valid statements fail, too. HasIntactTables checks for this with the query
      // ListDefinitions. If that query itself failed, checking again would cause infinite recursion.
      if (isOpen && action != ListDefinitions && HasIntactTables()) throw InvalidStatement(message);
      throw Damage(message);
    default: throw TemporaryFailure(message);
  }
}

// Returns whether the file defines all tables, indices and triggers of a new database. It may define others, too.
bool Store::HasIntactTables() {
  return std::ranges::includes(Query(ListDefinitions), Store(":memory:").Query(ListDefinitions));
}

// Runs a prepared statement once.
class Store::Statement {
public:
  Statement(Store& store, sqlite3_stmt* statement, std::initializer_list<std::string_view> values)
      : store(store), statement(statement) {
    if (!statement) throw Damage("The server's database is damaged and closed until it is recovered");
    int index = 0;
    for (std::string_view value : values) {
      sqlite3_bind_text(statement, ++index, value.data(), int(value.size()), SQLITE_TRANSIENT);
    }
  }
  ~Statement() { sqlite3_reset(statement); }

  bool Next() {
    int result = sqlite3_step(statement);
    if (result == SQLITE_ROW || result == SQLITE_DONE) return result == SQLITE_ROW;
    store.ThrowError(sqlite3_sql(statement));
  }
  int Columns() const { return sqlite3_column_count(statement); }
  std::string Text(int column = 0) const {
    return {reinterpret_cast<const char*>(sqlite3_column_text(statement, column)),
            size_t(sqlite3_column_bytes(statement, column))};
  }

private:
  Store& store;
  sqlite3_stmt* statement;
};

Store::Store(const std::string& file) : file(file) {
  if (auto folder = fs::path(file).parent_path(); !folder.empty()) fs::create_directories(folder);
  try {
    Open();
  } catch (const Damage& error) {
    Dbg::Logging::Get("default").Error(error.what());
    Recover();
  } catch (...) {
    Close();
    throw;
  }
}

// Copies all readable records into a new file. The old file doesn't change until the new one is complete, so if the
// server is killed before that, it can repeat the recovery.
void Store::Recover() {
  if (wasRecovered)
    throw Failure("The server's database is damaged again. Check the disk, then restart the server to recover it.");
  Close();
  const std::string newFile = file + ".new", backup = file + ".broken";
  auto removeFiles = [](const std::string& database, std::initializer_list<const char*> suffixes) {
    for (const char* suffix : suffixes) fs::remove(database + suffix);
  };
  removeFiles(newFile, {"", "-wal", "-shm"});
  removeFiles(backup, {"", "-wal", "-shm"});
  // Creates the new database. This record lets players start over if their account is lost (see FindOrCreateAccount).
  Store(newFile).Write("server", "rescued", "yes");
  for (const char* suffix : {"", "-wal"}) {
    if (fs::exists(file + suffix)) fs::copy_file(file + suffix, backup + suffix);
  }
  // CheckpointLog uses SQLite, which can't open the copy if its first page is damaged. This page only contains the
  // header and the list of tables, so it can be replaced with that of the new database.
  Salvage::RestoreFirstPage(backup, IOUtils::LoadText(newFile));
  CheckpointLog(backup);
  size_t recordCount = 0;
  {
    Store target(newFile);
    Transaction transaction(target);
    Salvage(IOUtils::LoadText(backup)).ReadAll([&](auto kind, auto key, auto text) {
      target.Write(kind, key, text);
      recordCount++;
    });
    transaction.Commit();
  }
  // If the disk is full, SQLite can't move all records into the new file, and keeps the rest in its write-ahead log.
  if (fs::exists(newFile + "-wal")) throw TemporaryFailure("Can't complete the recovered database " + newFile);
  fs::rename(newFile, file + ".recovered");
  Dbg::Logging::Get("default").Error("The server's database was damaged. Copied " + std::to_string(recordCount) +
                                     " records to a new one and kept the damaged file as " + backup);
  Open();  // This first replaces the damaged file with the recovered one.
  wasRecovered = true;
}

// If a recovery is complete, replaces the damaged file with the new one. First deletes the write-ahead log of the
// damaged file, because SQLite would apply it to the new one. If the server is killed in between, the next start
// continues here.
void Store::ReplaceWithRecoveredFile() {
  const std::string recoveredFile = file + ".recovered";
  if (!fs::exists(recoveredFile)) return;
  for (const char* suffix : {"-wal", "-shm"}) fs::remove(file + suffix);
  fs::rename(recoveredFile, file);
}

// Moves the latest changes from SQLite's write-ahead log, a separate file, into the database file.
void Store::CheckpointLog(const std::string& file) {
  sqlite3* database = nullptr;
  sqlite3_open(file.c_str(), &database);
  // SQLite only notices the log when it reads something. An error doesn't matter here, because this function is only
  // called for damaged databases.
  sqlite3_exec(database, "SELECT * FROM sqlite_schema", nullptr, nullptr, nullptr);
  int result = sqlite3_wal_checkpoint_v2(database, nullptr, SQLITE_CHECKPOINT_TRUNCATE, nullptr, nullptr);
  std::string message = "Can't move the latest changes into " + file + ": " + sqlite3_errmsg(database);
  sqlite3_close(database);
  if (result == SQLITE_FULL) throw TemporaryFailure(message);
  if (result != SQLITE_OK) Dbg::Logging::Get("default").Error(message);
}

void Store::Quarantine(const std::string& kind, const std::string& key, const std::string& text,
                       const std::string& why) {
  Dbg::Logging::Get("default").Error("Can't read a record of the kind \"" + kind + "\", so it was moved to \"damaged " +
                                     kind + "\": " + HideTexts(why));
  Write("damaged " + kind, key, text);
  Delete(kind, key);
}

void Store::Open() {
  ReplaceWithRecoveredFile();
  if (sqlite3_open(file.c_str(), &database) != SQLITE_OK) ThrowError("opening " + file);
  sqlite3_busy_timeout(database, 5000);
  Execute("PRAGMA journal_mode = WAL");
  Execute("PRAGMA synchronous = NORMAL");
  Execute("PRAGMA cache_size = -64000");  // In kB. Enough for the leaderboards of 200,000 players.
  // Overwrites deleted records with zeros. Otherwise, Salvage would restore them.
  Execute("PRAGMA secure_delete = ON");
  CreateTables();
  readStatement = Prepare("SELECT text FROM things WHERE kind = ? AND key = ?");
  writeStatement = Prepare("INSERT INTO things VALUES (?, ?, ?) ON CONFLICT DO UPDATE SET text = excluded.text");
  deleteStatement = Prepare("DELETE FROM things WHERE kind = ? AND key = ?");
  listKeysStatement = Prepare("SELECT key FROM things WHERE kind = ? ORDER BY key");
  isOpen = true;
}

// The table "things" contains everything. The others only repeat parts of it, for queries about many players or clans.
// Triggers in the database keep them up to date, even if an older server writes to it. Only arena scores, and all
// scores from older servers, wait in "unranked" until RankScores processes them.
void Store::CreateTables() {
  constexpr auto version = "1";
  if (Query("PRAGMA user_version")[0][0] == version) return;
  Transaction transaction(*this);
  Execute(R"(
    CREATE TABLE IF NOT EXISTS things (kind TEXT, key TEXT, text TEXT, PRIMARY KEY (kind, key)) WITHOUT ROWID;

    CREATE TABLE IF NOT EXISTS scores (
      ladder TEXT, player TEXT, season INTEGER, score INTEGER, PRIMARY KEY (ladder, player, season)) WITHOUT ROWID;
    CREATE INDEX IF NOT EXISTS best_scores ON scores (ladder, season, score DESC, player);
    -- The number of players in each block of 64 points. With it, a player's rank is found without counting everybody.
    CREATE TABLE IF NOT EXISTS score_blocks (
      ladder TEXT, season INTEGER, block INTEGER, players INTEGER, PRIMARY KEY (ladder, season, block)) WITHOUT ROWID;
    CREATE TRIGGER IF NOT EXISTS count_score AFTER INSERT ON scores
    BEGIN
      INSERT INTO score_blocks VALUES (NEW.ladder, NEW.season, NEW.score / 64, 1)
        ON CONFLICT DO UPDATE SET players = players + 1;
    END;
    CREATE TRIGGER IF NOT EXISTS discount_score AFTER DELETE ON scores
    BEGIN
      UPDATE score_blocks SET players = players - 1
        WHERE ladder = OLD.ladder AND season = OLD.season AND block = OLD.score / 64;
    END;

    CREATE TABLE IF NOT EXISTS unranked (kind TEXT, key TEXT, PRIMARY KEY (kind, key)) WITHOUT ROWID;
    CREATE TRIGGER IF NOT EXISTS note_score BEFORE INSERT ON things WHEN NEW.kind >= 'score/' AND NEW.kind < 'score0'
    BEGIN
      DELETE FROM scores WHERE ladder = substr(NEW.kind, 7) AND player = NEW.key AND season = 0;
      INSERT INTO scores SELECT substr(NEW.kind, 7), NEW.key, 0, CAST(NEW.text AS INTEGER)
        WHERE NEW.text LIKE '% 0';
      INSERT OR IGNORE INTO unranked SELECT NEW.kind, NEW.key WHERE NEW.text NOT LIKE '% 0';
    END;

    CREATE TABLE IF NOT EXISTS clans (
      key TEXT PRIMARY KEY, name TEXT, trophies INTEGER, members INTEGER, has_password INTEGER) WITHOUT ROWID;
    CREATE TRIGGER IF NOT EXISTS note_clan BEFORE INSERT ON things WHEN NEW.kind = 'clan overview'
    BEGIN
      INSERT OR REPLACE INTO clans SELECT NEW.key, lower(NEW.text->>'$.name'), NEW.text->>'$.trophies',
        NEW.text->>'$.memberCount', NEW.text->>'$.usePassword' WHERE json_valid(NEW.text);
    END;
    CREATE TRIGGER IF NOT EXISTS forget_clan BEFORE DELETE ON things WHEN OLD.kind = 'clan overview'
    BEGIN
      DELETE FROM clans WHERE key = OLD.key;
    END;

    -- Write the records of older servers again, so that the triggers fill these tables.
    INSERT INTO things SELECT * FROM things WHERE kind = 'clan overview' OR (kind >= 'score/' AND kind < 'score0')
      ON CONFLICT DO UPDATE SET text = excluded.text;
    PRAGMA user_version = 1)");
  transaction.Commit();
}

sqlite3_stmt* Store::Prepare(const std::string& sql) {
  if (!database) throw Damage("The server's database is damaged and closed until it is recovered");
  sqlite3_stmt* statement = nullptr;
  if (sqlite3_prepare_v2(database, sql.c_str(), -1, &statement, nullptr) != SQLITE_OK) ThrowError(sql);
  return statement;
}

Store::~Store() { Close(); }

void Store::Close() {
  isOpen = false;
  for (sqlite3_stmt** statement : {&readStatement, &writeStatement, &deleteStatement, &listKeysStatement})
    sqlite3_finalize(std::exchange(*statement, nullptr));
  for (const auto& [sql, statement] : std::exchange(queries, {})) sqlite3_finalize(statement);
  sqlite3_close(std::exchange(database, nullptr));
}

void Store::Execute(const char* sql) {
  if (!database) throw Damage("The server's database is damaged and closed until it is recovered");
  if (sqlite3_exec(database, sql, nullptr, nullptr, nullptr) != SQLITE_OK) ThrowError(sql);
}

Store::Transaction::Transaction(Store& store, bool mustReachDisk)
    : store(store), isNested(store.database && !sqlite3_get_autocommit(store.database)) {
  if (!isNested) store.Execute(mustReachDisk ? "PRAGMA synchronous = FULL" : "PRAGMA synchronous = NORMAL");
  store.Execute(isNested ? "SAVEPOINT part" : "BEGIN IMMEDIATE");
}

void Store::Transaction::Commit() {
  store.Execute(isNested ? "RELEASE part" : "COMMIT");
  isCommitted = true;
}

Store::Transaction::~Transaction() {
  if (isCommitted) return;
  // SQLite may already have rolled back the transaction, for example because the disk was full.
  if (!store.database || sqlite3_get_autocommit(store.database)) return;
  try {
    store.Execute(isNested ? "ROLLBACK TO part; RELEASE part" : "ROLLBACK");
  } catch (const Error& error) {
    LogServerError(error.what());
  }
}

std::optional<std::string> Store::Read(std::string_view kind, std::string_view key) {
  Statement row(*this, readStatement, {kind, key});
  return row.Next() ? std::optional(row.Text()) : std::nullopt;
}

void Store::Write(std::string_view kind, std::string_view key, std::string_view text) {
  Statement(*this, writeStatement, {kind, key, text}).Next();
}
void Store::Delete(std::string_view kind, std::string_view key) {
  Statement(*this, deleteStatement, {kind, key}).Next();
}

std::vector<std::string> Store::Keys(std::string_view kind) {
  std::vector<std::string> keys;
  for (Statement result(*this, listKeysStatement, {kind}); result.Next();) keys.push_back(result.Text());
  return keys;
}

std::vector<Store::Row> Store::Query(const std::string& sql, std::initializer_list<std::string_view> values) {
  sqlite3_stmt*& statement = queries[sql];
  if (!statement) statement = Prepare(sql);
  std::vector<Row> foundRows;
  for (Statement result(*this, statement, values); result.Next();) {
    Row& row = foundRows.emplace_back();
    for (int column = 0; column < result.Columns(); column++) row.push_back(result.Text(column));
  }
  return foundRows;
}

}  // namespace Server
