#pragma once

#include <string>
#include <string_view>

// Adds the markup tags of labels to a text, for example RichText("Boot") / RichText::BOLD / RichText::RED. A tag is put
// around the whole text to its left.
class RichText {
public:
  struct Tag {
    std::string Prefix;
    std::string Suffix;
  };
  static Tag Color(std::string_view color) { return {"<color=" + std::string(color) + ">", "</color>"}; }
  static Tag Size(int size = 25) { return {"<size=" + std::to_string(size) + ">", "</size>"}; }
  static inline const Tag BOLD = {"<b>", "</b>"};
  static inline const Tag ITALIC = {"<i>", "</i>"};
  static inline const Tag SQUARE_BRACKET = {"[", "]"};
  static inline const Tag RED = Color("#ff0000ff");
  static inline const Tag YELLOW = Color("#ffff00ff");
  static inline const Tag GREEN = Color("#008000ff");

  RichText(std::string_view text) : text(text) {}
  RichText(const char* text) : text(text) {}

  RichText operator/(const Tag& tag) const { return RichText(tag.Prefix + text + tag.Suffix); }
  RichText operator+(const RichText& next) const { return RichText(text + next.text); }
  const std::string& ToString() const { return text; }

  // The prefix of a log line: "[Root] Boot ".
  static RichText Caller(std::string_view name, std::string_view method = "") {
    return RichText("[" + std::string(name) + "] " + std::string(method) + (method.empty() ? "" : " "));
  }

private:
  std::string text;
};
