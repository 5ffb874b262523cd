#pragma once

#include <string>
#include <string_view>

// Wraps strings in the markup tags that labels support, for example RichText("Boot") / RichText::BOLD / RichText::RED.
// Each tag encloses everything to its left.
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
  static inline const Tag ROUND_BRACKET = {"(", ")"};
  static inline const Tag CURLY_BRACKET = {"{", "}"};
  static inline const Tag SQUARE_BRACKET = {"[", "]"};
  static inline const Tag ANGLE_BRACKET = {"<", ">"};
  // Whitespace to append: RichText("Boot") / RichText::NEW_LINE.
  static inline const Tag SPACE = {"", " "};
  static inline const Tag NEW_LINE = {"", "\n"};
  static inline const Tag TAB = {"", "\t"};

  static inline const Tag AQUA = Color("#00ffffff");
  static inline const Tag BLACK = Color("#000000ff");
  static inline const Tag BLUE = Color("#0000ffff");
  static inline const Tag BROWN = Color("#a52a2aff");
  static inline const Tag CYAN = Color("#00ffffff");
  static inline const Tag DARKBLUE = Color("#0000a0ff");
  static inline const Tag FUCHSIA = Color("#ff00ffff");
  static inline const Tag GREEN = Color("#008000ff");
  static inline const Tag GREY = Color("#808080ff");
  static inline const Tag LIGHTBLUE = Color("#add8e6ff");
  static inline const Tag LIME = Color("#00ff00ff");
  static inline const Tag MAGENTA = Color("#ff00ffff");
  static inline const Tag MAROON = Color("#800000ff");
  static inline const Tag NAVY = Color("#000080ff");
  static inline const Tag OLIVE = Color("#808000ff");
  static inline const Tag ORANGE = Color("#ffa500ff");
  static inline const Tag PURPLE = Color("#800080ff");
  static inline const Tag RED = Color("#ff0000ff");
  static inline const Tag SILVER = Color("#c0c0c0ff");
  static inline const Tag TEAL = Color("#008080ff");
  static inline const Tag WHITE = Color("#ffffffff");
  static inline const Tag YELLOW = Color("#ffff00ff");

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

// Colours that are easy to read on a dark background.
namespace LogCP {

inline const RichText::Tag Yellow = RichText::Color("#FFFA5C");
inline const RichText::Tag Red = RichText::Color("#FF5947");
inline const RichText::Tag Blue = RichText::Color("#757AF0");
inline const RichText::Tag Green = RichText::Color("#00CC05");
inline const RichText::Tag Cyan = RichText::Color("#00DBDB");
inline const RichText::Tag Magenta = RichText::Color("#E04FE0");

}  // namespace LogCP

// Symbols that make lines easy to find in a log.
namespace Emoji {

inline constexpr std::string_view Love = "❤";
inline constexpr std::string_view CrossMarkOk = "✔";
inline constexpr std::string_view CrossMarkNo = "✘";
inline constexpr std::string_view Biohazard = "☣";
inline constexpr std::string_view Radioactive = "☢";
inline constexpr std::string_view Skull = "☠";
inline constexpr std::string_view WhiteStar = "☆";
inline constexpr std::string_view BlackStar = "★";
inline constexpr std::string_view ArrowLeft = "←";
inline constexpr std::string_view ArrowRight = "→";
inline constexpr std::string_view ArrowUp = "↑";
inline constexpr std::string_view ArrowDown = "↓";
inline constexpr std::string_view TradeMark = "™";
inline constexpr std::string_view Sniper = "(　-_･) ︻デ═一 ▸";
inline constexpr std::string_view Bug = "¯\\_(ツ)_/¯";

}  // namespace Emoji
