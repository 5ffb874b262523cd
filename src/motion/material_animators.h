#pragma once

#include <memory>
#include <string>

#include "engine/draw/gradient.h"
#include "engine/draw/particles.h"
#include "motion/dynamic_material.h"
#include "motion/time_controler.h"

// Components that animate the look of images, for example with fades, glows, colour changes and moving highlights.
namespace Quillon {

// Sets the alpha of its object and of all children that are active at the start.
class AlphaGroup final : public UpdateInEditorCore {
public:
  float Alpha = 1;
  FIELDS(Alpha)
  void SetAlpha(float alpha) { Alpha = alpha; }

  void Created() override { renderers = std::make_unique<RendererWrapperGroup>(Owner()); }

protected:
  void OnUpdate() override;

private:
  std::unique_ptr<RendererWrapperGroup> renderers;
  float lastAlpha = -1;
};

// Animates the alpha or the colour of an image.
class ColorBasicAnimator final : public TimeAnimatorEngine {
public:
  enum class Transitions { Alpha, Color };
  Transitions Transition = Transitions::Alpha;
  Vector2 FromTo = {0, 1};
  Engine::Gradient Color;
  FIELDS_WITH_BASE(TimeAnimatorEngine, Transition, FromTo, Color)

protected:
  void UpdateProgress(float progress, bool turnOff) override;
};
ENUM_NAMES(ColorBasicAnimator::Transitions, Alpha, Color)

// Animates one setting of its object's DynamicMaterial. Alpha and colour replace the material's own values. For all
// other settings, the animated value is added to the material's own.
class DynamicMaterialAnimator final : public TimeAnimatorEngine {
public:
  enum class Transitions { BrightnessMultiply, BrightnessAdditive, Alpha, Color, Saturation, Contrast, Hue };
  Transitions Transition = Transitions::BrightnessMultiply;
  Vector2 FromTo = {0, 0.75f};
  Engine::Gradient Color;
  FIELDS_WITH_BASE(TimeAnimatorEngine, Transition, FromTo, Color)

protected:
  void UpdateProgress(float progress, bool turnOff) override;
};
ENUM_NAMES(DynamicMaterialAnimator::Transitions, BrightnessMultiply, BrightnessAdditive, Alpha, Color, Saturation,
           Contrast, Hue)

struct ShinySettings {
  float LightSize = 0.25f;
  float LightOnly = 0;  // How much the image itself is darkened. 1 shows only the light.
  float LightBump = 0.18f;
  float Intensity = 1;
  FIELDS(LightSize, LightOnly, LightBump, Intensity)
};

// Sweeps a highlight across its object, which needs a DynamicMaterial.
class ShinyAnimator final : public TimeAnimatorEngine {
public:
  enum class ShinyType { CLASSIC, LEFT, TOP, CENTER, CUSTOM };
  ShinyType Type = ShinyType::CLASSIC;
  Ref<const Engine::Texture> ShinyTexture;  // Setting a texture also sets Type to CUSTOM.
  Vector2 ShinyMove = {1.18f, 0};
  Engine::Gradient ShinyColor;
  ShinySettings Settings;
  FIELDS_WITH_BASE(TimeAnimatorEngine, Named("ShinyType", Type), ShinyTexture, ShinyMove, ShinyColor, Settings)

  static Ref<const Engine::Texture> GetTexture(ShinyType type);  // Returns one of the four shared textures.

protected:
  void UpdateProgress(float progress, bool turnOff) override;

private:
  Ref<const Engine::Texture> previousTexture;
};
ENUM_NAMES(ShinyAnimator::ShinyType, CLASSIC, LEFT, TOP, CENTER, CUSTOM)

// Base class for effects that need a separate material for their object.
class OwnMaterialEffect : public UpdateInEditorCore {
public:
  void Enabled() override;
  void Disabled() override;

protected:
  virtual void Refresh(Engine::Material& material) = 0;  // Called every frame.
  void OnUpdate() override { Refresh(material); }

private:
  Engine::Material material{"Materials/OwnEffect"};
};

// Applies a moving alpha mask to the image.
class AlphaMaskBasic final : public OwnMaterialEffect {
public:
  Ref<const Engine::Texture> Mask;
  float OffsetXSpeed = 0, OffsetYSpeed = 0;  // In mask widths and heights per second.
  float OffsetX = 0, OffsetY = 0;
  bool BlendModeAdd = false;
  FIELDS(Mask, OffsetXSpeed, OffsetYSpeed, OffsetX, OffsetY, BlendModeAdd)

protected:
  void Refresh(Engine::Material& material) override;
};

// Clips the image along a rotating line.
class ClipRotation final : public OwnMaterialEffect {
public:
  float RotationSpeed = 0;  // In radians per second.
  float ClipY = 0;
  float Rotation = 0;
  FIELDS(RotationSpeed, ClipY, Rotation)

protected:
  void Refresh(Engine::Material& material) override;
};

// Arranges its object's particles to look like the surface of the sea.
class ParticleSea final : public UpdateInEditorCore {
public:
  int SeaResolution = 25;  // The number of rows, and of particles per row.
  float Spacing = 0.25f;
  float NoiseScale = 0.2f;
  float HeightScale = 3;
  Engine::Gradient ColorGradient;  // From the lowest to the highest point.
  FIELDS(SeaResolution, Spacing, NoiseScale, HeightScale, ColorGradient)

  // Makes the waves rise, or flattens them if `start` is false.
  void DOPlay(bool start, float noise, float height, float duration);

protected:
  void OnUpdate() override;

private:
  float phase = 0.01f;
};

}  // namespace Quillon
