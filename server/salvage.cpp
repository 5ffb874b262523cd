#include "server/salvage.h"

#include <array>
#include <filesystem>
#include <fstream>
#include <optional>

namespace Server {

// SQLite's file format is described at sqlite.org/fileformat2.html. Only the table "things" has to be recovered,
// because the others repeat its data. Its rows can be recognised: they are stored on index pages (the table is WITHOUT
// ROWID), and no other record there starts with three strings.
namespace {

constexpr size_t PageSize = 4096;
constexpr uint64_t MaxRecordSize = 1 << 28;

uint64_t ReadInteger(std::string_view data, size_t offset, size_t byteCount) {
  uint64_t number = 0;
  for (size_t i = offset; i < offset + byteCount; i++) number = number << 8 | uint8_t(data[i]);
  return number;
}

// Reads a variable-length integer of one to nine bytes, and moves `offset` past it. Returns nullopt if the data ends
// too early.
std::optional<uint64_t> ReadVarint(std::string_view data, size_t& offset) {
  uint64_t number = 0;
  for (int i = 0; i < 9 && offset < data.size(); i++) {
    auto byte = uint8_t(data[offset++]);
    if (i == 8) return number << 8 | byte;  // All bits of the ninth byte belong to the number.
    number = number << 7 | (byte & 127);
    if (byte < 128) return number;
  }
  return std::nullopt;
}

// Returns the first three values of a record, or nullopt if they aren't strings or the record is damaged.
std::optional<std::array<std::string_view, 3>> ReadThreeStrings(std::string_view record) {
  constexpr uint64_t firstStringType = 13;  // Strings have odd type codes, which encode their length.
  size_t typeOffset = 0;
  // The record begins with the offset of the first value, followed by the types of all values.
  std::optional<uint64_t> offset = ReadVarint(record, typeOffset);
  if (!offset) return std::nullopt;
  std::array<std::string_view, 3> strings;
  for (std::string_view& string : strings) {
    std::optional<uint64_t> type = ReadVarint(record, typeOffset);
    if (!type || *type < firstStringType || *type % 2 == 0) return std::nullopt;
    uint64_t size = (*type - firstStringType) / 2;
    if (*offset > record.size() || size > record.size() - *offset) return std::nullopt;
    string = record.substr(*offset, size);
    *offset += size;
  }
  return strings;
}

}  // namespace

void Salvage::RestoreFirstPage(const std::string& path, std::string_view validFile) {
  std::string start(validFile.substr(0, PageSize));
  // Bytes 28 to 31 contain the number of pages (big-endian), which isn't the same as in the valid file.
  uint64_t pages = std::filesystem::file_size(path) / PageSize;
  for (size_t i = 0; i < 4; i++) start[28 + i] = char(pages >> (24 - 8 * i));
  std::fstream(path, std::ios::in | std::ios::out | std::ios::binary).write(start.data(), PageSize);
}

std::string_view Salvage::FindPage(uint64_t number) const {
  if (number < 1 || number > file.size() / PageSize) return {};
  return std::string_view(file).substr((number - 1) * PageSize, PageSize);
}

// Reads a record that starts on this page. If it doesn't fit on the page, it continues on overflow pages. Returns false
// if the record is damaged.
bool Salvage::ReadWholeRecord(std::string_view page, size_t offset, std::string& record) const {
  std::optional<uint64_t> length = ReadVarint(page, offset);
  if (!length || *length > MaxRecordSize) return false;
  // See "B-tree Pages" in the description of SQLite's file format.
  constexpr uint64_t maxOnPage = (PageSize - 12) * 64 / 255 - 23, minOnPage = (PageSize - 12) * 32 / 255 - 23;
  uint64_t sizeOnPage = minOnPage + (*length - minOnPage) % (PageSize - 4);
  if (*length <= maxOnPage) sizeOnPage = *length;
  else if (sizeOnPage > maxOnPage) sizeOnPage = minOnPage;
  bool continuesElsewhere = *length > sizeOnPage;
  constexpr size_t linkSize = 4;  // A link is the number of the page where the record continues.
  size_t end = offset + sizeOnPage;
  if (end + (continuesElsewhere ? linkSize : 0) > PageSize) return false;
  record = page.substr(offset, sizeOnPage);
  uint64_t nextPage = continuesElsewhere ? ReadInteger(page, end, linkSize) : 0;
  while (record.size() < *length) {
    std::string_view nextPageContent = FindPage(nextPage);
    if (nextPageContent.empty()) return false;
    record += nextPageContent.substr(linkSize, *length - record.size());
    nextPage = ReadInteger(nextPageContent, 0, linkSize);
  }
  return true;
}

void Salvage::ReadAll(const RecordHandler& onRecord) const {
  constexpr char leaf = 10, interior = 2;  // The types of the pages that contain records.
  // The first page contains only the definitions of the tables.
  for (uint64_t number = 2; !FindPage(number).empty(); number++) {
    std::string_view page = FindPage(number);
    if (page[0] != leaf && page[0] != interior) continue;
    // On an interior page, the header and each cell also contain a 4-byte page number.
    size_t pageNumberSize = page[0] == leaf ? 0 : 4;
    size_t headerSize = 8 + pageNumberSize;
    uint64_t cellCount = ReadInteger(page, 3, 2);
    for (size_t i = 0; i < cellCount && headerSize + 2 * i + 2 <= PageSize; i++) {
      uint64_t cellOffset = ReadInteger(page, headerSize + 2 * i, 2);
      std::string record;
      if (!ReadWholeRecord(page, cellOffset + pageNumberSize, record)) continue;
      if (auto strings = ReadThreeStrings(record)) onRecord((*strings)[0], (*strings)[1], (*strings)[2]);
    }
  }
}

}  // namespace Server
