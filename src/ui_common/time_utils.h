#pragma once

#include <string>

#include "engine/system/clock.h"

// Formats times for players.
namespace App::Ui::TimeUtils {

enum class TimeMode {
  CLASSIC,         // "1h 2m": the two largest units.
  HH_MM_SS,        // "1h 2m 5s"
  DD_HH_MM_SS,     // "2d 1h 2m 5s"
  DIGITAL,         // "01:02:05"
  DIGITAL_BATTLE,  // "1:2:05"
};

inline int64_t UnixTimeNow() { return Engine::Clock::UtcSeconds(); }
inline int64_t UnixTimeNowMilliseconds() { return Engine::Clock::UtcMilliseconds(); }
inline int64_t GetElapsedTime(int64_t since) { return UnixTimeNow() - since; }  // In seconds. `since` is a Unix time.

// HH_MM_SS and the digital modes omit whole days.
std::string FormatTime(float seconds, TimeMode mode = TimeMode::CLASSIC);
// Returns only the format, with placeholders for days (0), hours (1), minutes (2) and seconds (3): "{1}h {2}m", or
// "{2:00}:{3:00}" for at least two digits.
std::string GetTimeFormat(float seconds, TimeMode mode);
std::string DAbbr(), HAbbr(), MAbbr(), SAbbr();  // "d", "h", "m" and "s" in the player's language.

// These functions return strings such as "4h" (MilisecToHours), " 25h 3m" (SecToHMFormat) and " 1m 5s" (SecToMSFormat,
// without whole hours). The last two treat negative values as 0.
std::string MilisecToHours(float ms);
std::string SecToHMFormat(double seconds);
std::string SecToMSFormat(double seconds);

}  // namespace App::Ui::TimeUtils
