#pragma once

#include <memory>
#include <string>

#include "motion/fast_update.h"
#include "motion/renderer_wrapper.h"

namespace Quillon {

enum class BlendMode { NoAlpha, Alpha, Additive, Multiply, Overlay };
ENUM_NAMES(BlendMode, NoAlpha, Alpha, Additive, Multiply, Overlay)

// How far each colour is moved. 0 is not at all.
struct ColorOperations {
  float Saturation = 0;  // 1 glows, -1 is grey.
  float Hue = 0;         // 1 is half around.
  float BrightnessAddictive = 0;
  float BrightnessMultiply = 0;
  float Contrast = 0;
  bool operator==(const ColorOperations&) const = default;
};

// Finds the material for what is wanted: one that all share, as long as nothing but the graphic's own colour changes,
// else one of its own.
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

  bool Redraw(const Settings& wanted);  // True: it's another material now.
  Engine::Mesh::MaterialRef GetMaterial() const { return current; }
  Engine::Material& OwnMaterial();  // For what else shall happen to it.

private:
  Engine::Mesh::MaterialRef current;
  std::unique_ptr<Engine::Material> own;
  std::string blendKeyword;  // The keyword of its layered blend.
  std::optional<Settings> lastSettings;
};

// Recolours the picture of its object and says how it meets what lies below. The graphic's own colour and this one
// follow each other.
class DynamicMaterial : public UpdateInEditorCore {
public:
  bool FastBlendModes = true;
  Quillon::BlendMode BlendMode = BlendMode::Alpha;
  Engine::LayerBlend LayerBlendMode = Engine::LayerBlend::Screen;  // When it isn't a fast one.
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

  ColorOperations Offset;  // What animators add to the settings.
  bool Shiny = false;      // A light moves across it.

  void SetColor(::Color color);
  void SetAlpha(float alpha) { SetColor({Color.r, Color.g, Color.b, alpha}); }
  void DoColor(::Color color, float seconds, float delay = 0);  // Takes the place of the one before.
  void DoAlpha(float alpha, float seconds, float delay = 0) {
    DoColor({Color.r, Color.g, Color.b, alpha}, seconds, delay);
  }

  // All settings in one text: "On|Alpha|0|FFFFFFFF|0|0|0|0|Off".
  std::string GetColorCode() const;
  void SetColorCode(const std::string& code);  // What can't be read is logged, and the rest of it holds.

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
  float nextCheck = 0;      // Seconds to the next look at the graphic's colour,
  float watchTimeLeft = 0;  // which is watched each frame for a second after a change.
};

// The same for all pictures below its object.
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
