/*
 * Converts C++ values to and from JSON through type-erased ValueType objects. Fields goes through
 * a record's field list and hands each field's address to that field's type; lists and tables do
 * the same for their items through ListAccess and TableAccess. Nested reads pass through
 * ReadNested, which adds one name to an error's path per level. Depending on
 * ReadOptions::Problems, an error either ends the whole read or is collected while the remaining
 * members are read.
 */
#include "base/fields.h"

#include <algorithm>
#include <charconv>
#include <cmath>

#include "base/text.h"

namespace {

using Extensions::EqualsIgnoreCase;

// Changes only a first letter from A to Z, so "ID" becomes "iD".
std::string ToJsonName(std::string_view name, const WriteOptions& options) {
  std::string jsonName(name);
  if (options.IsCamelCase && !jsonName.empty() && jsonName[0] >= 'A' && jsonName[0] <= 'Z') jsonName[0] += 'a' - 'A';
  return jsonName;
}

// With ShouldRoundIntegers, rounds to the nearest integer, and ties to even: 2.5 to 2, 3.5 to 4.
int64_t ReadInt64(JsonView json, const ReadOptions& options) {
  // Anything but a JSON number goes to Long() even if rounding is on.
  return options.ShouldRoundIntegers && json.IsNumber() ? std::llrint(json.Double()) : json.Long();
}

// The reader function is a template argument, so a simple type needs only a function instead of a
// class of its own.
template <class T, T (*Reader)(JsonView, const ReadOptions&)>
class PlainType : public ValueTypeBase<T> {
  void Read(void* value, JsonView json, const ReadOptions& options) const override {
    this->As(value) = Reader(json, options);
  }
  Json Write(const void* value, const WriteOptions&) const override { return Json(this->As(value)); }
};

uint8_t ReadByte(JsonView json, const ReadOptions& options) {
  int64_t number = ReadInt64(json, options);
  // A rounded number is accepted even if it is out of range. In that case, it wraps around: 256.4 is read as 0.
  bool wasRounded = options.ShouldRoundIntegers && json.IsNumber() && json.Double() != double(number);
  // 256.4 differs from its rounded value 256 and skips this check, but a plain 256 doesn't differ
  // and is rejected.
  if (!wasRounded && (number < 0 || number > 255))
    throw JsonError("expected a number from 0 to 255, found " + json.Write());
  return uint8_t(number);
}

int ReadInt(JsonView json, const ReadOptions& options) {
  int64_t number = ReadInt64(json, options);
  // The conversion to int keeps only the low 32 bits: 2147483648 becomes -2147483648, which no
  // longer equals the original, so it is rejected.
  if (number != int(number)) throw JsonError("expected a whole number of 32 bits, found " + json.Write());
  return int(number);
}

// Returns normally if problems are being collected, so callers must be able to carry on after it.
// The path is still empty here; the enclosing ReadNested calls fill it in.
void ReportProblem(const std::string& what, const ReadOptions& options) {
  if (!options.Problems) throw JsonError(what);
  options.Problems->emplace_back(what);
}

bool ReadBool(JsonView json, const ReadOptions&) { return json.Bool(); }
float ReadFloat(JsonView json, const ReadOptions&) { return json.Float(); }
double ReadDouble(JsonView json, const ReadOptions&) { return json.Double(); }
// Null replaces the old text with an empty string instead of keeping it.
std::string ReadText(JsonView json, const ReadOptions&) { return json.IsNull() ? std::string() : json.Text(); }
Json ReadJson(JsonView json, const ReadOptions&) { return Json(json); }

// Separate from PlainType because Write converts the byte to int, so that Json receives an
// ordinary number.
class ByteType : public ValueTypeBase<uint8_t> {
  void Read(void* value, JsonView json, const ReadOptions& options) const override {
    As(value) = ReadByte(json, options);
  }
  Json Write(const void* value, const WriteOptions&) const override { return Json(int(As(value))); }
};

// Null passes too, so a list may be null in the JSON. The message quotes at most 60 bytes of the
// value to stay short.
void ExpectList(JsonView json) {
  if (!json.IsNull() && !json.IsList())
    throw JsonError("expected a list, found " + std::string(json.Describe()) + " " + json.Write().substr(0, 60));
}

// std::vector<bool> needs its own type, because ReadList and WriteList access the items through pointers.
class BoolListType : public ValueTypeBase<std::vector<bool>> {
  void Read(void* value, JsonView json, const ReadOptions& options) const override {
    ExpectList(json);
    // Sets the full size first, so an item whose error is collected stays false and the later ones
    // keep their indices.
    As(value).assign(json.Size(), false);
    for (size_t i = 0; i < json.Size(); i++) {
      bool flag = false;
      ReadNested(std::to_string(i), TypeOf<bool>(), &flag, json[i], options);
      As(value)[i] = flag;
    }
  }
  Json Write(const void* value, const WriteOptions&) const override {
    Json list = Json::List();
    for (bool flag : As(value)) list.Add(flag);
    return list;
  }
};

}  // namespace

template <>
const ValueType& TypeOf<bool>() {
  static const PlainType<bool, ReadBool> type;
  return type;
}
template <>
const ValueType& TypeOf<uint8_t>() {
  static const ByteType type;
  return type;
}
template <>
const ValueType& TypeOf<int>() {
  static const PlainType<int, ReadInt> type;
  return type;
}
template <>
const ValueType& TypeOf<int64_t>() {
  static const PlainType<int64_t, ReadInt64> type;
  return type;
}
template <>
const ValueType& TypeOf<float>() {
  static const PlainType<float, ReadFloat> type;
  return type;
}
template <>
const ValueType& TypeOf<double>() {
  static const PlainType<double, ReadDouble> type;
  return type;
}
template <>
const ValueType& TypeOf<std::string>() {
  static const PlainType<std::string, ReadText> type;
  return type;
}
template <>
const ValueType& TypeOf<Json>() {
  static const PlainType<Json, ReadJson> type;
  return type;
}

template <>
const ValueType& TypeOf<std::vector<bool>>() {
  static const BoolListType type;
  return type;
}

// Looks for an exact match among all fields before ignoring case, so fields that differ only in
// case can still be told apart. The result points into `fields`, which Read uses to compute its
// index.
const Field* Fields::Find(std::string_view jsonName, bool isCaseSensitive) const {
  for (const Field& field : fields) {
    if (field.JsonName == jsonName) return &field;
  }
  if (isCaseSensitive) return nullptr;
  for (const Field& field : fields) {
    if (EqualsIgnoreCase(field.JsonName, jsonName)) return &field;
  }
  return nullptr;
}

// Reads one member or item and puts its name in front of the path of any error from inside it. For
// an error in item 2 of "Items", the inner call adds "2" and the outer one "Items".
void ReadNested(std::string_view name, const ValueType& type, void* value, JsonView json, const ReadOptions& options) {
  size_t oldProblemCount = options.Problems ? options.Problems->size() : 0;
  try {
    type.Read(value, json, options);
  } catch (JsonError& error) {
    // The error is caught by reference, so the rethrown exception carries the extended path.
    if (!options.Problems) {
      error.PrependPath(name);
      throw;
    }
    // Added without its name, because the loop below also covers this entry. Whatever was read
    // before the error stays in the value.
    options.Problems->push_back(error);
  }
  if (!options.Problems) return;
  // The new problems were found inside this field, so prepend its name to their paths.
  for (size_t i = oldProblemCount; i < options.Problems->size(); i++) (*options.Problems)[i].PrependPath(name);
}

// Finds out which required fields are absent, after Read has counted too few. A null member counts
// as absent. If problems are collected, each absent field is reported; otherwise, the first one
// throws.
static void ReportMissingFields(const Fields& fields, JsonView json, const ReadOptions& options) {
  for (const Field& field : fields.All()) {
    if (!field.IsRequired) continue;
    bool isPresent = !json[field.JsonName].IsNull();
    // Unless IsCaseSensitive is set, a member whose name differs only in case also counts.
    for (auto [name, member] : json) {
      // Uses the same lookup as Read, so a member counts for the field it was read into.
      isPresent |= fields.Find(name, options.IsCaseSensitive) == &field && !member.IsNull();
    }
    if (!isPresent) ReportProblem("the member \"" + std::string(field.JsonName) + "\" is missing", options);
  }
}

void Fields::Read(void* record, JsonView json, const ReadOptions& options) const {
  // Null leaves the record unchanged: required fields aren't checked and afterRead isn't called.
  if (json.IsNull()) return;
  if (!json.IsObject())
    throw JsonError("expected an object, found " + std::string(json.Describe()) + " " + json.Write().substr(0, 60));
  size_t expectedIndex = 0;  // Members are usually in the same order as the fields, so try this field first.
  size_t requiredFound = 0;
  for (auto [name, member] : json) {
    bool isExpected = expectedIndex < fields.size() && fields[expectedIndex].JsonName == name;
    const Field* field = isExpected ? &fields[expectedIndex] : Find(name, options.IsCaseSensitive);
    if (!field) {
      if (options.ShouldRejectUnknown) ReportProblem("unknown member \"" + std::string(name) + "\"", options);
      continue;
    }
    // Continues after the field just found. With the fields Id, Count, PrefabName and the JSON
    // members Id, PrefabName, the guess after Id is index 1, Find returns index 2, and the next
    // guess is 3, which the bounds check above rules out.
    expectedIndex = size_t(field - fields.data()) + 1;
    if (field->IsRequired && !member.IsNull()) requiredFound++;
    ReadNested(name, *field->Type, field->AddressIn(record), member, options);
  }
  if (requiredFound < requiredCount) ReportMissingFields(*this, json, options);
  // Runs last, so it sees all fields. If problems are collected, it also runs for a record with
  // errors, whose fields may still have their initial values.
  if (afterRead) afterRead(record, json);
}

Json Fields::Write(const void* record, const WriteOptions& options) const {
  Json object = Json::Object();
  WriteInto(object, record, options);
  return object;
}

void Fields::WriteInto(Json& object, const void* record, const WriteOptions& options) const {
  for (const Field& field : fields)
    object.Set(ToJsonName(field.JsonName, options), field.Type->Write(field.AddressIn(record), options));
}

// Both pointers must refer to the same record type, since the same offsets are applied to both.
// Members outside the field list keep their values in `to`.
void Fields::Copy(void* to, const void* from) const {
  for (const Field& field : fields) field.Type->Copy(field.AddressIn(to), field.AddressIn(from));
}

// The names are views into `list`, so its characters must outlive them; ENUM_NAMES passes a string
// literal.
std::vector<std::string_view> SplitNames(std::string_view list) {
  constexpr std::string_view separators = ", \n";
  std::vector<std::string_view> names;
  size_t start = list.find_first_not_of(separators);
  while (start != list.npos) {
    // The last name has no separator after it, so the search returns npos and the end is limited
    // to the size: "Common, Rare" gives 0 to 6, then 8 to 12.
    size_t end = std::min(list.find_first_of(separators, start), list.size());
    names.push_back(list.substr(start, end - start));
    start = list.find_first_not_of(separators, end);
  }
  return names;
}

// The index of a name is the enum's value, which works because ENUM_NAMES insists on values
// without gaps. Names are compared without regard to case.
int64_t ReadEnum(JsonView json, std::span<const std::string_view> names) {
  if (json.IsText()) {
    for (size_t i = 0; i < names.size(); i++) {
      if (EqualsIgnoreCase(names[i], json.RawText())) return int64_t(i);
    }
  }
  // Text that matches no name also gets here. If Int() fails, its error is replaced with one that
  // lists the valid names.
  try {
    return json.Int();
  } catch (JsonError&) {
    std::string allNames;
    for (std::string_view name : names) allNames.append(allNames.empty() ? "" : ", ").append(name);
    throw JsonError("expected one of " + allNames + ", found " + json.Write());
  }
}

int ReadTableKey(std::string_view key) {
  int number = 0;
  auto [end, error] = std::from_chars(key.data(), key.data() + key.size(), number);
  // from_chars stops at the first character that doesn't fit, so "12a" gives 12 without an error;
  // only the comparison of `end` rejects it. Empty and overflowing keys set `error`.
  if (error != std::errc() || end != key.data() + key.size())
    throw JsonError("expected a whole number as key, found \"" + std::string(key) + "\"");
  return number;
}

void ReadList(void* list, const ListAccess& access, JsonView json, const ReadOptions& options) {
  // Cleared before the check, so the old items are gone even if the JSON turns out not to be a
  // list.
  access.Clear(list);
  ExpectList(json);
  for (size_t i = 0; i < json.Size(); i++) {
    const ValueType& itemType = access.Item();
    // The item is added before it is read, so one with a collected error stays in the list and
    // later items keep their indices.
    ReadNested(std::to_string(i), itemType, access.AddItem(list), json[i], options);
  }
}

Json WriteList(const void* list, const ListAccess& access, const WriteOptions& options) {
  Json items = Json::List();
  for (size_t i = 0; i < access.Size(list); i++) items.Add(access.Item().Write(access.At(list, i), options));
  return items;
}

// Clears `to` first, so both pointers must not refer to the same list.
void CopyList(void* to, const void* from, const ListAccess& access) {
  access.Clear(to);
  for (size_t i = 0; i < access.Size(from); i++) access.Item().Copy(access.AddItem(to), access.At(from, i));
}

void ReadTable(void* table, const TableAccess& access, JsonView json, const ReadOptions& options) {
  access.Clear(table);
  if (json.IsNull()) return;
  if (!json.IsObject())
    throw JsonError("expected an object, found " + std::string(json.Describe()) + " " + json.Write().substr(0, 60));
  for (auto [key, item] : json) {
    size_t oldSize = access.Size(table);
    void* value = access.GetOrAdd(table, key);
    // An unchanged size means that GetOrAdd found an existing entry. If problems are collected,
    // the later value is then read into that same entry.
    if (access.Size(table) == oldSize) ReportProblem("duplicate key " + std::string(key), options);
    ReadNested(key, access.Item(), value, item, options);
  }
}

// Adds the entries in the order of `from`, so a table that keeps insertion order has the same
// order in the copy. As in CopyList, the two tables must be distinct.
void CopyTable(void* to, const void* from, const TableAccess& access) {
  access.Clear(to);
  for (size_t i = 0; i < access.Size(from); i++) {
    access.Item().Copy(access.GetOrAdd(to, access.Key(from, i)), access.At(from, i));
  }
}

Json WriteTable(const void* table, const TableAccess& access, const WriteOptions& options) {
  Json object = Json::Object();
  for (size_t i = 0; i < access.Size(table); i++) {
    // Keys that start with a digit or a minus sign are the same with IsCamelCase, so numeric keys
    // aren't affected.
    object.Set(ToJsonName(access.Key(table, i), options), access.Item().Write(access.At(table, i), options));
  }
  return object;
}
