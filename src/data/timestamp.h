#pragma once

#include <cstdint>

#include "base/fields.h"

namespace App::Usr::Data {

enum class TimeFormat { Milliseconds, Seconds, Date };

// A Unix timestamp in milliseconds, by this device's clock. The server sends timestamps by its own clock, in one of
// three formats. Deserialisation adds ReadOptions::ClockOffset to convert them. Negative values mean "never" and aren't
// converted.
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
