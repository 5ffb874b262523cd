#include "kit/time_utils.h"

#include <fmt/format.h>

#include <cmath>
#include <utility>
#include <vector>

#include "ui/text_ext.h"

namespace App::Ui::TimeUtils {

std::string FormatTime(float seconds, TimeMode mode) {
  int64_t whole = std::llround(static_cast<double>(seconds) * 1000) / 1000;
  int64_t days = whole / 86400, hours = whole / 3600 % 24, minutes = whole / 60 % 60, rest = whole % 60;

  if (mode == TimeMode::DIGITAL) {
    return hours >= 1 ? fmt::format("{:02}:{:02}:{:02}", hours, minutes, rest) : fmt::format("{:02}:{:02}", minutes, rest);
  }
  if (mode == TimeMode::DIGITAL_BATTLE) {
    return hours >= 1 ? fmt::format("{}:{}:{:02}", hours, minutes, rest) : fmt::format("{}:{:02}", minutes, rest);
  }
  std::vector<std::pair<int64_t, const char*>> parts = {
      {days, "STR_DAY_D"}, {hours, "STR_HOUR_H"}, {minutes, "STR_MINUTE_M"}, {rest, "STR_SECOND_S"}};
  if (mode == TimeMode::HH_MM_SS) parts.erase(parts.begin());
  while (parts.size() > 1 && parts.front().first < 1) parts.erase(parts.begin());
  if (mode == TimeMode::CLASSIC && parts.size() > 2) parts.resize(2);
  std::string text;
  for (const auto& [value, unit] : parts) text += fmt::format("{}{}{}", text.empty() ? "" : " ", value, Lib::Ui::Translate(unit));
  return text;
}

}  // namespace App::Ui::TimeUtils
