#include "framework/layers.h"

#include "engine/canvas/canvas.h"
#include "engine/draw/particles.h"
#include "engine/draw/sprite_renderer.h"
#include "framework/scene_objects.h"

using namespace Engine;

namespace {

template <class T, class Change>
void ForEachInTree(Object& object, const Change& change) {
  for (const Ref<T>& component : object.FindAllInChildren<T>(Include::Inactive)) change(*component);
}

}  // namespace

void Layers::SetLayer(Object& object, int layer) { Kelvar::SetLayer(object, layer, true); }

void Layers::SetSortingLayer(Object& object, SortingLayer layer) {
  ForEachInTree<SpriteRenderer>(object, [&](Renderer& renderer) { renderer.Layer = layer; });
}

void Layers::SetSortingLayer(Object& object, std::string_view name, int offset) {
  SortingLayer layer = SortingLayer::Default;
  TypeOf<SortingLayer>().Read(&layer, Json(name), {});  // Convert the name to the layer.
  SetSortingLayer(object, layer);                       // Only changes sprites.
  ForEachInTree<ParticleSystem>(object, [&](Renderer& renderer) { renderer.Layer = layer; });
  ForEachInTree<SpriteMask>(object, [&](SpriteMask& mask) { mask.BackLayer = mask.FrontLayer = layer; });
  SetSortingOrderOffset(object, offset);
}

void Layers::SetSortingOrder(Object& object, int order) {
  ForEachInTree<SpriteRenderer>(object, [&](Renderer& renderer) { renderer.Order = order; });
}

void Layers::SetSortingOrderOffset(Object& object, int offset) {
  ForEachInTree<SpriteRenderer>(object, [&](Renderer& renderer) { renderer.Order += offset; });
  ForEachInTree<ParticleSystem>(object, [&](Renderer& renderer) { renderer.Order += offset; });
  ForEachInTree<SpriteMask>(object, [&](SpriteMask& mask) {
    mask.BackOrder += offset;
    mask.FrontOrder += offset;
  });
}

void Layers::SetCanvasLayersOrder(Object& object, int offset) {
  SetSortingOrderOffset(object, offset);
  ForEachInTree<Canvas>(object, [&](Renderer& canvas) { canvas.Order += offset; });
}
