#include "base/date.h"

#include <charconv>
#include <chrono>

#include <fmt/core.h>

namespace {

// Parses a string token by token. `isValid` becomes false at the first unexpected token.
struct Scanner {
  std::string_view remaining;
  bool isValid = true;

  bool SkipAnyOf(std::string_view characters) {
    if (remaining.empty() || characters.find(remaining[0]) == characters.npos) return false;
    remaining.remove_prefix(1);
    return true;
  }
  void ExpectAnyOf(std::string_view characters) { isValid &= SkipAnyOf(characters); }
  int ReadNumber(size_t digitCount) {
    int number = 0;
    auto [end, error] =
        std::from_chars(remaining.data(), remaining.data() + std::min(digitCount, remaining.size()), number);
    // from_chars also accepts a minus sign, which isn't valid here.
    isValid &= error == std::errc() && end == remaining.data() + digitCount && remaining[0] != '-';
    if (isValid) remaining.remove_prefix(digitCount);
    return number;
  }
  // Reads the fractional digits of the seconds, and returns them in milliseconds.
  int64_t ReadMilliseconds() {
    int64_t milliseconds = 0;
    // The value of the next digit in milliseconds. It is 0 after three digits, so any further ones are ignored.
    int64_t digitValue = 100;
    for (; !remaining.empty() && remaining[0] >= '0' && remaining[0] <= '9'; digitValue /= 10) {
      milliseconds += digitValue * (remaining[0] - '0');
      remaining.remove_prefix(1);
    }
    return milliseconds;
  }
  // Reads a time zone such as "Z", "+02:00" or "-0330". Returns its offset from UTC in minutes, or 0 if there is none.
  int ReadZoneOffset() {
    if (SkipAnyOf("Z") || remaining.empty()) return 0;
    int sign = remaining[0] == '-' ? -1 : 1;
    ExpectAnyOf("+-");
    int hours = ReadNumber(2);
    SkipAnyOf(":");
    int minutes = ReadNumber(2);
    return sign * (hours * 60 + minutes);
  }
};

}  // namespace

std::optional<int64_t> ParseDate(std::string_view text) {
  using namespace std::chrono;
  Scanner scanner{text};
  auto calendarYear = year(scanner.ReadNumber(4));
  scanner.ExpectAnyOf("-");
  auto calendarMonth = month(unsigned(scanner.ReadNumber(2)));
  scanner.ExpectAnyOf("-");
  auto calendarDay = day(unsigned(scanner.ReadNumber(2)));
  int hour = 0;
  int minute = 0;
  int second = 0;
  if (scanner.SkipAnyOf("T ")) {
    hour = scanner.ReadNumber(2);
    scanner.ExpectAnyOf(":");
    minute = scanner.ReadNumber(2);
    scanner.ExpectAnyOf(":");
    second = scanner.ReadNumber(2);
  }
  int64_t fraction = scanner.SkipAnyOf(".") ? scanner.ReadMilliseconds() : 0;
  scanner.SkipAnyOf(" ");
  int zoneOffset = scanner.ReadZoneOffset();

  year_month_day date{calendarYear, calendarMonth, calendarDay};
  bool isComplete = scanner.isValid && scanner.remaining.empty();
  if (!isComplete || !date.ok() || hour > 23 || minute > 59 || second > 59) return {};
  auto time = sys_days(date) + hours(hour) + minutes(minute - zoneOffset) + seconds(second);
  return duration_cast<milliseconds>(time.time_since_epoch()).count() + fraction;
}

std::string FormatDate(int64_t milliseconds) {
  std::string text(DateLength, ' ');
  WriteDate(text.data(), milliseconds);
  return text;
}

void WriteDate(char* buffer, int64_t moment) {
  using namespace std::chrono;
  sys_time<milliseconds> time{milliseconds(moment)};
  auto date = floor<days>(time);
  year_month_day day{date};
  hh_mm_ss clock{time - date};
  fmt::format_to_n(buffer, DateLength, "{:04}-{:02}-{:02}T{:02}:{:02}:{:02}.{:03}Z", int(day.year()),
                   unsigned(day.month()), unsigned(day.day()), clock.hours().count(), clock.minutes().count(),
                   clock.seconds().count(), clock.subseconds().count());
}
