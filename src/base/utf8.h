#pragma once

#include <string_view>

// Removes the first character of a UTF-8 text and returns it. Returns 0 for characters that a player can't type into a
// line of text: most emoji, control characters such as line breaks, and marks that change the writing direction. Only
// one byte is removed for invalid UTF-8 and for these emoji, so the next calls return 0, too.
char32_t NextCodePoint(std::string_view& text);
