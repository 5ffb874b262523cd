#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

// Dates as servers write them, in Unix milliseconds: "2026-03-01T12:30:00.250Z", "2026-03-01 12:30:00 +02:00". One
// without a zone is in UTC.
std::optional<int64_t> ParseDate(std::string_view text);
std::string FormatDate(int64_t milliseconds);  // "2026-03-01T12:30:00.250Z"

// In milliseconds, as in Now + 3 * Hour.
inline constexpr int64_t Minute = 60'000;
inline constexpr int64_t Hour = 60 * Minute;
inline constexpr int64_t Day = 24 * Hour;
