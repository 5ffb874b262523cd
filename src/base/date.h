#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

// Parses a date in one of the usual formats, such as "2026-03-01T12:30:00.250Z" or "2026-03-01 12:30:00 +02:00".
// Returns a Unix timestamp in milliseconds, or nullopt if the string isn't a date. The default time zone is UTC.
std::optional<int64_t> ParseDate(std::string_view text);
std::string FormatDate(int64_t milliseconds);  // "2026-03-01T12:30:00.250Z"

// Like FormatDate, but allocates no memory. `buffer` needs space for DateLength characters.
inline constexpr size_t DateLength = 24;
void WriteDate(char* buffer, int64_t milliseconds);

// Durations in milliseconds, for example: now + 3 * Hour.
inline constexpr int64_t Minute = 60'000;
inline constexpr int64_t Hour = 60 * Minute;
inline constexpr int64_t Day = 24 * Hour;
