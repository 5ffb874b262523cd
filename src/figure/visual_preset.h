#pragma once

#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "engine/draw/sprite_renderer.h"
#include "framework/behaviour_god.h"

// A body can come in several versions, its presets: other colours, other pictures, things that only one of them wears.
namespace App::Vis {

// A picture that differs from one preset to another.
class VisualPreset final : public Core::BehaviourGod {
public:
  struct ColorVersion {
    std::string Preset;
    Vector3 Color;  // By how much its red, green and blue become stronger.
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

  void SetPreset(std::string_view preset);  // What has no entry for it stays as it is.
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

// Dresses a whole body in one of its presets.
class VisualPresetController final : public Engine::Component {
public:
  std::vector<std::string> PresetTypes;  // That there are.
  void AddPreset(std::string preset) { PresetTypes.push_back(std::move(preset)); }
  void SetPreset(std::string_view preset);
  void Created() override { presetsComponents = Owner()->FindAllInChildren<VisualPreset>(Engine::Include::Inactive); }
  FIELDS(PresetTypes)

private:
  std::vector<Ref<VisualPreset>> presetsComponents;
};

// The looks between which a body fades when another takes its place, on "Prefabs/Battle/VisualMaterials".
class VisualMaterials final : public Core::BehaviourGod {
public:
  Ref<const Engine::Material> NormalMat, GachaMat;
  FIELDS(NormalMat, GachaMat)
};

namespace VisualExperimentModifier {
void EnableGameObjectsWithSuffix(Engine::Object& object, std::string_view suffix);  // All below it whose names end so.
}

}  // namespace App::Vis
