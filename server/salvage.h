#pragma once

#include <cstdint>
#include <functional>
#include <string>
#include <string_view>

namespace Server {

// The records of a database file whose pages are partly damaged. Each page is read for itself, since the tree that leads
// from one to the next may be what is broken.
class Salvage {
public:
  using Record = std::function<void(std::string_view kind, std::string_view key, std::string_view text)>;

  explicit Salvage(std::string file) : file(std::move(file)) {}

  // Gives the file the first page of a whole one, without which SQLite doesn't open it.
  static void RestoreFirstPage(const std::string& path, std::string_view whole);
  void ReadAll(const Record& found) const;

private:
  std::string_view Page(uint64_t number) const;  // From 1. Empty for none.
  bool Collect(std::string_view page, size_t at, std::string& record) const;

  const std::string file;
};

}  // namespace Server
