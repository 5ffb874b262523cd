#include "base/date.h"

#include <charconv>
#include <chrono>

#include <fmt/core.h>

namespace {

// Reads a text piece by piece. `isValid` becomes false at the first piece that isn't as expected.
struct Scanner {
  std::string_view rest;
  bool isValid = true;

  bool Skip(std::string_view anyOf) {
    if (rest.empty() || anyOf.find(rest[0]) == anyOf.npos) return false;
    rest.remove_prefix(1);
    return true;
  }
  void Expect(std::string_view anyOf) { isValid &= Skip(anyOf); }
  int Number(size_t digits) {
    int number = 0;
    auto [end, error] = std::from_chars(rest.data(), rest.data() + std::min(digits, rest.size()), number);
    isValid &= error == std::errc() && end == rest.data() + digits && rest[0] != '-';
    if (isValid) rest.remove_prefix(digits);
    return number;
  }
};

}  // namespace

std::optional<int64_t> ParseDate(std::string_view text) {
  using namespace std::chrono;
  Scanner scan{text};
  auto calendarYear = year(scan.Number(4));
  scan.Expect("-");
  auto calendarMonth = month(unsigned(scan.Number(2)));
  scan.Expect("-");
  auto calendarDay = day(unsigned(scan.Number(2)));
  int clock[3] = {};
  if (scan.Skip("T ")) {
    for (int i = 0; i < 3; i++) {
      if (i > 0) scan.Expect(":");
      clock[i] = scan.Number(2);
    }
  }
  int64_t fraction = 0;
  if (scan.Skip(".")) {
    int64_t digitValue = 100;
    for (; !scan.rest.empty() && scan.rest[0] >= '0' && scan.rest[0] <= '9'; digitValue /= 10) {
      fraction += digitValue * (scan.rest[0] - '0');
      scan.rest.remove_prefix(1);
    }
  }
  scan.Skip(" ");
  int zoneMinutes = 0;
  if (!scan.Skip("Z") && !scan.rest.empty()) {
    int sign = scan.rest[0] == '-' ? -1 : 1;
    scan.Expect("+-");
    zoneMinutes = scan.Number(2) * 60;
    scan.Skip(":");
    zoneMinutes = sign * (zoneMinutes + scan.Number(2));
  }
  year_month_day date{calendarYear, calendarMonth, calendarDay};
  if (!scan.isValid || !scan.rest.empty() || !date.ok() || clock[0] > 23 || clock[1] > 59 || clock[2] > 59) return {};
  auto time = sys_days(date) + hours(clock[0]) + minutes(clock[1] - zoneMinutes) + seconds(clock[2]);
  return duration_cast<milliseconds>(time.time_since_epoch()).count() + fraction;
}

std::string FormatDate(int64_t milliseconds) {
  std::string text(DateLength, ' ');
  WriteDate(text.data(), milliseconds);
  return text;
}

void WriteDate(char* to, int64_t moment) {
  using namespace std::chrono;
  sys_time<milliseconds> time{milliseconds(moment)};
  auto date = floor<days>(time);
  year_month_day day{date};
  hh_mm_ss clock{time - date};
  fmt::format_to_n(to, DateLength, "{:04}-{:02}-{:02}T{:02}:{:02}:{:02}.{:03}Z", int(day.year()), unsigned(day.month()),
                   unsigned(day.day()), clock.hours().count(), clock.minutes().count(), clock.seconds().count(),
                   clock.subseconds().count());
}
