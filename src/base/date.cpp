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
    isValid &= error == std::errc() && end == remaining.data() + digitCount && remaining[0] != '-';
    if (isValid) remaining.remove_prefix(digitCount);
    return number;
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
  int clock[3] = {};
  if (scanner.SkipAnyOf("T ")) {
    for (int i = 0; i < 3; i++) {
      if (i > 0) scanner.ExpectAnyOf(":");
      clock[i] = scanner.ReadNumber(2);
    }
  }
  int64_t fraction = 0;
  if (scanner.SkipAnyOf(".")) {
    int64_t digitValue = 100;
    for (; !scanner.remaining.empty() && scanner.remaining[0] >= '0' && scanner.remaining[0] <= '9'; digitValue /= 10) {
      fraction += digitValue * (scanner.remaining[0] - '0');
      scanner.remaining.remove_prefix(1);
    }
  }
  scanner.SkipAnyOf(" ");
  int zoneMinutes = 0;
  if (!scanner.SkipAnyOf("Z") && !scanner.remaining.empty()) {
    int sign = scanner.remaining[0] == '-' ? -1 : 1;
    scanner.ExpectAnyOf("+-");
    zoneMinutes = scanner.ReadNumber(2) * 60;
    scanner.SkipAnyOf(":");
    zoneMinutes = sign * (zoneMinutes + scanner.ReadNumber(2));
  }
  year_month_day date{calendarYear, calendarMonth, calendarDay};
  if (!scanner.isValid || !scanner.remaining.empty() || !date.ok() || clock[0] > 23 || clock[1] > 59 || clock[2] > 59)
    return {};
  auto time = sys_days(date) + hours(clock[0]) + minutes(clock[1] - zoneMinutes) + seconds(clock[2]);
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
