/*
 * Formats durations as text with translated unit letters or as digits with colons. FormatTime
 * first gets a pattern with numbered placeholders from GetTimeFormat and then fills in the values.
 * Both split the seconds with the same helper, so the choice of units always fits the numbers
 * shown. The remaining functions build fixed formats directly.
 */
#include "ui_common/time_utils.h"

#include <fmt/format.h>

#include <algorithm>
#include <array>
#include <cmath>
#include <utility>
#include <vector>

#include "ui/text_ext.h"
#include "ui_common/text_utils.h"

namespace App::Ui::TimeUtils {

std::string DAbbr() { return Lib::Ui::Translate("STR_DAY_D"); }
std::string HAbbr() { return Lib::Ui::Translate("STR_HOUR_H"); }
std::string MAbbr() { return Lib::Ui::Translate("STR_MINUTE_M"); }
std::string SAbbr() { return Lib::Ui::Translate("STR_SECOND_S"); }

// Returns days, hours, minutes and seconds. Rounds to milliseconds first, so that 2.9999999 seconds count as 3.
static std::array<int64_t, 4> SplitIntoUnits(float seconds) {
  // For example, 93784 seconds are split into 1 day, 2 hours, 3 minutes and 4 seconds.
  int64_t wholeSeconds = std::llround(double(seconds) * 1000) / 1000;
  return {wholeSeconds / 86400, wholeSeconds / 3600 % 24, wholeSeconds / 60 % 60, wholeSeconds % 60};
}

std::string GetTimeFormat(float seconds, TimeMode mode) {
  auto [days, hours, minutes, remainingSeconds] = SplitIntoUnits(seconds);
  // The hours here are those left after whole days, so 90000 seconds (25 hours) give "01:00:00".
  if (mode == TimeMode::DIGITAL) return hours >= 1 ? "{1:00}:{2:00}:{3:00}" : "{2:00}:{3:00}";
  if (mode == TimeMode::DIGITAL_BATTLE) return hours >= 1 ? "{1}:{2}:{3:00}" : "{2}:{3:00}";
  // Leading units that are zero are dropped below, but zeros further back stay, so 3605 seconds
  // give "1h 0m" in CLASSIC mode. One unit is always kept: 0 seconds give "0s".
  std::vector<std::pair<int64_t, std::string>> units = {{days, "{0}" + DAbbr()},
                                                        {hours, "{1}" + HAbbr()},
                                                        {minutes, "{2}" + MAbbr()},
                                                        {remainingSeconds, "{3}" + SAbbr()}};
  // Relies on days being the first entry.
  if (mode == TimeMode::HH_MM_SS) units.erase(units.begin());  // Without days.
  while (units.size() > 1 && units.front().first < 1) units.erase(units.begin());
  if (mode == TimeMode::CLASSIC && units.size() > 2) units.resize(2);
  std::string format;
  for (const auto& [count, placeholder] : units) format += (format.empty() ? "" : " ") + placeholder;
  return format;
}

std::string FormatTime(float seconds, TimeMode mode) {
  std::string text = GetTimeFormat(seconds, mode);
  // Does nothing if the placeholder is absent, so the loop below can try both forms of each index.
  auto replacePlaceholder = [&](const std::string& placeholder, const std::string& value) {
    size_t position = text.find(placeholder);
    if (position != text.npos) text.replace(position, placeholder.size(), value);
  };
  std::array<int64_t, 4> values = SplitIntoUnits(seconds);
  for (size_t i = 0; i < values.size(); i++) {
    std::string index = std::to_string(i);
    replacePlaceholder("{" + index + "}", std::to_string(values[i]));
    replacePlaceholder("{" + index + ":00}", fmt::format("{:02}", values[i]));
  }
  return text;
}

// An hour has 3600000 milliseconds. The format drops trailing zeros, so 9000000 gives 2.5 and
// 14400000 gives 4.
std::string MilisecToHours(float ms) { return TextUtils::WithDecimalMark(fmt::format("{:g}", ms / 3600000)) + HAbbr(); }

static std::string FormatTwoUnits(int64_t first, const std::string& firstUnit, int64_t second,
                                  const std::string& secondUnit) {
  return fmt::format(" {}{} {}{}", first, firstUnit, second, secondUnit);
}
std::string SecToHMFormat(double seconds) {
  auto wholeSeconds = int64_t(std::max(seconds, 0.0));
  return FormatTwoUnits(wholeSeconds / 3600, HAbbr(), wholeSeconds / 60 % 60, MAbbr());
}
std::string SecToMSFormat(double seconds) {
  auto wholeSeconds = int64_t(std::max(seconds, 0.0));
  // Minutes wrap at 60: 3665 seconds give " 1m 5s".
  return FormatTwoUnits(wholeSeconds / 60 % 60, MAbbr(), wholeSeconds % 60, SAbbr());
}

}  // namespace App::Ui::TimeUtils
