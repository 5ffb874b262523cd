#pragma once

#include <string_view>

// Removes the first character of a UTF-8 text and returns it. Returns 0 for characters that a player can't type into a
// line of text: control characters such as line breaks, marks that change the writing direction, and everything above
// U+FFFF, such as most emoji. Only one byte is removed for invalid UTF-8 and for characters above U+FFFF, so the next
// calls return 0, too.
char32_t NextCodePoint(std::string_view& text);
