#pragma once

#include <cstdint>
#include <functional>
#include <string>
#include <string_view>

namespace Server {

// Reads the records of a database file with damaged pages. Reads each page on its own, because the tree that connects
// the pages may be damaged, too.
class Salvage {
public:
  using RecordHandler = std::function<void(std::string_view kind, std::string_view key, std::string_view text)>;

  explicit Salvage(std::string file) : file(std::move(file)) {}

  // Replaces the first page of the file with that of a valid one, because SQLite can't open a file whose first page is
  // damaged.
  static void RestoreFirstPage(const std::string& path, std::string_view validFile);
  void ReadAll(const RecordHandler& onRecord) const;

private:
  std::string_view FindPage(uint64_t number) const;  // `number` is 1-based. Empty if there is no such page.
  bool ReadWholeRecord(std::string_view page, size_t offset, std::string& record) const;

  const std::string file;
};

}  // namespace Server
