#pragma once

#include <memory>
#include <string>

#include "engine/draw/gradient.h"
#include "engine/draw/particles.h"
#include "motion/dynamic_material.h"
#include "motion/time_controler.h"

// Components that change how pictures look over time: fading, glowing, greying, a light that runs across.
namespace Quillon {

// How much is seen of an object and all below it.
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

// Fades a picture, or leads it through colours.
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

// Moves one setting of the dynamic material on its object, on top of what that one says.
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
  float LightOnly = 0;  // Parts of the picture that go dark under the light.
  float LightBump = 0.18f;
  float Intensity = 1;
  FIELDS(LightSize, LightOnly, LightBump, Intensity)
};

// A light that runs across the dynamic material on its object.
class ShinyAnimator final : public TimeAnimatorEngine {
public:
  enum class ShinyType { CLASSIC, LEFT, TOP, CENTER, CUSTOM };
  ShinyType Type = ShinyType::CLASSIC;
  Ref<const Engine::Texture> ShinyTexture;  // Once there is a new one, the type is CUSTOM.
  Vector2 ShinyMove = {1.18f, 0};
  Engine::Gradient ShinyColor;
  ShinySettings Settings;
  FIELDS_WITH_BASE(TimeAnimatorEngine, Named("ShinyType", Type), ShinyTexture, ShinyMove, ShinyColor, Settings)

  static Ref<const Engine::Texture> GetTexture(ShinyType type);  // One of the four that all share.

protected:
  void UpdateProgress(float progress, bool turnOff) override;

private:
  Ref<const Engine::Texture> knownTexture;
};
ENUM_NAMES(ShinyAnimator::ShinyType, CLASSIC, LEFT, TOP, CENTER, CUSTOM)

// What only one material does that its object has for itself.
class OwnMaterialEffect : public UpdateInEditorCore {
public:
  void Enabled() override;
  void Disabled() override;

protected:
  virtual void Refresh(Engine::Material& material) = 0;  // Every frame.
  void OnUpdate() override { Refresh(material); }

private:
  Engine::Material material{"Materials/OwnEffect"};
};

// Shows the picture only where a moving mask lets it through.
class AlphaMaskBasic final : public OwnMaterialEffect {
public:
  Ref<const Engine::Texture> Mask;
  float OffsetXSpeed = 0, OffsetYSpeed = 0;  // Pictures a second.
  float OffsetX = 0, OffsetY = 0;
  bool BlendModeAdd = false;
  FIELDS(Mask, OffsetXSpeed, OffsetYSpeed, OffsetX, OffsetY, BlendModeAdd)

protected:
  void Refresh(Engine::Material& material) override;
};

// Cuts a turning part off the picture.
class ClipRotation final : public OwnMaterialEffect {
public:
  float RotationSpeed = 0;  // Radians a second.
  float ClipY = 0;
  float Rotation = 0;
  FIELDS(RotationSpeed, ClipY, Rotation)

protected:
  void Refresh(Engine::Material& material) override;
};

// The particles of its object, as a sea.
class ParticleSea final : public UpdateInEditorCore {
public:
  int SeaResolution = 25;  // So many in a row, and so many rows.
  float Spacing = 0.25f;
  float NoiseScale = 0.2f;
  float HeightScale = 3;
  Engine::Gradient ColorGradient;  // From the valleys to the tops.
  FIELDS(SeaResolution, Spacing, NoiseScale, HeightScale, ColorGradient)

  void DOPlay(bool start, float noise, float height, float seconds);  // It rises, or goes flat.

protected:
  void OnUpdate() override;

private:
  float phase = 0.01f;
};

}  // namespace Quillon
