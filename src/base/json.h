#pragma once

#include <cstdint>
#include <initializer_list>
#include <memory>
#include <string>
#include <string_view>
#include <utility>

#include "base/error.h"

namespace boost::json {
class value;
}

// Thrown if a string isn't valid JSON, or a value isn't of the expected type. As the error propagates, PrependPath
// adds the path of the value to the message.
class JsonError : public Error {
public:
  explicit JsonError(const std::string& what);
  void PrependPath(std::string_view step);  // "u1", then "Minions", gives "Minions.u1: ...".
  const char* what() const noexcept override { return message.c_str(); }

private:
  std::string path;
  std::string message;
};

// A view of a value in a JSON tree. The tree has to outlive the view. A member that doesn't exist reads as absent.
// Numbers are converted if a string is expected, and vice versa. 0, 1 and strings such as "true" are accepted as
// booleans. Any other type mismatch throws a JsonError.
class JsonView {
public:
  class Iterator;
  struct Member;

  JsonView() = default;

  bool IsAbsent() const { return !value; }
  bool IsNull() const;  // Null or absent.
  bool IsBool() const;
  bool IsNumber() const;
  bool IsText() const;
  bool IsList() const;
  bool IsObject() const;

  // Return an absent value if the member or item doesn't exist.
  JsonView operator[](std::string_view name) const;
  JsonView operator[](size_t index) const;
  size_t Size() const;  // The number of items or members. 0 for other types.
  Iterator begin() const;
  Iterator end() const;

  bool Bool() const;
  int Int() const;  // Throws for fractions and for numbers that don't fit into 32 bits.
  int64_t Long() const;
  float Float() const;
  double Double() const;
  std::string Text() const;
  std::string_view RawText() const;  // Throws if this isn't a string. The result is valid as long as the tree exists.

  std::string Write() const;          // Returns JSON on one line. Numbers have no more digits than necessary.
  std::string WriteIndented() const;  // Returns human-readable JSON with line breaks.
  std::string_view Describe() const;  // The value's type for error messages: "the text", "a list" and so on.
  bool operator==(const JsonView& other) const;

protected:
  explicit JsonView(const boost::json::value* value) : value(value) {}
  const boost::json::value* value = nullptr;
  friend class Json;
};

struct JsonView::Member {
  std::string_view name;  // Empty for items of a list.
  JsonView value;
};

class JsonView::Iterator {
public:
  Iterator(JsonView parent, size_t index) : parent(parent), index(index) {}
  Member operator*() const;
  Iterator& operator++() {
    ++index;
    return *this;
  }
  bool operator!=(const Iterator& other) const { return index != other.index; }

private:
  JsonView parent;
  size_t index;
};

// A JSON value that owns its tree. Objects keep their members in insertion order.
class Json : public JsonView {
public:
  Json();  // Creates null.
  Json(std::nullptr_t) : Json() {}
  Json(bool value);
  Json(int value);
  Json(int64_t value);
  Json(uint64_t value);
  Json(float value);  // Written with only as many digits as a float needs.
  Json(double value);
  Json(std::string_view value);
  Json(const std::string& value) : Json(std::string_view(value)) {}
  Json(const char* value) : Json(std::string_view(value)) {}
  explicit Json(JsonView source);  // Copies the value.
  Json(const Json& other) : Json(static_cast<const JsonView&>(other)) {}
  Json(Json&& other) noexcept;
  Json& operator=(Json other) noexcept;
  ~Json();

  static Json List(std::initializer_list<Json> items = {});
  static Json Object(std::initializer_list<std::pair<std::string_view, Json>> members = {});

  // Accepts comments and trailing commas. `name` identifies the source in error messages, such as a file or URL.
  static Json Parse(std::string_view text, std::string_view name = "JSON");

  // Sets a member. If the member exists, it keeps its position. If this value is null, it becomes an object first.
  void Set(std::string_view name, Json member);
  void Add(Json item);  // Appends an item. If this value is null, it becomes a list first.
  void Remove(std::string_view name);

  // Merges `changes` into this value: objects are merged member by member, and all other values are replaced.
  void Merge(JsonView changes);

private:
  boost::json::value& MutableValue();        // Creates the tree if this value doesn't have one yet.
  std::unique_ptr<boost::json::value> tree;  // The data that `value` points to. May be unset for a JSON null.
};
