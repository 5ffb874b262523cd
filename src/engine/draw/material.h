#pragma once

#include <array>
#include <memory>
#include <set>
#include <string>
#include <string_view>

#include "base/color.h"
#include "base/fields.h"
#include "engine/core/asset.h"

namespace Engine {

class Texture;

// How colours are combined with what has already been drawn. Images with the modes Alpha and Add can share a draw call.
enum class Blend { Alpha, Add, Multiply, Opaque, Screen, Darken, Lighten, Subtract };
ENUM_NAMES(Blend, Alpha, Add, Multiply, Opaque, Screen, Darken, Lighten, Subtract)

// Layer blend modes, as in image editors. Each image that uses one costs a draw call and a copy of everything drawn so
// far. Materials select one with a keyword such as "BLENDMODES_MODE_OVERLAY".
enum class LayerBlend {
  None,
  Darken,
  Multiply,
  ColorBurn,
  LinearBurn,
  DarkerColor,
  Lighten,
  Screen,
  ColorDodge,
  LinearDodge,
  LighterColor,
  Overlay,
  SoftLight,
  HardLight,
  VividLight,
  LinearLight,
  PinLight,
  HardMix,
  Difference,
  Exclusion,
  Subtract,
  Divide,
  Hue,
  Saturation,
  Color,
  Luminosity
};
ENUM_NAMES(LayerBlend, None, Darken, Multiply, ColorBurn, LinearBurn, DarkerColor, Lighten, Screen, ColorDodge,
           LinearDodge, LighterColor, Overlay, SoftLight, HardLight, VividLight, LinearLight, PinLight, HardMix,
           Difference, Exclusion, Subtract, Divide, Hue, Saturation, Color, Luminosity)

// Changes how images are drawn. For example, it can turn them grey, recolour them, or move a band of light across them.
// One shader supports all effects. Values that aren't set have no effect.
class Material : public Asset {
public:
  Material() { UpdateEffect(); }
  explicit Material(std::string path) : Material() { Path = std::move(path); }
  std::unique_ptr<Material> Copy() const { return std::make_unique<Material>(*this); }

  Engine::Blend Blend = Blend::Alpha;
  LayerBlend LayerMode() const { return layerMode; }

  void SetFloat(std::string_view name, float value);  // Throws an Error if the shader has no such value.
  float GetFloat(std::string_view name) const;
  void SetColor(std::string_view name, Color value);
  Color GetColor(std::string_view name) const;
  void SetTexture(std::string_view name, Ref<const Texture> value);
  void SetKeyword(std::string_view name, bool isOn);
  bool HasKeyword(std::string_view name) const { return keywords.contains(name); }

  // How a material changes an image. Colors changes each pixel independently. The effect of Spatial also depends on the
  // pixel's position within the image, or on what is behind it.
  enum class Kind : uint8_t { Plain, Colors, Spatial };
  // The shader parameters. Updated whenever a value changes.
  struct Effect {
    // A colour matrix. Each row computes one channel of the new colour: factors for the old red, green and blue, and an
    // offset.
    float Colors[3][4] = {{1, 0, 0, 0}, {0, 1, 0, 0}, {0, 0, 1, 0}};
    float Alpha = 1, ShineWidth = 0, ShineLocation = 0;
    float SecondTextureMode = 0;  // 0 or one of the modes below, which are floats because the shader reads them.
    static constexpr float AddsLight = 1, MasksImage = 2, ClipsAtLine = 3;
    bool HasSecondTexture() const { return SecondTextureMode == AddsLight || SecondTextureMode == MasksImage; }
    // The colour of the light from the second texture, and the fraction of the image's own colour that it replaces.
    float Light[4] = {1, 1, 1, 0};
    // The position of the second texture or of the clipping line:
    // - [0], [1]: x and y offset. A texture that adds light only has an x offset, and a line only has a y offset.
    // - [2]: rotation of the line
    // - [3]: index of the second texture in TextureAtlas::Pages
    float Move[4] = {0, 0, 0, 0};
    // Texture coordinates (x, y, width, height) of the image and of the second texture.
    float Area[4] = {0, 0, 1, 1};
    float Second[4] = {0, 0, 1, 1};
    bool operator==(const Effect&) const = default;
  };
  Kind EffectKind() const { return kind; }
  const Effect& CurrentEffect() const { return effect; }

private:
  void UpdateEffect();

  static constexpr size_t valueCount = 26;
  static const std::array<float, valueCount> defaultValues;
  std::array<float, valueCount> values = defaultValues;
  Ref<const Texture> secondTexture;
  std::set<std::string, std::less<>> keywords;
  LayerBlend layerMode = LayerBlend::None;
  Kind kind = Kind::Plain;
  Effect effect;
};

}  // namespace Engine
