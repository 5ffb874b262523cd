#pragma once

#include <optional>
#include <string_view>

// Numbers in texts are read and written alike on every device, whatever its language.
std::optional<float> ParseFloat(std::string_view text);  // "1.5", " -7e0 "; none when it is anything else.
std::optional<int> ParseInt(std::string_view text);      // Spaces around it and a sign are fine.

// To a whole number: towards zero, or to the nearest with halves going to the even one. Beyond what an int holds it
// is the last one that it does.
int Truncate(double number);
int RoundHalfToEven(double number);
