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

// Records and components list their fields once:
//
//   struct ChestItem {
//     std::string Id;
//     int Count = 1;
//     std::string PrefabName;
//     FIELDS(Required(Id), Count, Named("asset", PrefabName))  // Required("id", Id) combines both.
//   };
//
// The list is used for JSON, templates, copying, tools and access by name. A member that is missing from the JSON keeps
// its initial value. FIELDS_WITH_BASE(Base, ...) adds fields to those of a base class.
//
// A member that isn't in the list is neither saved nor sent. ./test runs tools/check_fields, which reports the member
// unless a comment next to it gives the reason: "Not in FIELDS: REASON".
//
// In a component, use RequiredRef instead of Required for a reference that must have a target.
//
// If a record defines `void AfterRead(JsonView json)`, it is called after the fields have been read, for example to
// clean up the data.

struct ReadOptions {
  // Rounds numbers where an integer is expected: 7.5 to 8, 6.5 to 6. By default, a fraction is an error.
  bool ShouldRoundIntegers = false;
  bool ShouldRejectUnknown = false;  // Unknown members are an error. By default, they are skipped.
  bool IsCaseSensitive = false;      // By default, "id" also sets the field "Id".
  // In milliseconds. Added to timestamps to convert them from the sender's clock to this device's clock.
  int64_t ClockOffset = 0;
  // If set, errors in members are collected in this list, and reading continues. By default, the first one is thrown.
  std::vector<JsonError>* Problems = nullptr;
};

struct WriteOptions {
  bool IsCamelCase = false;   // Writes "LevelId" as "levelId". Also applies to the keys of tables.
  bool HasEnumNames = false;  // Writes the names of enumerators instead of their numbers.
};

// Reads, writes and copies values of one C++ type.
class ValueType {
public:
  virtual ~ValueType() = default;
  virtual void Read(void* value, JsonView json, const ReadOptions& options) const = 0;
  virtual Json Write(const void* value, const WriteOptions& options) const = 0;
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

// All fields of a record, in the order they are listed in FIELDS.
class Fields {
public:
  template <class Record>
  static const Fields& Of();

  const Field* Find(std::string_view jsonName, bool isCaseSensitive = false) const;  // Ignores case by default.
  std::span<const Field> All() const { return fields; }

  void Read(void* record, JsonView json, const ReadOptions& options = {}) const;
  Json Write(const void* record, const WriteOptions& options = {}) const;
  // Writes the fields into `object`, and keeps its other members.
  void WriteInto(Json& object, const void* record, const WriteOptions& options = {}) const;
  void Copy(void* to, const void* from) const;

private:
  template <class Record>
  friend class FieldCollector;
  std::vector<Field> fields;
  size_t requiredCount = 0;
  void (*afterRead)(void* record, JsonView json) = nullptr;
};

template <class Record>
void ReadRecord(Record& record, JsonView json, const ReadOptions& options = {}) {
  Fields::Of<Record>().Read(&record, json, options);
}

template <class Record>
Record ReadRecord(JsonView json, const ReadOptions& options = {}) {
  Record record;
  ReadRecord(record, json, options);
  return record;
}

template <class Record>
Json WriteRecord(const Record& record, const WriteOptions& options = {}) {
  return Fields::Of<Record>().Write(&record, options);
}

// Defines the names of an enum's values, for example ENUM_NAMES(Rarity, Common, Rare). Must be in the same namespace as
// the enum, and list all values from 0 without gaps.
#define ENUM_NAMES(Enum, ...)                                                             \
  [[maybe_unused]] inline std::span<const std::string_view> EnumNames(Enum) {             \
    using enum Enum;                                                                      \
    static_assert(IsConsecutive({__VA_ARGS__}), "These values aren't 0, 1, 2 and so on"); \
    static const std::vector<std::string_view> names = SplitNames(#__VA_ARGS__);          \
    return names;                                                                         \
  }

template <class Enum>
constexpr bool IsConsecutive(std::initializer_list<Enum> values) {
  int expected = 0;
  for (Enum value : values) {
    if (int(value) != expected++) return false;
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

// Returns the value with this name or number, or `fallback` if there is none.
template <class Enum>
Enum ParseEnum(std::string_view name, Enum fallback) {
  auto names = EnumNames(fallback);
  for (size_t i = 0; i < names.size(); i++) {
    if (names[i] == name || std::to_string(i) == name) return static_cast<Enum>(i);
  }
  return fallback;
}

#include "base/fields_inline.h"
