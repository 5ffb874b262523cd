#include "engine/draw/material.h"

#include <fmt/format.h>

#include <algorithm>
#include <cmath>
#include <iterator>
#include <utility>

#include "base/error.h"
#include "engine/draw/texture.h"

namespace Engine {
namespace {

enum Value : size_t {
  RedFactor,
  GreenFactor,
  BlueFactor,
  Grey,
  ShineWidth,
  ShineLocation,
  Desaturation,
  Contrast,
  Hue,
  BrightnessOffset,
  BrightnessFactor,
  LightSize,
  Distortion,
  OnlyLight,
  LightBump,
  Intensity,
  ShiftX,
  ShiftY,
  Rotation,
  Tint,
  LightColor = Tint + 4
};
constexpr std::pair<std::string_view, Value> floats[] = {
    {"_RMod", RedFactor},
    {"_GMod", GreenFactor},
    {"_BMod", BlueFactor},
    {"_EffectAmount", Grey},
    {"_ShineWidth", ShineWidth},
    {"_ShineLocation", ShineLocation},
    {"_Saturation", Desaturation},
    {"_Contrast", Contrast},
    {"_Hue", Hue},
    {"_BrightnessAdditive", BrightnessOffset},
    {"_LightSize", LightSize},
    {"_BrightnessMultiply", BrightnessFactor},
    {"_OnlyLight", OnlyLight},
    {"_Distortion", Distortion},
    {"_LightBump", LightBump},
    {"_Intensity", Intensity},
    {"_OffestX", ShiftX},
    {"_OffestY", ShiftY},  // Templates use this misspelling, too.
    {"_ClipY", ShiftY},
    {"_Rotation", Rotation},
};
constexpr std::pair<std::string_view, Value> colors[] = {{"_Color", Tint}, {"_ColorShiny", LightColor}};

template <class Table>
Value Find(const Table& table, std::string_view name, const std::string& material) {
  for (const auto& [known, place] : table) {
    if (known == name) return place;
  }
  throw Error(fmt::format("Material \"{}\" has no value \"{}\".", material, name));
}

// Combines several changes of a colour into one: new colour = factors x old colour + added.
struct ColorMatrix {
  float factors[3][3] = {{1, 0, 0}, {0, 1, 0}, {0, 0, 1}};
  float added[3] = {};

  void Multiply(const float (&by)[3][3], float plus) {
    ColorMatrix before = *this;
    for (size_t i = 0; i < 3; ++i) {
      added[i] = plus;
      for (size_t k = 0; k < 3; ++k) added[i] += by[i][k] * before.added[k];
      for (size_t j = 0; j < 3; ++j) {
        factors[i][j] = 0;
        for (size_t k = 0; k < 3; ++k) factors[i][j] += by[i][k] * before.factors[k][j];
      }
    }
  }
  void Scale(float red, float green, float blue, float plus = 0) {
    Multiply({{red, 0, 0}, {0, green, 0}, {0, 0, blue}}, plus);
  }
  void Desaturate(float amount) {
    float r = 0.299f * amount, g = 0.587f * amount, b = 0.114f * amount, own = 1 - amount;
    Multiply({{r + own, g, b}, {r, g + own, b}, {r, g, b + own}}, 0);
  }
  void RotateHue(float angle) {
    float c = std::cos(angle), s = std::sin(angle) * 0.57735f, all = (1 - c) / 3;
    Multiply({{c + all, all - s, all + s}, {all + s, c + all, all - s}, {all - s, all + s, c + all}}, 0);
  }
};

}  // namespace

const std::array<float, Material::valueCount> Material::start = [] {
  std::array<float, valueCount> values = {};
  for (size_t one : {RedFactor, GreenFactor, BlueFactor, Contrast, BrightnessFactor, Intensity}) values[one] = 1;
  for (size_t i = Tint; i < values.size(); ++i) values[i] = 1;
  return values;
}();

void Material::SetFloat(std::string_view name, float value) {
  float& place = values[Find(floats, name, Path)];
  if (std::exchange(place, value) != value) UpdateEffect();
}

float Material::GetFloat(std::string_view name) const { return values[Find(floats, name, Path)]; }

void Material::SetColor(std::string_view name, Color value) {
  Value place = Find(colors, name, Path);
  values[place] = value.r;
  values[place + 1] = value.g;
  values[place + 2] = value.b;
  if (place == Tint) values[place + 3] = value.a;
  UpdateEffect();
}

Color Material::GetColor(std::string_view name) const {
  Value place = Find(colors, name, Path);
  return {values[place], values[place + 1], values[place + 2], place == Tint ? values[place + 3] : 1};
}

void Material::SetTexture(std::string_view name, Ref<const Texture> value) {
  if (name != "_MainTex2") throw Error(fmt::format("Material \"{}\" has no texture \"{}\".", Path, name));
  second = std::move(value);
  UpdateEffect();
}

void Material::SetKeyword(std::string_view name, bool isOn) {
  if (isOn) keywords.emplace(name);
  else if (auto found = keywords.find(name); found != keywords.end()) keywords.erase(found);
  UpdateEffect();
}

void Material::UpdateEffect() {
  constexpr std::string_view layeredWord = "BLENDMODES_MODE_";
  layerMode = LayerBlend::None;
  for (const std::string& keyword : keywords) {
    if (!keyword.starts_with(layeredWord)) continue;
    auto isSame = [](char a, char b) { return a == (b >= 'a' ? b - 32 : b); };
    auto names = EnumNames(layerMode);
    for (size_t i = 1; i < names.size(); ++i) {
      std::string_view mode = std::string_view(keyword).substr(layeredWord.size());
      if (std::ranges::equal(mode, names[i], isSame)) layerMode = LayerBlend(i);
    }
  }

  ColorMatrix change;
  const float* tint = &values[Tint];
  change.Scale(tint[0] * values[RedFactor], tint[1] * values[GreenFactor], tint[2] * values[BlueFactor]);
  change.Scale(values[BrightnessFactor], values[BrightnessFactor], values[BrightnessFactor], values[BrightnessOffset]);
  change.Desaturate(values[Desaturation]);
  float contrast = values[Contrast];
  change.Scale(contrast, contrast, contrast, (1 - contrast) / 2);
  if (values[Hue] != 0) change.RotateHue(values[Hue]);
  change.Desaturate(values[Grey]);

  effect = {};
  for (size_t i = 0; i < 3; ++i) {
    for (size_t j = 0; j < 3; ++j) effect.Colors[i][j] = change.factors[i][j] * tint[3];
    effect.Colors[i][3] = change.added[i] * tint[3];
  }
  effect.Alpha = tint[3];
  effect.ShineWidth = values[ShineWidth];
  effect.ShineLocation = values[ShineLocation];
  bool isClipped = HasKeyword("CLIP_ROTATION"), isMasked = HasKeyword("ALPHA_MASK") && second;
  effect.SecondTextureMode = isClipped ? 3.f : isMasked ? 2.f : second && HasKeyword("SHINY") ? 1.f : 0.f;
  for (size_t i = 0; i < 3; ++i) effect.Light[i] = values[LightColor + i] * values[Intensity];
  effect.Light[3] = values[OnlyLight];
  effect.Move[0] = effect.SecondTextureMode == 1 ? values[Distortion] : values[ShiftX];
  effect.Move[1] = values[ShiftY];
  effect.Move[2] = values[Rotation];
  if (second) {
    Vector2 from = second->ToUv({0, 0}), to = second->ToUv({float(second->Width), float(second->Height)});
    float area[] = {from.x, from.y, to.x - from.x, to.y - from.y};
    std::copy(std::begin(area), std::end(area), effect.Second);
    effect.Move[3] = float(second->Page);
  }
  bool isAcross = effect.SecondTextureMode != 0 || effect.ShineWidth > 0 || layerMode != LayerBlend::None;
  kind = isAcross ? Kind::Spatial : effect == Effect() ? Kind::Plain : Kind::Colors;
}

}  // namespace Engine
