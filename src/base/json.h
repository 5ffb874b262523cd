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

// A JSON text or value that isn't what the reader wanted. `PrependPath` adds where it stood on the way up.
class JsonError : public Error {
public:
  explicit JsonError(const std::string& what);
  void PrependPath(std::string_view place);  // "Minions", then "u1", gives "Minions.u1: ...".
  const char* what() const noexcept override { return message.c_str(); }

private:
  std::string path;
  std::string message;
};

// A look at one value of a JSON tree that somebody else keeps alive. A member that isn't there reads as absent.
// Numbers and texts stand in for each other where one is wanted and the other came, and 0 and 1 are booleans;
// anything else is a JsonError.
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

  JsonView operator[](std::string_view name) const;  // Absent on anything but an object that has it.
  JsonView operator[](size_t index) const;
  size_t Size() const;  // Items of a list, members of an object, else 0.
  Iterator begin() const;
  Iterator end() const;

  bool Bool() const;
  int Int() const;  // An error with a fraction or beyond 32 bits.
  int64_t Long() const;
  float Float() const;
  double Double() const;
  std::string Text() const;
  std::string_view RawText() const;  // Only of a text; lives as long as the tree.

  std::string Write() const;          // In one line. Numbers come out as short as they read back alike.
  std::string WriteIndented() const;  // For people.
  std::string_view Describe() const;  // "a text", "a list", ... for messages.
  bool operator==(const JsonView& other) const;

protected:
  explicit JsonView(const boost::json::value* value) : value(value) {}
  const boost::json::value* value = nullptr;
  friend class Json;
};

struct JsonView::Member {
  std::string_view name;  // Empty for the items of a list.
  JsonView value;
};

class JsonView::Iterator {
public:
  Iterator(JsonView of, size_t at) : of(of), at(at) {}
  Member operator*() const;
  Iterator& operator++() {
    ++at;
    return *this;
  }
  bool operator!=(const Iterator& other) const { return at != other.at; }

private:
  JsonView of;
  size_t at;
};

// The project's one JSON value: a tree of its own, whose objects keep the order in which they were filled.
class Json : public JsonView {
public:
  Json();  // Null.
  Json(std::nullptr_t) : Json() {}
  Json(bool value);
  Json(int value);
  Json(int64_t value);
  Json(uint64_t value);
  Json(float value);  // Written with no more digits than a float has.
  Json(double value);
  Json(std::string_view value);
  Json(const std::string& value) : Json(std::string_view(value)) {}
  Json(const char* value) : Json(std::string_view(value)) {}
  explicit Json(JsonView copied);
  Json(const Json& other) : Json(static_cast<const JsonView&>(other)) {}
  Json(Json&& other) noexcept;
  Json& operator=(Json other) noexcept;
  ~Json();

  static Json List(std::initializer_list<Json> items = {});
  static Json Object(std::initializer_list<std::pair<std::string_view, Json>> members = {});

  // Comments and trailing commas are fine. `name` is what a JsonError calls the text: a file, an address.
  static Json Parse(std::string_view text, std::string_view name = "JSON");

  void Set(std::string_view name, Json member);  // Makes null an object; a known name keeps its place.
  void Add(Json item);                           // Makes null a list.
  void Remove(std::string_view name);

  // `changes` laid over this value: objects merge member by member, all else is replaced.
  void Merge(JsonView changes);

private:
  boost::json::value& MutableValue();
  std::unique_ptr<boost::json::value> own;
};
