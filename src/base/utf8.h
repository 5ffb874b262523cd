#pragma once

#include <string_view>

// Removes the first character from a UTF-8 string and returns its code point. Returns 0 for characters that a player
// can't type into a line of text: control characters such as line breaks, characters such as U+202E that change the
// text direction, and everything above U+FFFF, such as most emoji. For invalid UTF-8 and characters above U+FFFF, only
// one byte is removed. The next calls then return 0 for each remaining byte of the character.
char32_t NextCodePoint(std::string_view& text);
