/*
 * Derives the drawing order of nested canvases and particles from a reference canvas plus an
 * offset. Canvases get their order when InitCanvases runs, while particles store the reference
 * order first and apply it in Frame.
 */
#include "ui/relative_order.h"

#include <cmath>

namespace Lib::Vis {

// The search starts at the parent, so that a canvas never becomes its own reference.
static Ref<Engine::Canvas> FindParentCanvas(const Engine::Object& object) {
  Ref<Engine::Canvas> parentCanvas = object.FindInParents<Engine::Canvas>(Engine::From::Parent);
  return parentCanvas ? parentCanvas->SortingCanvas() : nullptr;
}

void RelativeParentCanvasOrder::InitCanvases() {
  Ref<Engine::Canvas> canvas = Get<Engine::Canvas>(), parentCanvas = FindParentCanvas(*Owner());
  if (!canvas || !parentCanvas) return;
  canvas->OverridesOrder = true;
  canvas->Layer = parentCanvas->Layer;
  // Based on the parent's order, not its own, so a second call doesn't add the offset twice.
  canvas->Order = parentCanvas->Order + SortingOrderOffset;
  // Touches have to hit the canvas that is drawn on top.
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
  // Halves round up: 1.5 becomes 2, and -1.5 becomes -1.
  int offset = int(std::floor(SortingOrderOffset + 0.5f));  // Rounded, because clips can animate the offset.
  if (particles) particles->Order = originalSortingOrder + offset;
}

}  // namespace Lib::Vis
