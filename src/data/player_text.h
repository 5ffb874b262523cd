#pragma once

#include <string>
#include <string_view>

// Checks and cleans texts that players write and others read. The game checks a text before it sends it, and the server
// before it stores it. When the game receives a text, it escapes the tags. Most emoji aren't supported: they
// count as invisible characters.
namespace App::Usr::PlayerText {

bool IsPlayerName(std::string_view text);  // 2 to 20 letters, digits and "_", starting with a letter.
bool IsClanName(std::string_view text);    // Like a player's name, but may contain spaces.
bool IsBlank(std::string_view text);       // True if there are no visible characters, in any script.
// Returns whether the text has at most `maxLength` characters, and no unsupported emoji or control characters.
bool IsValidText(std::string_view text, size_t maxLength);

// Removes all whitespace and invisible characters, also within the text. Codes that players have copied may contain
// some.
std::string RemoveWhitespace(std::string_view text);
std::string Trim(std::string_view text);  // Removes whitespace and invisible characters at both ends.
// Makes sure that the text is shown literally, even if it contains tags such as "<size=200>".
std::string EscapeTags(std::string text);

}  // namespace App::Usr::PlayerText
