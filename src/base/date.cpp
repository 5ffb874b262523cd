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
  auto date = year(scan.Number(4));
  scan.Expect("-");
  auto inYear = month(unsigned(scan.Number(2)));
  scan.Expect("-");
  auto inMonth = day(unsigned(scan.Number(2)));
  int time[3] = {};
  if (scan.Skip("T ")) {
    for (int i = 0; i < 3; i++) {
      if (i > 0) scan.Expect(":");
      time[i] = scan.Number(2);
    }
  }
  int64_t fraction = 0;
  if (scan.Skip(".")) {
    int64_t worth = 100;
    for (; !scan.rest.empty() && scan.rest[0] >= '0' && scan.rest[0] <= '9'; worth /= 10) {
      fraction += worth * (scan.rest[0] - '0');
      scan.rest.remove_prefix(1);
    }
  }
  scan.Skip(" ");
  int zone = 0;
  if (!scan.Skip("Z") && !scan.rest.empty()) {
    int sign = scan.rest[0] == '-' ? -1 : 1;
    scan.Expect("+-");
    zone = scan.Number(2) * 60;
    scan.Skip(":");
    zone = sign * (zone + scan.Number(2));
  }
  year_month_day day{date, inYear, inMonth};
  if (!scan.isValid || !scan.rest.empty() || !day.ok() || time[0] > 23 || time[1] > 59 || time[2] > 59) return {};
  auto when = sys_days(day) + hours(time[0]) + minutes(time[1] - zone) + seconds(time[2]);
  return duration_cast<milliseconds>(when.time_since_epoch()).count() + fraction;
}

std::string FormatDate(int64_t moment) {
  using namespace std::chrono;
  sys_time<milliseconds> when{milliseconds(moment)};
  auto date = floor<days>(when);
  year_month_day day{date};
  hh_mm_ss time{when - date};
  return fmt::format("{:04}-{:02}-{:02}T{:02}:{:02}:{:02}.{:03}Z", int(day.year()), unsigned(day.month()),
                     unsigned(day.day()), time.hours().count(), time.minutes().count(), time.seconds().count(),
                     time.subseconds().count());
}
