#pragma once

#include <memory>
#include <string>

#include "motion/fast_update.h"
#include "motion/renderer_wrapper.h"

namespace Quillon {

enum class BlendMode { NoAlpha, Alpha, Additive, Multiply, Overlay };
ENUM_NAMES(BlendMode, NoAlpha, Alpha, Additive, Multiply, Overlay)

// Colour corrections. 0 means no change.
struct ColorOperations {
  float Saturation = 0;  // 1 is the highest saturation, -1 is grey.
  float Hue = 0;         // 1 is a rotation by 180 degrees.
  float BrightnessAddictive = 0;
  float BrightnessMultiply = 0;
  float Contrast = 0;
  bool operator==(const ColorOperations&) const = default;
};

// Provides the material for a graphic. Graphics with colour corrections, a layer blend mode or a highlight get their
// own material. All others share a few materials.
class DynamicShaderCore {
public:
  struct Settings {
    bool FastBlendModes = true;
    Quillon::BlendMode FastBlend = BlendMode::Alpha;
    Engine::LayerBlend AdvancedBlend = Engine::LayerBlend::LinearDodge;
    ColorOperations Operations;
    ::Color Color;
    bool Mask = false;
    bool ForceTint = false;
    bool Shiny = false;
    bool operator==(const Settings&) const = default;
  };

  bool Redraw(const Settings& settings);  // Returns true if GetMaterial now returns a different material.
  Engine::Mesh::MaterialRef GetMaterial() const { return currentMaterial; }
  // Returns the graphic's own material, for setting properties that aren't in Settings. They have no effect while
  // GetMaterial returns a shared material.
  Engine::Material& OwnMaterial();

private:
  void UpdateOwnMaterial(const Settings& settings);

  Engine::Mesh::MaterialRef currentMaterial;
  std::unique_ptr<Engine::Material> ownMaterial;
  std::string blendKeyword;  // The shader keyword of the current layer blend mode.
  std::optional<Settings> lastSettings;
};

// Changes a graphic's colours and blend mode. Keeps `Color` and the graphic's own colour in sync.
class DynamicMaterial : public UpdateInEditorCore {
public:
  bool FastBlendModes = true;
  Quillon::BlendMode BlendMode = BlendMode::Alpha;
  Engine::LayerBlend LayerBlendMode = Engine::LayerBlend::Screen;  // Replaces BlendMode if FastBlendModes is false.
  float Saturation = 0;
  ::Color Color;
  float Hue = 0;
  float BrightnessAddictive = 0;
  float BrightnessMultiply = 0;
  float Contrast = 0;
  bool MaskEnabled = false;
  bool ForceTint = false;
  FIELDS(FastBlendModes, BlendMode, LayerBlendMode, Saturation, Color, Hue, BrightnessAddictive, BrightnessMultiply,
         Contrast, MaskEnabled, ForceTint, Named("ColorCode", initialColorCode))

  ColorOperations Offset;  // Added to the colour corrections above. Set by animators.
  bool Shiny = false;      // Shows a moving highlight.

  void SetColor(::Color color);
  void SetAlpha(float alpha) { SetColor({Color.r, Color.g, Color.b, alpha}); }
  void DoColor(::Color color, float duration, float delay = 0);  // Replaces any running colour animation.
  void DoAlpha(float alpha, float duration, float delay = 0) {
    DoColor({Color.r, Color.g, Color.b, alpha}, duration, delay);
  }

  // Returns the settings except ForceTint as a string, such as "On|Alpha|0|FFFFFFFF|0|0|0|0|Off".
  std::string GetColorCode() const;
  // Applies a string from GetColorCode. If a value is invalid, logs a warning and ignores the remaining values.
  void SetColorCode(const std::string& code);

  IRendererWrapper& GetRendererWrapper();
  Engine::Mesh::MaterialRef GetMaterial();
  Engine::Material& OwnMaterial();

  void Enabled() override;
  void Disabled() override;

protected:
  void OnUpdate() override;
  virtual std::unique_ptr<IRendererWrapper> MakeWrapper() const { return std::make_unique<RendererWrapper>(Owner()); }

private:
  void CheckColorDiff();

  DynamicShaderCore shader;
  std::unique_ptr<IRendererWrapper> wrapper;
  std::string initialColorCode;
  ::Color lastColor;
  float timeUntilCheck = 0;  // Seconds until the colour of the graphic is checked again.
  float watchTimeLeft = 0;   // After a change, the colour is checked every frame for one second.
};

// Changes the colours of its object and all children together. Ignores children that are inactive at the start.
class DynamicMaterialGroup final : public DynamicMaterial {
public:
  std::vector<Ref<Engine::Object>> IgnoreGameObjects;
  FIELDS_WITH_BASE(DynamicMaterial, IgnoreGameObjects)

protected:
  UpdateExecutionOrder OnUpdateExecutionOrder() const override { return UpdateExecutionOrder::OnBeforeUpdate; }
  std::unique_ptr<IRendererWrapper> MakeWrapper() const override {
    return std::make_unique<RendererWrapperGroup>(Owner(), IgnoreGameObjects);
  }
};

}  // namespace Quillon
