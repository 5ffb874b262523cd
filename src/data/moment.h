#pragma once

#include <cstdint>

#include "base/fields.h"

namespace App::Usr::Data {

enum class SentAs { Milliseconds, Seconds, Date };

// A point in time, in Unix milliseconds of this device's clock. The server sends it by its own clock, in one of three
// forms; reading adds the difference of the two (ReadRules::ClockOffset). Below 0 means never and stays so.
template <SentAs Form = SentAs::Milliseconds>
struct Moment {
  int64_t Ms = 0;

  constexpr Moment() = default;
  constexpr Moment(int64_t ms) : Ms(ms) {}
  constexpr operator int64_t() const { return Ms; }
};

}  // namespace App::Usr::Data

template <>
const ValueType& TypeOf<App::Usr::Data::Moment<App::Usr::Data::SentAs::Milliseconds>>();
template <>
const ValueType& TypeOf<App::Usr::Data::Moment<App::Usr::Data::SentAs::Seconds>>();
template <>
const ValueType& TypeOf<App::Usr::Data::Moment<App::Usr::Data::SentAs::Date>>();
