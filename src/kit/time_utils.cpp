/*
 * Turns durations into text, as digits with colons or as numbers with translated units. FormatTime
 * splits the seconds into days, hours, minutes and seconds, and the mode decides which parts
 * appear. The other functions always give a fixed set of units.
 */
#include "kit/time_utils.h"

#include <fmt/format.h>

#include <algorithm>
#include <cmath>
#include <utility>
#include <vector>

#include "ui/text_ext.h"

namespace App::Ui::TimeUtils {

std::string FormatTime(float seconds, TimeMode mode) {
  // Rounds to milliseconds before cutting to seconds, so that a float just below a whole number
  // doesn't lose a second: 59.9996 becomes 60000 ms and so 60, while 59.5 stays 59.
  int64_t whole = std::llround(double(seconds) * 1000) / 1000;
  int64_t days = whole / 86400, hours = whole / 3600 % 24, minutes = whole / 60 % 60, rest = whole % 60;

  // 65 seconds read "01:05" in this mode and "1:05" in the battle mode. Hours appear only from one
  // hour on.
  if (mode == TimeMode::DIGITAL) {
    return hours >= 1 ? fmt::format("{:02}:{:02}:{:02}", hours, minutes, rest)
                      : fmt::format("{:02}:{:02}", minutes, rest);
  }
  if (mode == TimeMode::DIGITAL_BATTLE) {
    return hours >= 1 ? fmt::format("{}:{}:{:02}", hours, minutes, rest) : fmt::format("{}:{:02}", minutes, rest);
  }
  // Ordered from large to small, since the steps below drop parts from the front and cut them at
  // the back.
  std::vector<std::pair<int64_t, const char*>> parts = {
      {days, "STR_DAY_D"}, {hours, "STR_HOUR_H"}, {minutes, "STR_MINUTE_M"}, {rest, "STR_SECOND_S"}};
  if (mode == TimeMode::HH_MM_SS) parts.erase(parts.begin());
  while (parts.size() > 1 && parts.front().first < 1) parts.erase(parts.begin());
  // 93784 seconds are 1 day, 2 hours, 3 minutes and 4 seconds, of which the day and the hours
  // stay. Only leading zeros were dropped: 3605 seconds give 1 hour and 0 minutes. At least one
  // part is left, so 0 gives zero seconds.
  if (mode == TimeMode::CLASSIC && parts.size() > 2) parts.resize(2);
  std::string text;
  for (const auto& [value, unit] : parts)
    text += fmt::format("{}{}{}", text.empty() ? "" : " ", value, Lib::Ui::Translate(unit));
  return text;
}

// The general format drops needless zeros: 5400000 ms give 1.5, and 7200000 give 2.
std::string MilisecToHours(float ms) { return fmt::format("{:g}{}", ms / 3600000, Lib::Ui::Translate("STR_HOUR_H")); }

static std::string TwoParts(int64_t first, const char* firstUnit, int64_t second, const char* secondUnit) {
  // The text starts with a space, so it can follow other text directly.
  return fmt::format(" {}{} {}{}", first, Lib::Ui::Translate(firstUnit), second, Lib::Ui::Translate(secondUnit));
}
std::string SecToHMFormat(double seconds) {
  // Negative time counts as 0, and fractions are cut off.
  auto whole = int64_t(std::max(seconds, 0.0));
  return TwoParts(whole / 3600, "STR_HOUR_H", whole / 60 % 60, "STR_MINUTE_M");
}
std::string SecToMSFormat(double seconds) {
  auto whole = int64_t(std::max(seconds, 0.0));
  return TwoParts(whole / 60 % 60, "STR_MINUTE_M", whole % 60, "STR_SECOND_S");
}

}  // namespace App::Ui::TimeUtils
