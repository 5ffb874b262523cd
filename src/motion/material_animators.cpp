/*
 * Turns progress and elapsed time into changes of colour, material parameters and particles. The
 * animators receive a progress value, map it through FromTo or a gradient, and write the result to
 * a renderer or DynamicMaterial. The OwnMaterialEffect subclasses advance their own values in
 * Refresh and write them to a material that their object uses only while they are enabled.
 * AlphaGroup and ParticleSea do their work directly in OnUpdate.
 */
#include "motion/material_animators.h"

#include <algorithm>
#include <array>
#include <cmath>

#include "engine/core/noise.h"
#include "engine/core/tween.h"

namespace Quillon {

static float LerpRange(Vector2 fromTo, float progress) {
  // Progress outside 0 to 1 stays at the nearer end: with FromTo {0, 0.75}, 0.5 gives 0.375 and
  // 1.2 gives 0.75. The first value may be the larger one, which animates downwards.
  return Lerp(fromTo.x, fromTo.y, std::clamp(progress, 0.f, 1.f));
}

void AlphaGroup::OnUpdate() {
  // `lastAlpha` starts at -1, so the first update applies any Alpha from 0 to 1. After that, the
  // renderers are written to only when Alpha changes.
  if (Alpha == lastAlpha) return;
  lastAlpha = Alpha;
  renderers->SetAlpha(Alpha);
}

void ColorBasicAnimator::UpdateProgress(float progress, bool turnOff) {
  RendererWrapper renderer(Owner());
  if (Transition == Transitions::Color) return renderer.SetColor(Color.At(progress));
  ::Color color = renderer.GetColor();
  // Replaces only the alpha and keeps the red, green and blue that the renderer has now.
  color.a = turnOff ? 0 : LerpRange(FromTo, progress);
  renderer.SetColor(color);
}

void DynamicMaterialAnimator::UpdateProgress(float progress, bool turnOff) {
  Ref<DynamicMaterial> material = Get<DynamicMaterial>();
  float value = LerpRange(FromTo, progress);
  if (turnOff) {
    // Clears the offsets of all settings, including those written by another animator on the same
    // object.
    material->Offset = {};
    return;
  }
  switch (Transition) {
    case Transitions::BrightnessMultiply: material->Offset.BrightnessMultiply = value; return;
    case Transitions::BrightnessAdditive: material->Offset.BrightnessAddictive = value; return;
    case Transitions::Saturation: material->Offset.Saturation = value; return;
    case Transitions::Contrast: material->Offset.Contrast = value; return;
    case Transitions::Hue: material->Offset.Hue = value; return;
    case Transitions::Alpha: return material->SetAlpha(value);
    case Transitions::Color: return material->SetColor(Color.At(progress));
  }
}

// ---------- ShinyAnimator

Ref<const Engine::Texture> ShinyAnimator::GetTexture(ShinyType type) {
  constexpr int size = 64;
  // `distanceAt` returns the distance to the brightest line or circle. Coordinates and distances are fractions of the
  // texture's size.
  auto makeTexture = [](auto distanceAt) {
    Engine::Pixels pixels(size, size);
    for (int y = 0; y < size; y++) {
      for (int x = 0; x < size; x++) {
        constexpr float falloff = 6;  // The light fades out over a sixth of the texture.
        float light = std::max(0.f, 1 - std::abs(distanceAt(float(x) / size, float(y) / size)) * falloff);
        // Squaring makes the light drop faster near the line: at a distance of 1/12, `light` is
        // 0.5 and the pixel value is 63.
        auto value = uint8_t(255 * light * light);
        uint8_t* pixel = pixels.At(x, y);
        pixel[0] = pixel[1] = pixel[2] = value;
        pixel[3] = 255;
      }
    }
    return Engine::Texture::Make("Shiny", pixels);
  };
  // Created on the first call and kept for all later ones.
  static const std::array textures = {
      // In the order of ShinyType.
      makeTexture([](float x, float y) { return x * 0.8f + y * 0.2f - 0.5f; }),
      makeTexture([](float x, float) { return x - 0.5f; }),
      makeTexture([](float, float y) { return y - 0.5f; }),
      makeTexture([](float x, float y) { return std::hypot(x - 0.5f, y - 0.5f) - 0.25f; }),
  };
  // CUSTOM has no texture in the array. Its index 4 is limited to 3, so CUSTOM without a
  // ShinyTexture gets the CENTER one.
  return textures[std::min(size_t(type), textures.size() - 1)].get();
}

void ShinyAnimator::UpdateProgress(float progress, bool turnOff) {
  Ref<DynamicMaterial> dynamicMaterial = Get<DynamicMaterial>();
  dynamicMaterial->Shiny = !turnOff;
  if (turnOff) return;
  // Reacts only to a change of texture, so a Type chosen later isn't overwritten in the next
  // frame.
  bool hasNewTexture = ShinyTexture && !(ShinyTexture == previousTexture);
  if (hasNewTexture) Type = ShinyType::CUSTOM;  // Otherwise, the texture would have no effect.
  previousTexture = ShinyTexture;
  Engine::Material& material = dynamicMaterial->OwnMaterial();
  material.SetTexture("_MainTex2", Type == ShinyType::CUSTOM && ShinyTexture ? ShinyTexture : GetTexture(Type));
  material.SetFloat("_LightSize", Settings.LightSize);
  material.SetFloat("_Intensity", Settings.Intensity);
  material.SetFloat("_OnlyLight", Settings.LightOnly);
  material.SetFloat("_LightBump", Settings.LightBump);
  material.SetColor("_ColorShiny", ShinyColor.At(progress));
  // With the default ShinyMove, this falls from 1.18 to 0 and is 0.59 half way.
  material.SetFloat("_Distortion", LerpRange(ShinyMove, progress));
}

// ---------- Effects with their own material

void OwnMaterialEffect::Enabled() {
  UpdateInEditorCore::Enabled();
  // Sets the parameters before the material is shown, instead of waiting for the first update.
  Refresh(material);
  RendererWrapper(Owner()).SetMaterial(&material);
}

void OwnMaterialEffect::Disabled() {
  UpdateInEditorCore::Disabled();
  // The renderer was given the address of a member, so it must let go of it before this component
  // is destroyed.
  RendererWrapper(Owner()).SetMaterialDefault();
}

void AlphaMaskBasic::Refresh(Engine::Material& material) {
  // Adding up small steps means that a change of speed doesn't make the mask jump.
  OffsetX += GetDeltaTime() * OffsetXSpeed;
  OffsetY += GetDeltaTime() * OffsetYSpeed;
  material.SetKeyword("ALPHA_MASK", true);
  material.SetTexture("_MainTex2", Mask);
  material.Blend = BlendModeAdd ? Engine::Blend::Add : Engine::Blend::Alpha;
  material.SetFloat("_OffestX", OffsetX);  // Misspelt to match the material's parameter.
  material.SetFloat("_OffestY", OffsetY);
}

void ClipRotation::Refresh(Engine::Material& material) {
  Rotation += GetDeltaTime() * RotationSpeed;
  material.SetKeyword("CLIP_ROTATION", true);
  material.SetFloat("_ClipY", ClipY);
  material.SetFloat("_Rotation", Rotation);
}

// The sea is seen from the side, so rows further back are higher on the screen.
void ParticleSea::OnUpdate() {
  Ref<Engine::ParticleSystem> particles = Get<Engine::ParticleSystem>();
  auto count = size_t(SeaResolution) * size_t(SeaResolution);
  // Starts over when the number of live particles is wrong, for example after SeaResolution was
  // changed. The default resolution needs 25 * 25 = 625.
  if (particles->Live.size() != count) {
    particles->MaxCount = int(count);
    particles->Clear();
    particles->Emit(int(count));
  }
  for (size_t i = 0; i < particles->Live.size(); i++) {
    // At resolution 25, particle 27 is in column 1 and row 2.
    auto column = float(i / size_t(SeaResolution)), row = float(i % size_t(SeaResolution));
    // Neighbours sample nearby points of the noise, so their heights form waves. The growing
    // `phase` shifts all samples diagonally, which makes the waves travel.
    float height = Engine::Noise(NoiseScale * column + phase, NoiseScale * row + phase);
    Engine::ParticleSystem::Particle& particle = particles->Live[i];
    particle.StartColor = ColorGradient.At(height);
    particle.Position = {Spacing * column, height * HeightScale + Spacing * row * 0.3f};
    particle.Age = 0;  // Keeps the particle alive.
  }
  phase += 0.01f;
}

void ParticleSea::DOPlay(bool start, float noise, float height, float duration) {
  // At NoiseScale 0 all particles sample the same point, and at HeightScale 0 the noise no longer
  // moves them, so only the evenly spaced rows remain.
  Engine::Animate<float>(this, NoiseScale, start ? noise : 0, duration, [this](float value) { NoiseScale = value; });
  Engine::Animate<float>(this, HeightScale, start ? height : 0, duration, [this](float value) { HeightScale = value; });
}

}  // namespace Quillon
