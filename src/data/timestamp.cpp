#include "data/timestamp.h"

#include "base/date.h"

using namespace App::Usr::Data;

namespace {

int64_t ParseTime(JsonView from, TimeFormat format) {
  if (from.IsText()) {
    if (auto date = ParseDate(from.RawText())) return *date;
  }
  int64_t number = from.Long();
  constexpr int64_t latest = int64_t(1) << 52;  // Leaves room for calculations with the time.
  if (number > latest) throw JsonError("expected a time, found " + from.Write());
  return format == TimeFormat::Seconds && number > 0 ? number * 1000 : number;
}

template <TimeFormat Form>
class TimestampType : public ValueTypeBase<Timestamp<Form>> {
  void Read(void* value, JsonView from, const ReadOptions& rules) const override {
    int64_t sent = ParseTime(from, Form);
    this->As(value) = sent < 0 ? sent : sent + rules.ClockOffset;
  }
  Json Write(const void* value, const WriteOptions&) const override {
    int64_t ms = this->As(value);
    if constexpr (Form == TimeFormat::Date) return FormatDate(ms);
    return Form == TimeFormat::Seconds && ms > 0 ? ms / 1000 : ms;
  }
};

template <TimeFormat Form>
const ValueType& TypeFor() {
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
