#include "engine/draw/gradient.h"

namespace Engine {

Color Gradient::At(float position) const {
  if (Keys.empty()) return {};
  if (position <= Keys.front().first) return Keys.front().second;
  for (size_t i = 1; i < Keys.size(); ++i) {
    const auto& [from, fromColor] = Keys[i - 1];
    const auto& [to, toColor] = Keys[i];
    if (position <= to) return Lerp(fromColor, toColor, to > from ? (position - from) / (to - from) : 1.f);
  }
  return Keys.back().second;
}

namespace {

class GradientType final : public ValueTypeBase<Gradient> {
public:
  void Read(void* value, JsonView from, const ReadOptions& rules) const override {
    auto& keys = As(value).Keys;
    keys.clear();
    Color color;
    if (!from.IsList() || from[size_t(0)].IsNumber()) {
      TypeOf<Color>().Read(&color, from, rules);
      keys.emplace_back(0.f, color);
      return;
    }
    for (auto [name, key] : from) {
      TypeOf<Color>().Read(&color, key[1], rules);
      keys.emplace_back(key[0].Float(), color);
    }
  }
  Json Write(const void* value, const WriteOptions& rules) const override {
    Json list = Json::List();
    for (const auto& [position, color] : As(value).Keys) {
      list.Add(Json::List({position, TypeOf<Color>().Write(&color, rules)}));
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
