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

// All that the server remembers: texts by kind and key, in one database file. What happens within a Change happens
// whole or not at all, whenever the server dies; one within another can be undone alone.
class Store {
public:
  explicit Store(const std::string& file);
  Store(const Store&) = delete;
  ~Store();

  std::optional<std::string> Read(std::string_view kind, std::string_view key);
  void Write(std::string_view kind, std::string_view key, std::string_view text);
  void Delete(std::string_view kind, std::string_view key);
  std::vector<std::string> Keys(std::string_view kind);  // In their order.

  // Runs an SQL statement, for what can't be found by kind and key, and returns its rows. The statement stays prepared, so
  // whatever changes from call to call belongs into `values`.
  using Row = std::vector<std::string>;
  std::vector<Row> Query(const std::string& sql, std::initializer_list<std::string_view> values = {});

  // None also when the record can't be read any more. It is put aside as "damaged player" then.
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
  // It passes by itself: the disk is full, or another program holds the file.
  class TemporaryFailure : public Failure {
  public:
    using Failure::Failure;
  };
  // A part of the database file can't be read. Whatever still can goes over into a new one.
  class Damage : public Failure {
  public:
    using Failure::Failure;
  };
  void Recover();

  class Change {
  public:
    explicit Change(Store& store);
    Change(const Change&) = delete;
    ~Change();
    void Keep();

  private:
    Store& store;
    const bool isNested;  // A part of another change, which keeps or drops both.
    bool isKept = false;
  };

private:
  class Statement;
  void Quarantine(const std::string& kind, const std::string& key, const std::string& text, const std::string& why);
  void Open();
  void CreateTables();
  sqlite3_stmt* Prepare(const std::string& sql);
  static void CheckpointLog(const std::string& file);
  void Close();
  [[noreturn]] static void Fail(sqlite3* database, const std::string& what);
  void Run(const char* sql);

  const std::string file;
  sqlite3* database = nullptr;
  sqlite3_stmt* read = nullptr;
  sqlite3_stmt* write = nullptr;
  sqlite3_stmt* remove = nullptr;
  sqlite3_stmt* all = nullptr;
  std::map<std::string, sqlite3_stmt*> queries;
};

}  // namespace Server
