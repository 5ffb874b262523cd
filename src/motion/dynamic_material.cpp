#include "motion/dynamic_material.h"

#include <fmt/format.h>

#include <algorithm>
#include <charconv>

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

Material& DynamicShaderCore::OwnMaterial() {
  if (!own) own = std::make_unique<Material>("Materials/Dynamic");
  return *own;
}

bool DynamicShaderCore::Redraw(const Settings& wanted) {
  if (lastSettings == wanted) return false;
  lastSettings = wanted;
  Engine::Mesh::MaterialRef last = current;
  bool isPlain = wanted.Operations == ColorOperations() && wanted.FastBlendModes && !wanted.Shiny;
  if (isPlain) {
    bool isTinted = wanted.ForceTint || wanted.Color != ::Color();
    const char* kind = wanted.Mask ? "Tint/Mask/{}Mask" : isTinted ? "Tint/{}Tint" : "Default/{}";
    std::string path = "Materials/" + fmt::format(fmt::runtime(kind), NameOf(wanted.FastBlend));
    current = Engine::World::Current().Assets.Load<Material>(path);
    return !(last == current);
  }

  Material& material = OwnMaterial();
  current = &material;
  const ColorOperations& o = wanted.Operations;
  material.SetFloat("_Saturation", o.Saturation < 0 ? -o.Saturation : o.Saturation * -3);
  material.SetFloat("_Contrast", o.Contrast > 0 ? o.Contrast * 10 + 1 : o.Contrast + 1);
  material.SetFloat("_Hue", o.Hue * 3.14159f);
  material.SetFloat("_BrightnessAdditive", o.BrightnessAddictive);
  material.SetFloat("_BrightnessMultiply",
                    o.BrightnessMultiply > 0 ? o.BrightnessMultiply * 5 + 1 : o.BrightnessMultiply + 1);
  material.SetKeyword("SHINY", wanted.Shiny);
  material.Blend = wanted.FastBlendModes ? ToEngineBlend(wanted.FastBlend) : Engine::Blend::Alpha;
  if (!blendKeyword.empty()) material.SetKeyword(std::exchange(blendKeyword, {}), false);
  if (!wanted.FastBlendModes) {
    blendKeyword = "BLENDMODES_MODE_" + std::string(NameOf(wanted.AdvancedBlend));
    for (char& letter : blendKeyword) letter = char(std::toupper(letter));
    material.SetKeyword(blendKeyword, true);
  }
  return !(last == current);
}

void DynamicMaterial::Enabled() {
  if (!initialColorCode.empty()) SetColorCode(std::exchange(initialColorCode, {}));
  watchTimeLeft = 1;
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
    wrapper->SetColor(Color);
    lastColor = Color;
  }
  return *wrapper;
}

void DynamicMaterial::OnUpdate() {
  GetRendererWrapper();
  CheckColorDiff();
  ColorOperations all = {Saturation + Offset.Saturation, Hue + Offset.Hue,
                         BrightnessAddictive + Offset.BrightnessAddictive,
                         BrightnessMultiply + Offset.BrightnessMultiply, Contrast + Offset.Contrast};
  bool isOther = shader.Redraw({.FastBlendModes = FastBlendModes,
                                .FastBlend = BlendMode,
                                .AdvancedBlend = LayerBlendMode,
                                .Operations = all,
                                .Color = Color,
                                .Mask = MaskEnabled,
                                .ForceTint = ForceTint,
                                .Shiny = Shiny});
  if (isOther || !(shader.GetMaterial() == wrapper->GetMaterial())) wrapper->SetMaterial(shader.GetMaterial());
}

Engine::Mesh::MaterialRef DynamicMaterial::GetMaterial() {
  if (!wrapper) OnUpdate();
  return shader.GetMaterial();
}
Material& DynamicMaterial::OwnMaterial() { return shader.OwnMaterial(); }

void DynamicMaterial::SetColor(::Color color) {
  Color = color;
  if (IsEnabledInScene()) GetRendererWrapper().SetColor(color);
}

void DynamicMaterial::CheckColorDiff() {
  nextCheck -= GetDeltaTime();
  watchTimeLeft -= GetDeltaTime();
  if (watchTimeLeft <= 0 && nextCheck > 0) return;
  nextCheck = 1;
  ::Color seen = wrapper->GetColor();
  if (seen == lastColor && Color == lastColor) return;
  watchTimeLeft = 1;
  SetColor(seen == lastColor ? Color : seen);
  lastColor = Color;
}

void DynamicMaterial::DoColor(::Color color, float seconds, float delay) {
  Engine::StopTweens(*this);
  Engine::Animate<::Color>(this, Color, color, seconds, [this](::Color to) { SetColor(to); })->Delay(delay);
}

// ---------- The colour code

static const char* OnOff(bool on) { return on ? "On" : "Off"; }

std::string DynamicMaterial::GetColorCode() const {
  auto hex = [&](float part) { return MathUtil::ConvertToByte(part); };
  return fmt::format("{}|{}|{}|{:02X}{:02X}{:02X}{:02X}|{}|{}|{}|{}|{}", OnOff(FastBlendModes),
                     FastBlendModes ? NameOf(BlendMode) : NameOf(LayerBlendMode), Saturation, hex(Color.r),
                     hex(Color.g), hex(Color.b), hex(Color.a), Hue, BrightnessAddictive, BrightnessMultiply, Contrast,
                     OnOff(MaskEnabled));
}

void DynamicMaterial::SetColorCode(const std::string& code) {
  std::vector<std::string_view> parts = {std::string_view(code)};
  while (parts.back().find('|') != std::string_view::npos) {
    std::string_view rest = parts.back();
    parts.back() = rest.substr(0, rest.find('|'));
    parts.push_back(rest.substr(rest.find('|') + 1));
  }
  bool isRead = parts.size() == 9;
  auto number = [&](size_t part, float& into) {
    if (!isRead) return;
    const char* end = parts[part].data() + parts[part].size();
    auto [at, error] = std::from_chars(parts[part].data(), end, into);
    isRead = error == std::errc() && at == end;
  };
  auto mode = [&](auto& into) {
    auto names = EnumNames(into);
    auto same = [&](std::string_view name) {
      return std::ranges::equal(name, parts[1], [](char a, char b) { return (a | 32) == (b | 32); });
    };
    auto found = std::ranges::find_if(names, same);
    isRead = found != names.end();
    if (isRead) into = static_cast<std::remove_reference_t<decltype(into)>>(found - names.begin());
  };
  if (isRead) {
    FastBlendModes = parts[0] == "On";
    if (FastBlendModes) mode(BlendMode);
    else mode(LayerBlendMode);
  }
  number(2, Saturation);
  if (isRead) isRead = ::Color::Parse("#" + std::string(parts[3]), Color);
  number(4, Hue);
  number(5, BrightnessAddictive);
  number(6, BrightnessMultiply);
  number(7, Contrast);
  if (isRead) MaskEnabled = parts[8] == "On";
  else Engine::Log(Engine::Severity::Warning, "DYNAMIC MATERIAL INVALID COLOR CODE: " + code);
  if (IsEnabledInScene()) SetColor(Color);
}

}  // namespace Quillon
