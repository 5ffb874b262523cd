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
constexpr std::pair<std::string_view, Value> floatNames[] = {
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
    {"_OffestY", ShiftY},  // AlphaMaskBasic uses the same misspelt names.
    {"_ClipY", ShiftY},
    {"_Rotation", Rotation},
};
constexpr std::pair<std::string_view, Value> colorNames[] = {{"_Color", Tint}, {"_ColorShiny", LightColor}};

template <class Table>
Value FindValue(const Table& table, std::string_view name, const std::string& material) {
  for (const auto& [knownName, value] : table) {
    if (knownName == name) return value;
  }
  throw Error(fmt::format("Material \"{}\" has no value \"{}\".", material, name));
}

// Combines several colour changes into one: new colour = factors x old colour + offsets.
struct ColorMatrix {
  float factors[3][3] = {{1, 0, 0}, {0, 1, 0}, {0, 0, 1}};
  float offsets[3] = {};

  void Multiply(const float (&matrix)[3][3], float offset) {
    ColorMatrix previous = *this;
    for (size_t i = 0; i < 3; ++i) {
      offsets[i] = offset;
      for (size_t k = 0; k < 3; ++k) offsets[i] += matrix[i][k] * previous.offsets[k];
      for (size_t j = 0; j < 3; ++j) {
        factors[i][j] = 0;
        for (size_t k = 0; k < 3; ++k) factors[i][j] += matrix[i][k] * previous.factors[k][j];
      }
    }
  }
  void Scale(float red, float green, float blue, float offset = 0) {
    Multiply({{red, 0, 0}, {0, green, 0}, {0, 0, blue}}, offset);
  }
  void Desaturate(float amount) {
    // The weights correspond to the perceived brightness of red, green and blue.
    float r = 0.299f * amount, g = 0.587f * amount, b = 0.114f * amount, remaining = 1 - amount;
    Multiply({{r + remaining, g, b}, {r, g + remaining, b}, {r, g, b + remaining}}, 0);
  }
  void RotateHue(float angle) {  // Rotates the colour around the axis from black to white.
    constexpr float inverseRootOf3 = 0.57735f;
    float c = std::cos(angle), s = std::sin(angle) * inverseRootOf3, all = (1 - c) / 3;
    Multiply({{c + all, all - s, all + s}, {all + s, c + all, all - s}, {all - s, all + s, c + all}}, 0);
  }
};

// Combines all values that change each pixel independently, except for the opacity.
ColorMatrix MakeColorMatrix(const float* values) {
  ColorMatrix matrix;
  const float* tint = &values[Tint];
  matrix.Scale(tint[0] * values[RedFactor], tint[1] * values[GreenFactor], tint[2] * values[BlueFactor]);
  matrix.Scale(values[BrightnessFactor], values[BrightnessFactor], values[BrightnessFactor], values[BrightnessOffset]);
  matrix.Desaturate(values[Desaturation]);
  float contrast = values[Contrast];
  matrix.Scale(contrast, contrast, contrast, (1 - contrast) / 2);  // Leaves medium grey unchanged.
  if (values[Hue] != 0) matrix.RotateHue(values[Hue]);
  matrix.Desaturate(values[Grey]);  // Last, so that the result is grey whatever the other values are.
  return matrix;
}

// Returns the blend mode selected by a material's keywords, such as LayerBlend::ColorBurn for the keyword
// "BLENDMODES_MODE_COLORBURN". Other keywords are ignored.
LayerBlend FindLayerMode(const std::set<std::string, std::less<>>& keywords) {
  constexpr std::string_view prefix = "BLENDMODES_MODE_";
  auto toUpper = [](char letter) { return letter >= 'a' ? char(letter - 'a' + 'A') : letter; };
  auto modeNames = EnumNames(LayerBlend());  // In enum order.
  LayerBlend selectedMode = LayerBlend::None;
  for (const std::string& keyword : keywords) {
    if (!keyword.starts_with(prefix)) continue;
    std::string_view keywordMode = std::string_view(keyword).substr(prefix.size());
    for (size_t i = 1; i < modeNames.size(); ++i) {  // Skip None.
      bool isSameName = std::ranges::equal(keywordMode, modeNames[i], {}, {}, toUpper);
      if (isSameName) selectedMode = LayerBlend(i);
    }
  }
  return selectedMode;
}

}  // namespace

const std::array<float, Material::valueCount> Material::defaultValues = [] {
  std::array<float, valueCount> values = {};
  for (size_t factor : {RedFactor, GreenFactor, BlueFactor, Contrast, BrightnessFactor, Intensity}) values[factor] = 1;
  for (size_t i = Tint; i < values.size(); ++i) values[i] = 1;  // Both colours are white by default.
  return values;
}();

void Material::SetFloat(std::string_view name, float value) {
  float& storedValue = values[FindValue(floatNames, name, Path)];
  if (std::exchange(storedValue, value) != value) UpdateEffect();
}

float Material::GetFloat(std::string_view name) const { return values[FindValue(floatNames, name, Path)]; }

void Material::SetColor(std::string_view name, Color value) {
  Value index = FindValue(colorNames, name, Path);
  values[index] = value.r;
  values[index + 1] = value.g;
  values[index + 2] = value.b;
  if (index == Tint) values[index + 3] = value.a;  // The light colour has no alpha.
  UpdateEffect();
}

Color Material::GetColor(std::string_view name) const {
  Value index = FindValue(colorNames, name, Path);
  return {values[index], values[index + 1], values[index + 2], index == Tint ? values[index + 3] : 1};
}

void Material::SetTexture(std::string_view name, Ref<const Texture> value) {
  if (name != "_MainTex2") throw Error(fmt::format("Material \"{}\" has no texture \"{}\".", Path, name));
  secondTexture = std::move(value);
  UpdateEffect();
}

void Material::SetKeyword(std::string_view name, bool isOn) {
  if (isOn) keywords.emplace(name);
  else if (auto found = keywords.find(name); found != keywords.end()) keywords.erase(found);
  UpdateEffect();
}

void Material::UpdateEffect() {
  layerMode = FindLayerMode(keywords);
  ColorMatrix matrix = MakeColorMatrix(values.data());
  const float* tint = &values[Tint];

  effect = {};
  for (size_t i = 0; i < 3; ++i) {
    // Colours have premultiplied alpha.
    for (size_t j = 0; j < 3; ++j) effect.Colors[i][j] = matrix.factors[i][j] * tint[3];
    effect.Colors[i][3] = matrix.offsets[i] * tint[3];
  }
  effect.Alpha = tint[3];
  effect.ShineWidth = values[ShineWidth];
  effect.ShineLocation = values[ShineLocation];
  if (HasKeyword("CLIP_ROTATION")) effect.SecondTextureMode = Effect::ClipsAtLine;
  else if (secondTexture && HasKeyword("ALPHA_MASK")) effect.SecondTextureMode = Effect::MasksImage;
  else if (secondTexture && HasKeyword("SHINY")) effect.SecondTextureMode = Effect::AddsLight;
  for (size_t i = 0; i < 3; ++i) effect.Light[i] = values[LightColor + i] * values[Intensity];
  effect.Light[3] = values[OnlyLight];
  // The shader uses Move[0] for either value, depending on the mode.
  effect.Move[0] = effect.SecondTextureMode == Effect::AddsLight ? values[Distortion] : values[ShiftX];
  effect.Move[1] = values[ShiftY];
  effect.Move[2] = values[Rotation];
  if (secondTexture) {
    Vector2 uvMin = secondTexture->ToUv({0, 0}),
            uvMax = secondTexture->ToUv({float(secondTexture->Width), float(secondTexture->Height)});
    float area[] = {uvMin.x, uvMin.y, uvMax.x - uvMin.x, uvMax.y - uvMin.y};
    std::copy(std::begin(area), std::end(area), effect.Second);
    effect.Move[3] = float(secondTexture->Page);
  }
  bool isSpatial = effect.SecondTextureMode != 0 || effect.ShineWidth > 0 || layerMode != LayerBlend::None;
  if (isSpatial) kind = Kind::Spatial;
  else kind = effect == Effect() ? Kind::Plain : Kind::Colors;
}

}  // namespace Engine
