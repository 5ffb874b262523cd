/*
 * Reads and writes the three timestamp formats of the server. Reading turns a date or a number
 * into milliseconds and then adds the clock offset. Writing only changes the unit or format and
 * doesn't subtract the offset again.
 */
#include "data/timestamp.h"

#include "base/date.h"

using namespace App::Usr::Data;

namespace {

int64_t ParseTime(JsonView json, TimeFormat format) {
  if (json.IsText()) {
    if (auto date = ParseDate(json.RawText())) return *date;
  }
  int64_t number = json.Long();
  constexpr int64_t maxTime = int64_t(1) << 52;  // Prevents overflows in calculations with the time.
  // Checked before the multiplication below, which also can't overflow then: 2^52 * 1000 is about
  // 4.5e18, and the limit of int64_t is about 9.2e18.
  if (number > maxTime) throw JsonError("expected a time, found " + json.Write());
  return format == TimeFormat::Seconds && number > 0 ? number * 1000 : number;
}

template <TimeFormat Form>
class TimestampType : public ValueTypeBase<Timestamp<Form>> {
  void Read(void* value, JsonView json, const ReadOptions& options) const override {
    int64_t time = ParseTime(json, Form);
    this->As(value) = time < 0 ? time : time + options.ClockOffset;  // Negative values mean "never".
  }
  Json Write(const void* value, const WriteOptions&) const override {
    int64_t time = this->As(value);
    if constexpr (Form == TimeFormat::Date) return FormatDate(time);
    return Form == TimeFormat::Seconds && time > 0 ? time / 1000 : time;
  }
};

template <TimeFormat Form>
const ValueType& TypeFor() {
  // Created on the first call, so it is ready even if other static objects need it while they are
  // initialised.
  static const TimestampType<Form> type;
  return type;
}

}  // namespace

template <>
const ValueType& TypeOf<Timestamp<TimeFormat::Milliseconds>>() {
  return TypeFor<TimeFormat::Milliseconds>();
}
template <>
const ValueType& TypeOf<Timestamp<TimeFormat::Seconds>>() {
  return TypeFor<TimeFormat::Seconds>();
}
template <>
const ValueType& TypeOf<Timestamp<TimeFormat::Date>>() {
  return TypeFor<TimeFormat::Date>();
}
