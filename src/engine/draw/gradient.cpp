/*
 * Blends colours between keys at given positions, and reads and writes such gradients as JSON. At
 * takes the keys in their stored order and Read doesn't sort them, so they have to be listed by
 * ascending position.
 */
#include "engine/draw/gradient.h"

namespace Engine {

Color Gradient::At(float position) const {
  if (Keys.empty()) return {};
  if (position <= Keys.front().first) return Keys.front().second;
  // With keys at 0.2 and 0.6, position 0.3 is a quarter of the way. Two keys at one position make
  // a hard step: the first colour applies up to it, the second beyond.
  for (size_t i = 1; i < Keys.size(); ++i) {
    const auto& [start, startColor] = Keys[i - 1];
    const auto& [end, endColor] = Keys[i];
    if (position <= end) return Lerp(startColor, endColor, end > start ? (position - start) / (end - start) : 1.f);
  }
  return Keys.back().second;
}

namespace {

class GradientType final : public ValueTypeBase<Gradient> {
public:
  void Read(void* value, JsonView json, const ReadOptions& options) const override {
    auto& keys = As(value).Keys;
    keys.clear();
    Color color;
    if (!json.IsList() || json[size_t(0)].IsNumber()) {  // A single colour instead of a list of keys.
      TypeOf<Color>().Read(&color, json, options);
      keys.emplace_back(0.f, color);
      return;
    }
    for (auto [name, key] : json) {
      TypeOf<Color>().Read(&color, key[1], options);
      keys.emplace_back(key[0].Float(), color);
    }
  }
  Json Write(const void* value, const WriteOptions& options) const override {
    Json list = Json::List();
    // Even a single key is written as a pair in a list, which Read can tell from a plain colour
    // because its first item isn't a number.
    for (const auto& [position, color] : As(value).Keys) {
      list.Add(Json::List({position, TypeOf<Color>().Write(&color, options)}));
    }
    return list;
  }
};

}  // namespace
}  // namespace Engine

template <>
const ValueType& TypeOf<Engine::Gradient>() {
  static const Engine::GradientType type;
  return type;
}
