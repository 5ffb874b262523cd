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

// How colours meet what is already drawn. Adding costs no draw call of its own.
enum class Blend { Alpha, Add, Multiply, Opaque, Screen, Darken, Lighten, Subtract };
ENUM_NAMES(Blend, Alpha, Add, Multiply, Opaque, Screen, Darken, Lighten, Subtract)

// How colours meet the picture below in programs for painting. Each picture drawn so costs a copy of what lies below
// and a draw call. Materials take it as a keyword, "BLENDMODES_MODE_OVERLAY".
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

// How pictures are changed on their way to the screen: greyed, recoloured, with a band of light across. One shader
// serves all of them; a value that isn't set changes nothing. Whoever copies one owns the copy.
class Material : public Asset {
public:
  Material() { UpdateEffect(); }
  explicit Material(std::string path) : Material() { Path = std::move(path); }
  std::unique_ptr<Material> Copy() const { return std::make_unique<Material>(*this); }

  Engine::Blend Blend = Blend::Alpha;
  LayerBlend LayerMode() const { return layerMode; }

  void SetFloat(std::string_view name, float value);  // An Error for a name that the shader doesn't know.
  float GetFloat(std::string_view name) const;
  void SetColor(std::string_view name, Color value);
  Color GetColor(std::string_view name) const;
  void SetTexture(std::string_view name, Ref<const Texture> value);
  void SetKeyword(std::string_view name, bool isOn);
  bool HasKeyword(std::string_view name) const { return keywords.contains(name); }

  // For the Painter: what the shader does, worked out whenever a value changes.
  enum class Kind : uint8_t { Plain, Colors, Spatial };  // Nothing, each pixel by itself, something across the picture.
  struct Effect {
    float Colors[3][4] = {{1, 0, 0, 0}, {0, 1, 0, 0}, {0, 0, 1, 0}};  // New red from red, green, blue and one; ...
    float Alpha = 1, ShineWidth = 0, ShineLocation = 0, SecondTextureMode = 0;
    float Light[4] = {1, 1, 1, 0};  // Colour of a light from the second picture, and what remains without it.
    float Move[4] = {0, 0, 0, 0};   // Shift or turn of the second picture, its page.
    float Area[4] = {0, 0, 1, 1};   // Of the picture in its texture, and of the second one.
    float Second[4] = {0, 0, 1, 1};
    bool operator==(const Effect&) const = default;
  };
  Kind EffectKind() const { return kind; }
  const Effect& CurrentEffect() const { return effect; }

private:
  void UpdateEffect();

  static constexpr size_t valueCount = 26;
  static const std::array<float, valueCount> start;
  std::array<float, valueCount> values = start;
  Ref<const Texture> second;
  std::set<std::string, std::less<>> keywords;
  LayerBlend layerMode = LayerBlend::None;
  Kind kind = Kind::Plain;
  Effect effect;
};

}  // namespace Engine
