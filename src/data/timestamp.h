#pragma once

#include <cstdint>

#include "base/fields.h"

namespace App::Usr::Data {

enum class TimeFormat { Milliseconds, Seconds, Date };

// A point in time, in Unix milliseconds of this device's clock. The server sends times of its own clock, in one of
// three formats. Reading adds the difference between the clocks (ReadOptions::ClockOffset). Negative values mean
// "never" and aren't changed.
template <TimeFormat Form = TimeFormat::Milliseconds>
struct Timestamp {
  int64_t Ms = 0;

  constexpr Timestamp() = default;
  constexpr Timestamp(int64_t ms) : Ms(ms) {}
  constexpr operator int64_t() const { return Ms; }
};

}  // namespace App::Usr::Data

template <>
const ValueType& TypeOf<App::Usr::Data::Timestamp<App::Usr::Data::TimeFormat::Milliseconds>>();
template <>
const ValueType& TypeOf<App::Usr::Data::Timestamp<App::Usr::Data::TimeFormat::Seconds>>();
template <>
const ValueType& TypeOf<App::Usr::Data::Timestamp<App::Usr::Data::TimeFormat::Date>>();
