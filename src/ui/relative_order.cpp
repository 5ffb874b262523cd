#include "ui/relative_order.h"

#include <cmath>

namespace Lib::Vis {

static Ref<Engine::Canvas> FindParentCanvas(const Engine::Object& object) {
  Ref<Engine::Canvas> around = object.FindInParents<Engine::Canvas>(Engine::From::Parent);
  return around ? around->SortingCanvas() : nullptr;
}

void RelativeParentCanvasOrder::InitCanvases() {
  Ref<Engine::Canvas> canvas = Get<Engine::Canvas>(), around = FindParentCanvas(*Owner());
  if (!canvas || !around) return;
  canvas->OverridesOrder = true;
  canvas->Layer = around->Layer;
  canvas->Order = around->Order + SortingOrderOffset;
  // Touches have to reach the canvases in the order in which they are drawn.
  if (Ref<Engine::Raycaster> raycaster = Get<Engine::Raycaster>()) raycaster->SetPriority(canvas->Order);
  Engine::Canvas::MarkOrderDirty();
}

void CanvasParticleSorting::InitSortingOrder() {
  Ref<Engine::ParticleSystem> particles = Get<Engine::ParticleSystem>();
  Ref<Engine::Canvas> canvas = RelativeToParentCanvas ? FindParentCanvas(*Owner()) : CustomRelativeCanvas;
  if (!particles || !canvas) return;
  particles->Layer = canvas->Layer;
  originalSortingOrder = canvas->Order;
}

void CanvasParticleSorting::Frame() {
  Ref<Engine::ParticleSystem> particles = Get<Engine::ParticleSystem>();
  if (particles) particles->Order = originalSortingOrder + int(std::floor(SortingOrderOffset + 0.5f));
}

}  // namespace Lib::Vis
