#include "battle/view/parallax.h"

#include "engine/core/template_requirements.h"
#include "motion/visual_utils.h"

namespace App::Vis {

void EnvObject::Shift(float distance) {
  for (const Layer& layer : Layers) {
    for (const Ref<Engine::Object>& object : layer.Objects)
      object->SetX(object->Position().x + (layer.Speed * distance));
  }
}

void ParallaxLayer::Created() {
  container = Owner()->Find("Root");
  bool isRenderedByMainCamera = !Camera && Order < OrderType::Fg0;
  // The render layers have the same names as the values of OrderType, such as "Fg0".
  if (!isRenderedByMainCamera) Lib::Vis::Utils::SetLayer(*Owner(), EnumNames(Order)[size_t(Order)]);
  if (Camera) MicroParalaxObjects = Owner()->FindAllInChildren<EnvObject>();
}

// Returns how much the layer zooms, relative to the main camera.
float ParallaxLayer::ZoomFactor() const {
  if (Order == OrderType::Fg0) return 1;
  bool hasZoomSpeed = ZoomSpeed >= 0;
  return hasZoomSpeed ? ZoomSpeed : Speed;
}

void ParallaxLayer::DeclareRequirements(Engine::TemplateRequirements& needs) const { needs.Child("Root"); }

}  // namespace App::Vis
