#pragma once

#include <initializer_list>
#include <map>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "base/fields.h"

struct sqlite3;
struct sqlite3_stmt;

namespace Server {

// The server's database: stores strings by kind and key in a single file. All writes within a Transaction are applied
// atomically, even if the server is killed. A nested Transaction can be rolled back separately.
class Store {
public:
  explicit Store(const std::string& file);
  Store(const Store&) = delete;
  ~Store();

  std::optional<std::string> Read(std::string_view kind, std::string_view key);
  void Write(std::string_view kind, std::string_view key, std::string_view text);
  void Delete(std::string_view kind, std::string_view key);
  std::vector<std::string> Keys(std::string_view kind);  // Sorted.

  // Runs an SQL query and returns its rows. Use it for everything that can't be found by kind and key. The prepared
  // statement is cached, so pass everything that differs between calls in `values`.
  using Row = std::vector<std::string>;
  std::vector<Row> Query(const std::string& sql, std::initializer_list<std::string_view> values = {});

  // Returns nullopt if the record doesn't exist or can't be read. An unreadable record is moved to the kind "damaged
  // player" (or "damaged clan" and so on).
  template <class Record>
  std::optional<Record> ReadAs(const std::string& kind, const std::string& key) {
    std::optional<std::string> text = Read(kind, key);
    try {
      if (text) return ReadRecord<Record>(Json::Parse(*text, kind));
    } catch (const Error& error) {
      Quarantine(kind, key, *text, error.what());
    }
    return std::nullopt;
  }

  class Failure : public Error {
  public:
    using Error::Error;
  };
  // A problem that may resolve itself, for example because the disk is full or another program has locked the file.
  class TemporaryFailure : public Failure {
  public:
    using Failure::Failure;
  };
  // A part of the database file can't be read. Recover copies all readable records into a new file. It can only be used
  // once until the server is restarted: if the new file is damaged, too, the disk is probably faulty, and with many
  // players each recovery takes minutes.
  class Damage : public Failure {
  public:
    using Failure::Failure;
  };
  void Recover();

  // There is a mistake in an SQL statement. The message contains the statement without its values. This isn't a
  // Failure, because the file is intact, and the same request would fail again.
  class InvalidStatement : public Error {
  public:
    using Error::Error;
  };

  class Transaction {
  public:
    // If `mustReachDisk` is true, Commit waits until everything has been flushed to the disk. Otherwise, a power cut
    // can undo the last few seconds, but Commit is many times faster. Ignored within another transaction.
    explicit Transaction(Store& store, bool mustReachDisk = false);
    Transaction(const Transaction&) = delete;
    ~Transaction();
    void Commit();

  private:
    Store& store;
    const bool isNested;  // True within another transaction. Changes are saved only if that one is committed, too.
    bool isCommitted = false;
  };

private:
  class Statement;
  void Quarantine(const std::string& kind, const std::string& key, const std::string& text, const std::string& why);
  void Open();
  void ReplaceWithRecoveredFile();
  void CreateTables();
  bool HasIntactTables();
  sqlite3_stmt* Prepare(const std::string& sql);
  static void CheckpointLog(const std::string& file);
  void Close();
  [[noreturn]] void ThrowError(const std::string& action);
  void Execute(const char* sql);

  const std::string file;
  bool isOpen = false;  // False until all tables exist and their statements are prepared.
  bool wasRecovered = false;
  sqlite3* database = nullptr;
  sqlite3_stmt* readStatement = nullptr;
  sqlite3_stmt* writeStatement = nullptr;
  sqlite3_stmt* deleteStatement = nullptr;
  sqlite3_stmt* listKeysStatement = nullptr;
  std::map<std::string, sqlite3_stmt*> queries;
};

}  // namespace Server
