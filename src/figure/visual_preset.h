#pragma once

#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "engine/draw/sprite_renderer.h"
#include "framework/behaviour_god.h"

// These components give a body several versions, called presets, with different colours, sprites or additional parts.
// Currently unused.
namespace App::Vis {

// A sprite that depends on the preset.
class VisualPreset final : public Core::BehaviourGod {
public:
  struct ColorVersion {
    std::string Preset;
    Vector3 Color;  // Red, green and blue factors. 1 has no effect.
    FIELDS(Preset, Color)
  };
  struct SpriteVersion {
    std::string Preset;
    Ref<const Engine::Sprite> Sprite;
    FIELDS(Preset, Sprite)
  };
  struct EnabledVersion {
    std::string Preset;
    bool Enabled = false;
    FIELDS(Preset, Enabled)
  };

  // Applies the colour, sprite and visibility defined for this preset. If no colour is defined, the original one is
  // restored. If no sprite or visibility is defined, the current one is kept.
  void SetPreset(std::string_view preset);
  void SetColorPreset(std::string_view preset);
  void SetSpritePreset(std::string_view preset);
  void SetEnabledPreset(std::string_view preset);
  Ref<Engine::SpriteRenderer> Ren() const { return Get<Engine::SpriteRenderer>(); }
  FIELDS(Named("ColorVersion", colorVersion), Named("SpriteVersion", spriteVersion),
         Named("EnabledVersion", enabledVersion))

private:
  std::vector<ColorVersion> colorVersion;
  std::vector<SpriteVersion> spriteVersion;
  std::vector<EnabledVersion> enabledVersion;
};

// Applies a preset to a whole body.
class VisualPresetController final : public Engine::Component {
public:
  std::vector<std::string> PresetTypes;  // The names of all presets.
  void AddPreset(std::string preset) { PresetTypes.push_back(std::move(preset)); }
  void SetPreset(std::string_view preset);
  void Created() override { presetsComponents = Owner()->FindAllInChildren<VisualPreset>(Engine::Include::Inactive); }
  FIELDS(PresetTypes)

private:
  std::vector<Ref<VisualPreset>> presetsComponents;
};

// Materials for fading from one body to another.
class VisualMaterials final : public Core::BehaviourGod {
public:
  Ref<const Engine::Material> NormalMat, GachaMat;
  FIELDS(NormalMat, GachaMat)
};

namespace VisualExperimentModifier {
// Searches `object` and its descendants, and activates those whose names end with the suffix.
void EnableGameObjectsWithSuffix(Engine::Object& object, std::string_view suffix);
}  // namespace VisualExperimentModifier

}  // namespace App::Vis
