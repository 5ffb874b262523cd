#include "base/json.h"

#include <boost/json/src.hpp>

#include <charconv>
#include <cmath>
#include <limits>

using boost::json::value;

JsonError::JsonError(const std::string& what) : Error(what), message(what) {}

void JsonError::PrependPath(std::string_view step) {
  path = path.empty() ? std::string(step) : std::string(step) + "." + path;
  message = path + ": " + Error::what();
}

namespace {

[[noreturn]] void ThrowMismatch(const char* expected, const JsonView& found) {
  std::string text = found.IsAbsent() ? "" : found.Write();
  if (text.size() > 60) {
    size_t end = 57;
    while ((text[end] & 0xc0) == 0x80) end--;  // Don't cut a UTF-8 character in half.
    text = text.substr(0, end) + "...";
  }
  throw JsonError(std::string("expected ") + expected + ", found " + std::string(found.Describe()) +
                  (text.empty() ? "" : " " + text));
}

template <class Number>
bool ParseNumber(std::string_view text, Number& number) {
  auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), number);
  return error == std::errc() && end == text.data() + text.size() && !text.empty();
}

double ToDouble(const JsonView& view, const value* node, const char* expected) {
  if (node) {
    if (node->is_double()) return node->get_double();
    if (node->is_int64()) return double(node->get_int64());
    if (node->is_uint64()) return double(node->get_uint64());
    double number = 0;
    if (node->is_string() && ParseNumber(std::string_view(node->get_string()), number)) return number;
  }
  ThrowMismatch(expected, view);
}

// Returns the shortest string that parses back to the same number. Always valid JSON.
template <class Number>
std::string FormatNumber(Number number) {
  if (!std::isfinite(number)) return "null";
  char text[32];
  auto end = std::to_chars(text, text + sizeof text, number).ptr;
  return {text, end};
}

void WriteText(std::string& out, std::string_view text) {
  static const char* digits = "0123456789abcdef";
  out += '"';
  for (char c : text) {
    switch (c) {
      case '"': out += "\\\""; break;
      case '\\': out += "\\\\"; break;
      case '\n': out += "\\n"; break;
      case '\r': out += "\\r"; break;
      case '\t': out += "\\t"; break;
      default:
        if (uint8_t(c) < 0x20) {
          out += "\\u00";
          out += digits[c >> 4];
          out += digits[c & 15];
        } else {
          out += c;
        }
    }
  }
  out += '"';
}

// If `indent` is negative, everything is written on one line.
void WriteValue(std::string& out, const value& node, int indent) {
  auto startLine = [&](int depth) {
    if (depth >= 0) out.append("\n").append(size_t(depth) * 2, ' ');
  };
  int itemIndent = indent < 0 ? -1 : indent + 1;
  switch (node.kind()) {
    case boost::json::kind::null: out += "null"; break;
    case boost::json::kind::bool_: out += node.get_bool() ? "true" : "false"; break;
    case boost::json::kind::int64: out += std::to_string(node.get_int64()); break;
    case boost::json::kind::uint64: out += std::to_string(node.get_uint64()); break;
    case boost::json::kind::double_: out += FormatNumber(node.get_double()); break;
    case boost::json::kind::string: WriteText(out, node.get_string()); break;
    case boost::json::kind::array: {
      out += '[';
      bool isFirst = true;
      for (const value& item : node.get_array()) {
        if (!isFirst) out += ',';
        isFirst = false;
        startLine(itemIndent);
        WriteValue(out, item, itemIndent);
      }
      if (!isFirst) startLine(indent);
      out += ']';
      break;
    }
    case boost::json::kind::object: {
      out += '{';
      bool isFirst = true;
      for (const auto& member : node.get_object()) {
        if (!isFirst) out += ',';
        isFirst = false;
        startLine(itemIndent);
        WriteText(out, member.key());
        out += indent < 0 ? ":" : ": ";
        WriteValue(out, member.value(), itemIndent);
      }
      if (!isFirst) startLine(indent);
      out += '}';
      break;
    }
  }
}

void MergeInto(value& target, const value& changes) {
  if (!target.is_object() || !changes.is_object()) {
    target = changes;
    return;
  }
  for (const auto& change : changes.get_object()) {
    if (value* member = target.get_object().if_contains(change.key())) {
      MergeInto(*member, change.value());
    } else {
      target.get_object().emplace(change.key(), change.value());
    }
  }
}

}  // namespace

bool JsonView::IsNull() const { return !value || value->is_null(); }
bool JsonView::IsBool() const { return value && value->is_bool(); }
bool JsonView::IsNumber() const { return value && value->is_number(); }
bool JsonView::IsText() const { return value && value->is_string(); }
bool JsonView::IsList() const { return value && value->is_array(); }
bool JsonView::IsObject() const { return value && value->is_object(); }

JsonView JsonView::operator[](std::string_view name) const {
  return JsonView(IsObject() ? value->get_object().if_contains(name) : nullptr);
}

JsonView JsonView::operator[](size_t index) const {
  return JsonView(IsList() ? value->get_array().if_contains(index) : nullptr);
}

size_t JsonView::Size() const {
  if (IsList()) return value->get_array().size();
  return IsObject() ? value->get_object().size() : 0;
}

JsonView::Iterator JsonView::begin() const { return {*this, 0}; }
JsonView::Iterator JsonView::end() const { return {*this, Size()}; }

JsonView::Member JsonView::Iterator::operator*() const {
  if (parent.IsList()) return {{}, JsonView(&parent.value->get_array()[index])};
  const auto& member = parent.value->get_object().begin()[index];
  return {member.key(), JsonView(&member.value())};
}

bool JsonView::Bool() const {
  if (IsBool()) return value->get_bool();
  if (value && value->is_int64()) {
    int64_t number = value->get_int64();
    if (number == 0 || number == 1) return number == 1;
  }
  if (IsText()) {
    std::string_view text = value->get_string();
    if (text == "1" || text == "true" || text == "True") return true;
    if (text == "0" || text == "false" || text == "False") return false;
  }
  ThrowMismatch("true or false", *this);
}

int64_t JsonView::Long() const {
  if (value && value->is_int64()) return value->get_int64();
  int64_t integer = 0;
  if (IsText() && ParseNumber(std::string_view(value->get_string()), integer)) return integer;
  double number = ToDouble(*this, value, "a whole number");
  if (number != std::trunc(number) || std::abs(number) >= 0x1p63) ThrowMismatch("a whole number", *this);
  return int64_t(number);
}

int JsonView::Int() const {
  int64_t number = Long();
  if (number != int(number)) ThrowMismatch("a whole number of 32 bits", *this);
  return int(number);
}

double JsonView::Double() const { return ToDouble(*this, value, "a number"); }

float JsonView::Float() const {
  double number = Double();
  constexpr double maxFloat = std::numeric_limits<float>::max();
  constexpr float infinity = std::numeric_limits<float>::infinity();
  // Too large for a float. Converting the number would be undefined behaviour.
  if (std::abs(number) > maxFloat) return number > 0 ? infinity : -infinity;
  return float(number);
}

std::string JsonView::Text() const {
  if (IsText()) return std::string(std::string_view(value->get_string()));
  if (IsNumber()) return Write();
  ThrowMismatch("a text", *this);
}

std::string_view JsonView::RawText() const {
  if (IsText()) return value->get_string();
  ThrowMismatch("a text", *this);
}

std::string JsonView::Write() const {
  std::string out;
  if (value) WriteValue(out, *value, -1);
  else out = "null";
  return out;
}

std::string JsonView::WriteIndented() const {
  std::string out;
  if (value) WriteValue(out, *value, 0);
  else out = "null";
  return out;
}

std::string_view JsonView::Describe() const {
  if (!value) return "nothing";
  switch (value->kind()) {
    case boost::json::kind::null: return "null";
    case boost::json::kind::bool_: return "a boolean";
    case boost::json::kind::string: return "the text";
    case boost::json::kind::array: return "a list";
    case boost::json::kind::object: return "an object";
    default: return "the number";
  }
}

bool JsonView::operator==(const JsonView& other) const {
  if (IsNull() || other.IsNull()) return IsNull() && other.IsNull();
  return *value == *other.value;
}

Json::Json() = default;
Json::Json(bool newValue) : Json() { MutableValue() = newValue; }
Json::Json(int newValue) : Json() { MutableValue() = newValue; }
Json::Json(int64_t newValue) : Json() { MutableValue() = newValue; }
Json::Json(uint64_t newValue) : Json() { MutableValue() = newValue; }
Json::Json(double newValue) : Json() { MutableValue() = newValue; }
Json::Json(std::string_view newValue) : Json() { MutableValue() = boost::json::string(newValue); }

Json::Json(float newValue) : Json() {
  // Store 0.1, for example, instead of 0.10000000149, the exact value of the float.
  double shortest = newValue;
  if (std::isfinite(newValue)) ParseNumber(FormatNumber(newValue), shortest);
  MutableValue() = shortest;
}

Json::Json(JsonView source) : Json() {
  if (source.value) MutableValue() = *source.value;
}

Json::Json(Json&& other) noexcept : JsonView(other.value), tree(std::move(other.tree)) { other.value = nullptr; }

Json& Json::operator=(Json other) noexcept {
  tree = std::move(other.tree);
  value = tree.get();
  other.value = nullptr;
  return *this;
}

Json::~Json() = default;

boost::json::value& Json::MutableValue() {
  if (!tree) tree = std::make_unique<boost::json::value>();
  value = tree.get();
  return *tree;
}

Json Json::List(std::initializer_list<Json> items) {
  Json list;
  list.MutableValue().emplace_array();
  for (const Json& item : items) list.Add(item);
  return list;
}

Json Json::Object(std::initializer_list<std::pair<std::string_view, Json>> members) {
  Json object;
  object.MutableValue().emplace_object();
  for (const auto& [name, member] : members) object.Set(name, member);
  return object;
}

Json Json::Parse(std::string_view text, std::string_view name) {
  boost::json::parse_options options;
  options.allow_comments = true;
  options.allow_trailing_commas = true;
  options.max_depth = 64;
  boost::json::stream_parser parser({}, options);
  boost::system::error_code error;
  size_t parsedLength = parser.write_some(text.data(), text.size(), error);
  if (!error && parsedLength < text.size() && text.find_first_not_of(" \t\r\n", parsedLength) != text.npos) {
    error = boost::json::error::extra_data;
  }
  if (!error) parser.finish(error);
  if (error) {
    // After a malformed comment, the parsed length can be greater than the text's size.
    parsedLength = std::min(parsedLength, text.size());
    auto line = 1 + std::count(text.begin(), text.begin() + long(parsedLength), '\n');
    throw JsonError(std::string(name) + ", line " + std::to_string(line) + ": " + error.message());
  }
  Json json;
  json.MutableValue() = parser.release();
  return json;
}

void Json::Set(std::string_view name, Json member) {
  if (IsNull()) MutableValue().emplace_object();
  if (!IsObject()) ThrowMismatch("an object to set a member of", *this);
  boost::json::value& slot = tree->get_object()[name];
  if (member.tree) slot = std::move(*member.tree);
  else slot = nullptr;
}

void Json::Add(Json item) {
  if (IsNull()) MutableValue().emplace_array();
  if (!IsList()) ThrowMismatch("a list to add to", *this);
  if (item.tree) tree->get_array().push_back(std::move(*item.tree));
  else tree->get_array().push_back(nullptr);
}

void Json::Remove(std::string_view name) {
  if (!IsObject()) return;
  auto& object = tree->get_object();
  if (auto found = object.find(name); found != object.end()) object.stable_erase(found);
}

void Json::Merge(JsonView changes) {
  if (changes.value) MergeInto(MutableValue(), *changes.value);
}
