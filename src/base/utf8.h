#pragma once

#include <string_view>

// Takes the next letter off a line that somebody writes. 0 is none that it may have: an emoji, a line's end, or a mark that
// nobody sees and that turns the writing around.
char32_t NextCodePoint(std::string_view& text);
