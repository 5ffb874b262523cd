/*
 * Writes empty record text as a default Json() instead of an empty string, and reads null as empty
 * text. TypeOf returns one shared, stateless instance.
 */
#include "data/battle_record.h"

namespace {

class RecordTextType : public ValueTypeBase<App::Battle::RecordText> {
  void Read(void* value, JsonView from, const ReadRules&) const override { As(value) = from.IsNull() ? "" : from.Text(); }
  Json Write(const void* value, const WriteRules&) const override {
    const std::string& text = As(value);
    return text.empty() ? Json() : Json(text);
  }
};

}  // namespace

template <> const ValueType& TypeOf<App::Battle::RecordText>() {
  static const RecordTextType type;
  return type;
}
