#include "figure/visual_preset.h"

#include <algorithm>

#include "framework/scene_objects.h"

namespace App::Vis {

namespace {

template <class List>
auto FindVersion(const List& versions, std::string_view preset) {
  auto found = std::ranges::find_if(versions, [&](const auto& version) { return version.Preset == preset; });
  return found == versions.end() ? nullptr : &*found;
}

}  // namespace

void VisualPreset::SetPreset(std::string_view preset) {
  SetColorPreset(preset);
  SetSpritePreset(preset);
  SetEnabledPreset(preset);
}

void VisualPreset::SetColorPreset(std::string_view preset) {
  if (colorVersion.empty() || !Ren()) return;
  const ColorVersion* version = FindVersion(colorVersion, preset);
  Vector3 color = version ? version->Color : Vector3{1, 1, 1};
  Engine::Material& material = Ren()->OwnMaterial();
  material.SetFloat("_RMod", color.x);
  material.SetFloat("_GMod", color.y);
  material.SetFloat("_BMod", color.z);
}

void VisualPreset::SetSpritePreset(std::string_view preset) {
  const SpriteVersion* version = FindVersion(spriteVersion, preset);
  if (version && Ren()) Ren()->Sprite = version->Sprite;
}

void VisualPreset::SetEnabledPreset(std::string_view preset) {
  if (const EnabledVersion* version = FindVersion(enabledVersion, preset)) Owner()->SetActive(version->Enabled);
}

void VisualPresetController::SetPreset(std::string_view preset) {
  for (const Ref<VisualPreset>& part : presetsComponents) part->SetPreset(preset);
}

void VisualExperimentModifier::EnableGameObjectsWithSuffix(Engine::Object& object, std::string_view suffix) {
  Kelvar::RunOnChildrenRecursive(&object, [&](Engine::Object& part) {
    if (part.Name.ends_with(suffix)) part.SetActive(true);
  });
}

}  // namespace App::Vis
