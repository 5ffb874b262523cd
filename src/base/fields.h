#pragma once

#include <map>
#include <memory>
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <type_traits>
#include <vector>

#include "base/dictionary.h"
#include "base/json.h"
#include "base/ref.h"

// Records and components say once what they consist of, as the last line of the class:
//
//   struct ChestItem {
//     std::string Id;
//     int Count = 1;
//     std::string PrefabName;
//     FIELDS(Required(Id), Count, Named("asset", PrefabName))  // Required("id", Id) for both.
//   };
//
// A part of a template that must be there says so where it stands: RequiredRef<Label> Title.
//
// JSON, templates, copies, tools and by-name access all go by that line. The start value of a member is what it
// has when the text leaves it out. FIELDS_WITH_BASE(Base, ...) adds to the fields of a base class. A record that must
// tidy up what it has read does so in `void AfterRead(JsonView from)`.

// How the text that is read differs from the usual.
struct ReadOptions {
  bool ShouldRoundIntegers = false;  // 7.5 is 8 and 6.5 is 6 where a whole number is wanted.
  bool ShouldRejectUnknown = false;  // A member that the record doesn't have is an error, not skipped.
  bool IsCaseSensitive = false;      // "id" is no "Id".
  int64_t ClockOffset = 0;           // Milliseconds from the clock of the text's writer to that of this device.
  std::vector<JsonError>* Problems = nullptr;  // Where to note all that is wrong, instead of stopping at the first.
};

struct WriteOptions {
  bool IsCamelCase = false;   // "LevelId" goes out as "levelId"; so do the keys of tables.
  bool HasEnumNames = false;  // Else their numbers.
};

// How values of one C++ type are read, written and copied.
class ValueType {
public:
  virtual ~ValueType() = default;
  virtual void Read(void* value, JsonView from, const ReadOptions& rules) const = 0;
  virtual Json Write(const void* value, const WriteOptions& rules) const = 0;
  virtual void Copy(void* to, const void* from) const = 0;
};

template <class T>
const ValueType& TypeOf();

struct Field {
  std::string_view Name;
  std::string_view JsonName;
  size_t Offset = 0;
  const ValueType* Type = nullptr;
  bool IsRequired = false;

  void* AddressIn(void* record) const { return static_cast<char*>(record) + Offset; }
  const void* AddressIn(const void* record) const { return static_cast<const char*>(record) + Offset; }
};

// All fields of one record, in the order of its FIELDS line.
class Fields {
public:
  template <class Record>
  static const Fields& Of();

  const Field* Find(std::string_view jsonName, bool exactly = false) const;  // Else also in another letter case.
  std::span<const Field> All() const { return fields; }

  void Read(void* record, JsonView from, const ReadOptions& rules = {}) const;
  Json Write(const void* record, const WriteOptions& rules = {}) const;
  void WriteInto(Json& object, const void* record, const WriteOptions& rules = {}) const;  // Beside what it has.
  void Copy(void* to, const void* from) const;

private:
  template <class Record>
  friend class FieldCollector;
  std::vector<Field> fields;
  size_t required = 0;  // How many of them are.
  void (*afterRead)(void* record, JsonView from) = nullptr;
};

template <class Record>
void ReadRecord(Record& record, JsonView from, const ReadOptions& rules = {}) {
  Fields::Of<Record>().Read(&record, from, rules);
}

template <class Record>
Record ReadRecord(JsonView from, const ReadOptions& rules = {}) {
  Record record;
  ReadRecord(record, from, rules);
  return record;
}

template <class Record>
Json WriteRecord(const Record& record, const WriteOptions& rules = {}) {
  return Fields::Of<Record>().Write(&record, rules);
}

// An enumeration's values by name: ENUM_NAMES(Rarity, Common, Rare) beside it, in the same namespace. The
// names stand for the numbers from 0 on.
#define ENUM_NAMES(Enum, ...)                                                             \
  [[maybe_unused]] inline std::span<const std::string_view> EnumNames(Enum) {             \
    using enum Enum;                                                                      \
    static_assert(IsConsecutive({__VA_ARGS__}), "These values aren't 0, 1, 2 and so on"); \
    static const std::vector<std::string_view> names = SplitNames(#__VA_ARGS__);          \
    return names;                                                                         \
  }

template <class Enum>
constexpr bool IsConsecutive(std::initializer_list<Enum> values) {
  int next = 0;
  for (Enum value : values) {
    if (int(value) != next++) return false;
  }
  return true;
}

std::vector<std::string_view> SplitNames(std::string_view list);

template <class Enum>
std::string_view NameOf(Enum value) {
  auto names = EnumNames(value);
  auto number = size_t(value);
  return number < names.size() ? names[number] : std::string_view("?");
}

// The value of this name or number, else the other.
template <class Enum>
Enum ParseEnum(std::string_view name, Enum otherwise) {
  auto names = EnumNames(otherwise);
  for (size_t i = 0; i < names.size(); i++) {
    if (names[i] == name || std::to_string(i) == name) return static_cast<Enum>(i);
  }
  return otherwise;
}

#include "base/fields_inline.h"
