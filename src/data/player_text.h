#pragma once

#include <string>
#include <string_view>

// What players write and others read. The game asks here before it sends something, the server before it keeps it.
namespace App::Usr::PlayerText {

bool IsPlayerName(std::string_view text);                 // 2 to 20 letters, digits and "_", a letter first.
bool IsClanName(std::string_view text);                   // With spaces, too.
bool IsBlank(std::string_view text);                      // Nobody sees anything, in any script.
bool IsValidText(std::string_view text, size_t longest);  // One line of so many letters, and none that can't be drawn.

// Codes that are copied from a letter bring blanks along.
std::string RemoveWhitespace(std::string_view text);
std::string Trim(std::string_view text);  // Those within it belong to it.
// The text as it stands there, also when it was written to be an order: "<size=200>".
std::string EscapeTags(std::string text);

}  // namespace App::Usr::PlayerText
