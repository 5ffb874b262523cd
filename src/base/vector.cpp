#include "base/vector.h"

#include <charconv>

#include "base/color.h"
#include "base/fields.h"

namespace {

// Shorter vectors are treated as zero, because their direction is unreliable.
constexpr float minLength = 1e-5f;

template <class T>
class VectorType : public ValueTypeBase<T> {
  static constexpr size_t componentCount = sizeof(T) / sizeof(float);

  void Read(void* value, JsonView json, const ReadOptions&) const override {
    if constexpr (std::is_same_v<T, Color>) {
      if (json.IsText() && Color::Parse(json.RawText(), this->As(value))) return;
    }
    // The z coordinate of a Vector3 and the alpha value of a Color can be omitted.
    constexpr bool canOmitLast = std::is_same_v<T, Vector3> || std::is_same_v<T, Color>;
    bool isLastOmitted = canOmitLast && json.Size() == componentCount - 1;
    bool hasAllComponents = json.Size() == componentCount || isLastOmitted;
    if (!json.IsList() || !hasAllComponents) {
      throw JsonError("expected a list of " + std::to_string(componentCount) + " numbers" +
                      (std::is_same_v<T, Color> ? ", #rrggbb or a colour's name" : "") + ", found " +
                      json.Write().substr(0, 60));
    }
    T vector;
    for (size_t i = 0; i < json.Size(); i++) reinterpret_cast<float*>(&vector)[i] = json[i].Float();
    this->As(value) = vector;
  }
  Json Write(const void* value, const WriteOptions&) const override {
    Json list = Json::List();
    for (size_t i = 0; i < componentCount; i++) list.Add(Json(static_cast<const float*>(value)[i]));
    return list;
  }
};

Lib::DbDictionary<std::string, Color>& Palette() {
  static Lib::DbDictionary<std::string, Color> palette;
  return palette;
}

}  // namespace

Vector2 Vector2::Normalized() const {
  float length = Length();
  return length > minLength ? *this / length : Vector2();
}

Vector3 Vector3::Normalized() const {
  float length = Length();
  return length > minLength ? *this / length : Vector3();
}

bool Color::Parse(std::string_view text, Color& color) {
  if (const Color* named = Palette().Find(text)) {
    color = *named;
    return true;
  }
  if (!text.starts_with('#') || (text.size() != 7 && text.size() != 9)) return false;
  unsigned value = 0;
  auto [end, error] = std::from_chars(text.data() + 1, text.data() + text.size(), value, 16);
  if (error != std::errc() || end != text.data() + text.size()) return false;
  bool hasAlpha = text.size() == 9;
  color = FromHex(hasAlpha ? value : value << 8 | 255);  // Colours without alpha are opaque.
  return true;
}

void Color::AddToPalette(std::string_view name, Color color) { Palette().Set(name, color); }

template <>
const ValueType& TypeOf<Vector2>() {
  static const VectorType<Vector2> type;
  return type;
}
template <>
const ValueType& TypeOf<Vector3>() {
  static const VectorType<Vector3> type;
  return type;
}
template <>
const ValueType& TypeOf<Vector4>() {
  static const VectorType<Vector4> type;
  return type;
}
template <>
const ValueType& TypeOf<Rect>() {
  static const VectorType<Rect> type;
  return type;
}
template <>
const ValueType& TypeOf<Color>() {
  static const VectorType<Color> type;
  return type;
}
