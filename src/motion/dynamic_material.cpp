/*
 * Chooses a material for a graphic from its blend mode and colour corrections, and keeps the
 * graphic's colour equal to `Color`. OnUpdate first reconciles the colours, then passes all
 * settings to DynamicShaderCore::Redraw, which picks a shared material or updates the graphic's
 * own one. The result goes to the graphic through `wrapper`, which is created on first use. The
 * colour code packs most settings into one string, and a code from the template is applied when
 * the component is first enabled.
 */
#include "motion/dynamic_material.h"

#include <fmt/format.h>

#include <algorithm>
#include <charconv>

#include "base/text.h"
#include "engine/core/tween.h"
#include "engine/core/world.h"
#include "motion/math_helper.h"

namespace Quillon {

using Engine::LayerBlend;
using Engine::Material;

static Engine::Blend ToEngineBlend(BlendMode mode) {
  using enum Engine::Blend;
  switch (mode) {
    case BlendMode::NoAlpha: return Opaque;
    case BlendMode::Additive: return Add;
    case BlendMode::Multiply: return Multiply;
    case BlendMode::Overlay: return Screen;
    default: return Alpha;
  }
}

// Created on first use, so a graphic that gets by with shared materials doesn't need one. Later
// calls return the same object, so properties set by callers are kept.
Material& DynamicShaderCore::OwnMaterial() {
  if (!ownMaterial) ownMaterial = std::make_unique<Material>("Materials/Dynamic");
  return *ownMaterial;
}

static std::string SharedMaterialPath(const DynamicShaderCore::Settings& settings) {
  // The mask takes precedence over the tint. For Additive, the path is
  // "Materials/Tint/Mask/AdditiveMask" with a mask, "Materials/Tint/AdditiveTint" with a tint and
  // "Materials/Default/Additive" otherwise.
  bool isTinted = settings.ForceTint || settings.Color != ::Color();
  std::string blendMode(NameOf(settings.FastBlend));
  if (settings.Mask) return "Materials/Tint/Mask/" + blendMode + "Mask";
  return isTinted ? "Materials/Tint/" + blendMode + "Tint" : "Materials/Default/" + blendMode;
}

bool DynamicShaderCore::Redraw(const Settings& settings) {
  // `lastSettings` is empty before the first call, so that call always selects a material.
  if (lastSettings == settings) return false;
  lastSettings = settings;
  Engine::Mesh::MaterialRef previousMaterial = currentMaterial;
  // Corrections, the highlight and layer blend modes are stored in the material itself. In a
  // shared material, they would affect the other graphics that use it.
  bool canUseSharedMaterial = settings.Operations == ColorOperations() && settings.FastBlendModes && !settings.Shiny;
  if (canUseSharedMaterial) {
    currentMaterial = Engine::World::Current().Assets.Load<Material>(SharedMaterialPath(settings));
  } else {
    UpdateOwnMaterial(settings);
    currentMaterial = &OwnMaterial();
  }
  // False if only values within the own material have changed, because the graphic already has
  // that material.
  return !(previousMaterial == currentMaterial);
}

// Converts the settings to shader values. The sign of the saturation is reversed: -1 (grey)
// becomes 1, and 1 becomes -3.
void DynamicShaderCore::UpdateOwnMaterial(const Settings& settings) {
  Material& material = OwnMaterial();
  const ColorOperations& operations = settings.Operations;
  // All operations are neutral at 0, but the material's factors for contrast and brightness are neutral at 1.
  material.SetFloat("_Saturation", operations.Saturation < 0 ? -operations.Saturation : operations.Saturation * -3);
  // Positive values have a steeper scale than negative ones: 0.5 becomes 6, but -0.5 becomes 0.5.
  // Both formulas give 1 at 0.
  material.SetFloat("_Contrast", operations.Contrast > 0 ? operations.Contrast * 10 + 1 : operations.Contrast + 1);
  material.SetFloat("_Hue", operations.Hue * 3.14159f);
  material.SetFloat("_BrightnessAdditive", operations.BrightnessAddictive);
  // Works like the contrast, but with the factor 5: 0.2 becomes 2, and -0.2 becomes 0.8.
  material.SetFloat("_BrightnessMultiply", operations.BrightnessMultiply > 0 ? operations.BrightnessMultiply * 5 + 1
                                                                             : operations.BrightnessMultiply + 1);
  material.SetKeyword("SHINY", settings.Shiny);
  material.Blend = settings.FastBlendModes ? ToEngineBlend(settings.FastBlend) : Engine::Blend::Alpha;
  // Switch off the previous keyword before choosing a new one, so that two layer blend modes are
  // never on together. The exchange also empties `blendKeyword`, which is right if fast blend
  // modes are now used.
  if (!blendKeyword.empty()) material.SetKeyword(std::exchange(blendKeyword, {}), false);
  if (!settings.FastBlendModes) {
    blendKeyword = "BLENDMODES_MODE_" + std::string(NameOf(settings.AdvancedBlend));
    // For example, LinearDodge gives "BLENDMODES_MODE_LINEARDODGE".
    for (char& character : blendKeyword) character = char(std::toupper(character));
    material.SetKeyword(blendKeyword, true);
  }
}

void DynamicMaterial::Enabled() {
  // The exchange empties the code, so it is applied only once. Enabling the component again
  // doesn't overwrite later changes.
  if (!initialColorCode.empty()) SetColorCode(std::exchange(initialColorCode, {}));
  watchTimeLeft = 1;  // Check the colour every frame for a second (see CheckColorDiff).
  UpdateInEditorCore::Enabled();
  OnUpdate();
}

void DynamicMaterial::Disabled() {
  UpdateInEditorCore::Disabled();
  if (wrapper) wrapper->SetMaterialDefault();
}

IRendererWrapper& DynamicMaterial::GetRendererWrapper() {
  if (!wrapper) {
    wrapper = MakeWrapper();
    // Gives the graphic the component's colour at the start. As `lastColor` is set to it too,
    // CheckColorDiff doesn't mistake the graphic's previous colour for a change.
    wrapper->SetColor(Color);
    lastColor = Color;
  }
  return *wrapper;
}

void DynamicMaterial::OnUpdate() {
  GetRendererWrapper();  // Creates `wrapper` if necessary.
  // Must come before Redraw, because it can change `Color`, which helps to decide which material
  // is used.
  CheckColorDiff();
  ColorOperations operations = {Saturation + Offset.Saturation, Hue + Offset.Hue,
                                BrightnessAddictive + Offset.BrightnessAddictive,
                                BrightnessMultiply + Offset.BrightnessMultiply, Contrast + Offset.Contrast};
  bool hasNewMaterial = shader.Redraw({.FastBlendModes = FastBlendModes,
                                       .FastBlend = BlendMode,
                                       .AdvancedBlend = LayerBlendMode,
                                       .Operations = operations,
                                       .Color = Color,
                                       .Mask = MaskEnabled,
                                       .ForceTint = ForceTint,
                                       .Shiny = Shiny});
  // The graphic may have lost the material, for example because Disabled restored the default one.
  bool wasReplaced = !(shader.GetMaterial() == wrapper->GetMaterial());
  if (hasNewMaterial || wasReplaced) wrapper->SetMaterial(shader.GetMaterial());
}

Engine::Mesh::MaterialRef DynamicMaterial::GetMaterial() {
  // Before the first update, no material has been selected yet. OnUpdate selects one and also
  // creates `wrapper`.
  if (!wrapper) OnUpdate();
  return shader.GetMaterial();
}
Material& DynamicMaterial::OwnMaterial() { return shader.OwnMaterial(); }

void DynamicMaterial::SetColor(::Color color) {
  Color = color;
  // While the component is disabled, only `Color` changes. CheckColorDiff later finds that it
  // differs from `lastColor` and passes it on to the graphic.
  if (IsEnabledInScene()) GetRendererWrapper().SetColor(color);
}

void DynamicMaterial::CheckColorDiff() {
  timeUntilCheck -= GetDeltaTime();
  watchTimeLeft -= GetDeltaTime();
  // Check every frame for a second after each change, otherwise once a second.
  if (watchTimeLeft <= 0 && timeUntilCheck > 0) return;
  timeUntilCheck = 1;
  ::Color graphicColor = wrapper->GetColor();
  if (graphicColor == lastColor && Color == lastColor) return;
  watchTimeLeft = 1;
  // If both have changed, the graphic's colour wins. SetColor stores the winner in `Color`, so
  // `lastColor` can be taken from there.
  SetColor(graphicColor == lastColor ? Color : graphicColor);  // Use whichever colour has changed.
  lastColor = Color;
}

void DynamicMaterial::DoColor(::Color color, float duration, float delay) {
  // Otherwise the old and the new animation would both set the colour.
  Engine::StopTweens(*this);
  Engine::Animate<::Color>(this, Color, color, duration, [this](::Color value) { SetColor(value); })->Delay(delay);
}

// ---------- The colour code

static const char* ToOnOff(bool on) { return on ? "On" : "Off"; }

// Writes nine values separated by "|", in the order that SetColorCode expects. Only the blend mode
// in use is written, and the colour has the form RRGGBBAA.
std::string DynamicMaterial::GetColorCode() const {
  auto toByte = [&](float channel) { return MathUtil::ConvertToByte(channel); };
  return fmt::format("{}|{}|{}|{:02X}{:02X}{:02X}{:02X}|{}|{}|{}|{}|{}", ToOnOff(FastBlendModes),
                     FastBlendModes ? NameOf(BlendMode) : NameOf(LayerBlendMode), Saturation, toByte(Color.r),
                     toByte(Color.g), toByte(Color.b), toByte(Color.a), Hue, BrightnessAddictive, BrightnessMultiply,
                     Contrast, ToOnOff(MaskEnabled));
}

// Keeps empty parts, so "a||" gives "a" and two empty strings. The parts point into `code`, which
// must outlive them.
static std::vector<std::string_view> SplitColorCode(std::string_view code) {
  std::vector<std::string_view> parts;
  size_t start = 0, separator = code.find('|');
  while (separator != code.npos) {
    parts.push_back(code.substr(start, separator - start));
    start = separator + 1;
    separator = code.find('|', start);
  }
  parts.push_back(code.substr(start));
  return parts;
}

// Parses a string such as "On|Alpha|0|FFFFFFFF|0|0|0|0|Off". If one of the nine values is invalid, the remaining ones
// are ignored. A string with more or fewer values changes nothing.
void DynamicMaterial::SetColorCode(const std::string& code) {
  std::vector<std::string_view> parts = SplitColorCode(code);
  bool isValid = parts.size() == 9;
  // Does nothing once a value has been invalid, which is how the remaining values are skipped. The
  // number must fill the whole part, so "0.5x" is invalid.
  auto parseNumber = [&](size_t index, float& target) {
    if (!isValid) return;
    const char* end = parts[index].data() + parts[index].size();
    auto [parsedEnd, error] = std::from_chars(parts[index].data(), end, target);
    isValid = error == std::errc() && parsedEnd == end;
  };
  auto parseBlendMode = [&](auto& target) {
    auto names = EnumNames(target);
    auto found = std::ranges::find_if(
        names, [&](std::string_view name) { return ::Extensions::EqualsIgnoreCase(name, parts[1]); });
    isValid = found != names.end();
    // The position of the name is used as the enum value, so the names must be listed in the order
    // of the values, starting at 0. For example, "multiply" is at position 3, which is
    // BlendMode::Multiply.
    if (isValid) target = static_cast<std::remove_reference_t<decltype(target)>>(found - names.begin());
  };
  if (isValid) {
    // Any text other than "On" means off and isn't treated as invalid. The same applies to the
    // mask.
    FastBlendModes = parts[0] == "On";
    if (FastBlendModes) parseBlendMode(BlendMode);
    else parseBlendMode(LayerBlendMode);
  }
  parseNumber(2, Saturation);
  if (isValid) isValid = ::Color::Parse("#" + std::string(parts[3]), Color);
  parseNumber(4, Hue);
  parseNumber(5, BrightnessAddictive);
  parseNumber(6, BrightnessMultiply);
  parseNumber(7, Contrast);
  if (isValid) MaskEnabled = parts[8] == "On";
  else Engine::Log(Engine::Severity::Warning, "DYNAMIC MATERIAL INVALID COLOR CODE: " + code);
  // Runs even after an invalid value, because the colour may have been read before it. The other
  // settings take effect in the next OnUpdate.
  if (IsEnabledInScene()) SetColor(Color);
}

}  // namespace Quillon
