#include "server/salvage.h"

#include <array>
#include <filesystem>
#include <fstream>
#include <optional>

namespace Server {

// The format is described at sqlite.org/fileformat2.html. The table "things" is stored like an index, and its rows are
// three texts. All other tables only repeat its data, and none of their rows starts with three texts.
namespace {

constexpr size_t PageSize = 4096;
constexpr uint64_t MaxRecordSize = 1 << 28;

uint64_t ReadInteger(std::string_view from, size_t at, size_t bytes) {
  uint64_t number = 0;
  for (size_t i = at; i < at + bytes; i++) number = number << 8 | uint8_t(from[i]);
  return number;
}

// Reads a number of one to nine bytes. Returns nothing if the text ends before.
std::optional<uint64_t> ReadVarint(std::string_view from, size_t& at) {
  uint64_t number = 0;
  for (int i = 0; i < 9 && at < from.size(); i++) {
    auto byte = uint8_t(from[at++]);
    if (i == 8) return number << 8 | byte;
    number = number << 7 | (byte & 127);
    if (byte < 128) return number;
  }
  return std::nullopt;
}

// Returns the first three values of a record, or nothing if they aren't texts or the record is damaged.
std::optional<std::array<std::string_view, 3>> ReadThreeTexts(std::string_view record) {
  constexpr uint64_t firstTextType = 13;  // Texts have an odd type, which contains their length.
  size_t typePosition = 0;
  // The record begins with the position of the first value, followed by the types of all values.
  std::optional<uint64_t> position = ReadVarint(record, typePosition);
  if (!position) return std::nullopt;
  std::array<std::string_view, 3> texts;
  for (std::string_view& text : texts) {
    std::optional<uint64_t> type = ReadVarint(record, typePosition);
    if (!type || *type < firstTextType || *type % 2 == 0) return std::nullopt;
    uint64_t size = (*type - firstTextType) / 2;
    if (*position > record.size() || size > record.size() - *position) return std::nullopt;
    text = record.substr(*position, size);
    *position += size;
  }
  return texts;
}

}  // namespace

void Salvage::RestoreFirstPage(const std::string& path, std::string_view validFile) {
  std::string start(validFile.substr(0, PageSize));
  uint64_t pages = std::filesystem::file_size(path) / PageSize;
  for (size_t i = 0; i < 4; i++) start[28 + i] = char(pages >> (24 - 8 * i));
  std::fstream(path, std::ios::in | std::ios::out | std::ios::binary).write(start.data(), PageSize);
}

std::string_view Salvage::Page(uint64_t number) const {
  if (number < 1 || number > file.size() / PageSize) return {};
  return std::string_view(file).substr((number - 1) * PageSize, PageSize);
}

// Reads a record that starts on this page. If it doesn't fit, the rest is on other pages. Returns false if it is
// damaged.
bool Salvage::Collect(std::string_view page, size_t at, std::string& record) const {
  std::optional<uint64_t> length = ReadVarint(page, at);
  if (!length || *length > MaxRecordSize) return false;
  // See "B-tree Pages" in the description of the format.
  constexpr uint64_t maxOnPage = (PageSize - 12) * 64 / 255 - 23, minOnPage = (PageSize - 12) * 32 / 255 - 23;
  uint64_t sizeOnPage = minOnPage + (*length - minOnPage) % (PageSize - 4);
  if (*length <= maxOnPage) sizeOnPage = *length;
  else if (sizeOnPage > maxOnPage) sizeOnPage = minOnPage;
  bool continues = *length > sizeOnPage;
  constexpr size_t linkSize = 4;  // The size of the number of the page on which the record continues.
  size_t end = at + sizeOnPage;
  if (end + (continues ? linkSize : 0) > PageSize) return false;
  record = page.substr(at, sizeOnPage);
  uint64_t nextPage = continues ? ReadInteger(page, end, linkSize) : 0;
  while (record.size() < *length) {
    std::string_view overflow = Page(nextPage);
    if (overflow.empty()) return false;
    record += overflow.substr(linkSize, *length - record.size());
    nextPage = ReadInteger(overflow, 0, linkSize);
  }
  return true;
}

void Salvage::ReadAll(const Record& onRecord) const {
  constexpr char leaf = 10, interior = 2;
  for (uint64_t number = 2; !Page(number).empty(); number++) {
    std::string_view page = Page(number);
    if (page[0] != leaf && page[0] != interior) continue;
    // On an interior page, the header and each cell also contain the number of another page, which has 4 bytes.
    size_t pageNumberSize = page[0] == leaf ? 0 : 4;
    size_t headerSize = 8 + pageNumberSize;
    uint64_t cellCount = ReadInteger(page, 3, 2);
    for (size_t i = 0; i < cellCount && headerSize + 2 * i + 2 <= PageSize; i++) {
      uint64_t cell = ReadInteger(page, headerSize + 2 * i, 2);
      std::string record;
      if (!Collect(page, cell + pageNumberSize, record)) continue;
      if (auto texts = ReadThreeTexts(record)) onRecord((*texts)[0], (*texts)[1], (*texts)[2]);
    }
  }
}

}  // namespace Server
