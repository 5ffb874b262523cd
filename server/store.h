#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <vector>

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

  class Change {
  public:
    explicit Change(Store& store);
    Change(const Change&) = delete;
    ~Change();
    void Keep();

  private:
    Store& store;
    const bool isWithin;  // Another one.
    bool isKept = false;
  };

private:
  class Statement;
  void Open(const std::string& file);
  void Close();
  bool IsDamaged() const;
  void Run(const char* sql);

  sqlite3* database = nullptr;
  sqlite3_stmt* read = nullptr;
  sqlite3_stmt* write = nullptr;
  sqlite3_stmt* remove = nullptr;
  sqlite3_stmt* keys = nullptr;
};

}  // namespace Server
