#pragma once

#include <string>
#include <string_view>

// Validates and sanitises text that players write and others can read, such as names and chat messages. The game
// validates the text before sending it, and the server before storing it. The game also escapes tags in text that it
// receives. Most emoji aren't supported: they count as invisible characters.
namespace App::Usr::PlayerText {

bool IsPlayerName(std::string_view text);  // 2 to 20 letters, digits and "_", starting with a letter.
bool IsClanName(std::string_view text);    // Like a player's name, but may contain spaces.
bool IsBlank(std::string_view text);       // True if the text has no visible characters. Supports Unicode.
// Returns whether the text has at most `maxLength` characters, and no unsupported emoji or control characters.
bool IsValidText(std::string_view text, size_t maxLength);

// Removes all whitespace and invisible characters, even inside the text. Codes that players copy and paste may contain
// some.
std::string RemoveWhitespace(std::string_view text);
std::string Trim(std::string_view text);  // Removes whitespace and invisible characters at both ends.
// Escapes tags such as "<size=200>", so that they are displayed literally.
std::string EscapeTags(std::string text);

}  // namespace App::Usr::PlayerText
