/*
 * Reads and writes points in time in their three JSON forms. A date in text is accepted for any
 * form; anything else is read as a number, scaled to milliseconds if it was sent in seconds, and
 * then shifted by the clock offset.
 */
#include "data/moment.h"

#include "base/date.h"

using namespace App::Usr::Data;

namespace {

int64_t WhenSent(JsonView from, SentAs form) {
  if (from.IsText()) {
    if (auto date = ParseDate(from.RawText())) return *date;
  }
  int64_t number = from.Long();
  constexpr int64_t last = int64_t(1) << 52;  // Leaves room to reckon with.
  // Also keeps the multiplication below in range: 2^52 * 1000 is about 4.5e18, and int64_t holds
  // up to 9.2e18.
  if (number > last) throw JsonError("expected a time, found " + from.Write());
  return form == SentAs::Seconds && number > 0 ? number * 1000 : number;
}

template <SentAs Form>
class MomentType : public ValueTypeBase<Moment<Form>> {
  void Read(void* value, JsonView from, const ReadRules& rules) const override {
    int64_t sent = WhenSent(from, Form);
    this->As(value) = sent < 0 ? sent : sent + rules.ClockOffset;
  }
  Json Write(const void* value, const WriteRules&) const override {
    int64_t ms = this->As(value);
    if constexpr (Form == SentAs::Date) return WriteDate(ms);
    // Negative values skip the division, because -1 / 1000 is 0 and "never" would be lost. 90500
    // becomes 90.
    return Form == SentAs::Seconds && ms > 0 ? ms / 1000 : ms;
  }
};

template <SentAs Form>
const ValueType& TheType() {
  static const MomentType<Form> type;
  return type;
}

}  // namespace

template <>
const ValueType& TypeOf<Moment<SentAs::Milliseconds>>() {
  return TheType<SentAs::Milliseconds>();
}
template <>
const ValueType& TypeOf<Moment<SentAs::Seconds>>() {
  return TheType<SentAs::Seconds>();
}
template <>
const ValueType& TypeOf<Moment<SentAs::Date>>() {
  return TheType<SentAs::Date>();
}
