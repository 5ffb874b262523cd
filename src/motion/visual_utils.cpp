/*
 * Changes how whole object trees are drawn, and tests what the pointer is over. Most sorting
 * functions walk the tree with ForEachRenderer, whose options decide whether inactive objects and
 * the subtrees of a PathPositionOverrider take part. To place one object above or behind another,
 * the code measures the lowest and highest orders and then adds one offset to the target's
 * renderers, which keeps their order among themselves. The same filter is used for measuring and
 * for shifting.
 */
#include "motion/visual_utils.h"

#include <algorithm>
#include <climits>
#include <cstdlib>
#include <iterator>

#include "base/text.h"
#include "engine/canvas/canvas.h"
#include "engine/canvas/event_system.h"
#include "engine/canvas/image.h"
#include "engine/core/input.h"
#include "engine/core/layers.h"
#include "engine/draw/particles.h"
#include "engine/draw/sprite_renderer.h"
#include "framework/scene_objects.h"
#include "motion/sorting.h"
#include "motion/sprite_swapper.h"

namespace Lib::Vis {

using namespace Engine;
using Object = Engine::Object;

namespace {

// Whether subtrees that start at a PathPositionOverrider are visited.
enum class Overridden { Included, Excluded };

// Visits the renderers of the object and its descendants, except canvases.
template <class Visit>
void ForEachRenderer(const Object& object, Include include, Overridden overridden, const Visit& visit) {
  // IsActive is always false for templates, because they aren't part of the scene.
  bool isActive = object.IsTemplate() ? object.IsActiveSelf() : object.IsActive();
  // Returning here skips the descendants as well. Templates depend on this, because IsActiveSelf
  // doesn't tell a child that its parent is inactive.
  if (include == Include::ActiveOnly && !isActive) return;
  if (overridden == Overridden::Excluded && object.Get<PathPositionOverrider>()) return;
  for (Component* component : object.Components()) {
    auto* renderer = component->IsDying() ? nullptr : Cast<Renderer>(component);
    if (renderer && !Cast<Canvas>(component)) visit(*renderer);  // Windows set the order of canvases themselves.
  }
  for (const Object* child : object.RawChildren()) {
    if (!child->IsDying()) ForEachRenderer(*child, include, overridden, visit);
  }
}

// Limits that no renderer has contributed to are still (INT_MAX, INT_MIN). A single renderer gives
// two equal values, which isn't empty.
bool IsEmptyRange(std::pair<int, int> limits) { return limits.first > limits.second; }

}  // namespace

// Both bounds are exclusive: with 0 and 10, the orders 1 to 9 pass. A bound that isn't set doesn't
// limit anything.
bool Utils::OrderFilter::IsFilteredOut(int order) const {
  return (BottomFilterValue && *BottomFilterValue >= order) || (TopFilterValue && order >= *TopFilterValue);
}

void Utils::SetSortingLayer(Object& object, Engine::SortingLayer layer) {
  ForEachRenderer(object, Include::Inactive, Overridden::Included, [&](Renderer& renderer) {
    // Renderers in AboveUnits keep their layer.
    if (renderer.Layer != Engine::SortingLayer::AboveUnits) renderer.Layer = layer;
  });
}

void Utils::SetLayer(Object& object, std::string_view name) {
  auto names = LayerNames();
  auto found = std::ranges::find(names, name);
  // The position in the list of names is the layer's number. An unknown name changes nothing.
  if (found != names.end()) Kelvar::SetLayer(object, int(found - names.begin()), true);
}

void Utils::AddSortingLayer(Object& object, Engine::SortingLayer layer) {
  // Reuses an existing component, so repeated calls don't pile up more of them.
  object.GetOrAdd<Vis::SortingLayer>()->ApplySortingLayer(layer);
}

void Utils::SetSortingOrderOffset(int offset, Renderer& renderer, OrderFilter filter) {
  // The filter looks at the order before the shift. The offset is added, so calling this twice
  // with 5 moves the renderer by 10.
  if (!filter.IsFilteredOut(renderer.Order)) renderer.Order += offset;
}

void Utils::SetSortingOrderOffset(int offset, Object& object, OrderFilter filter) {
  // An object below an overrider is left alone. The search starts at the parent, and Excluded
  // below covers overriders on the object itself and on its descendants.
  if (object.FindInParents<PathPositionOverrider>(From::Parent)) return;
  ForEachRenderer(object, Include::Inactive, Overridden::Excluded,
                  [&](Renderer& renderer) { SetSortingOrderOffset(offset, renderer, filter); });
}

// Gives all active renderers the same order, so their order among themselves is lost. Inactive
// ones keep theirs.
void Utils::SetSortingOrder(int order, Object& object) {
  ForEachRenderer(object, Include::ActiveOnly, Overridden::Included,
                  [&](Renderer& renderer) { renderer.Order = order; });
}

void Utils::ApplyAllSortingOverriders(Object& object, const std::function<int(float)>& offsetToSortingOrder) {
  for (const Ref<PathPositionOverrider>& part : object.FindAllInChildren<PathPositionOverrider>()) {
    int offset = offsetToSortingOrder(part->Get());
    for (const Ref<SpriteRenderer>& sprite : part->Owner()->FindAllInChildren<SpriteRenderer>()) {
      // A sprite below two nested overriders is found by the outer loop for both. This check lets
      // only the one found from the sprite upwards shift it, so it is shifted once.
      if (sprite->Owner()->FindInParents<PathPositionOverrider>() == part) sprite->Order += offset;
    }
  }
}

std::pair<int, int> Utils::SortingOrderOffsetLimits(const Object& object, OrderFilter filter) {
  // Inverted on purpose, so that the first order that passes the filter replaces both limits. If
  // none passes, IsEmptyRange recognises the result.
  std::pair<int, int> limits(INT_MAX, INT_MIN);
  ForEachRenderer(object, Include::ActiveOnly, Overridden::Included, [&](const Renderer& renderer) {
    if (filter.IsFilteredOut(renderer.Order)) return;
    limits.first = std::min(limits.first, renderer.Order);
    limits.second = std::max(limits.second, renderer.Order);
  });
  return limits;
}

void Utils::SetSortingOrderOffsetAbove(const Object& aboveWhat, Object& target, OrderFilter filter) {
  auto lowerOrders = SortingOrderOffsetLimits(aboveWhat, filter);
  auto targetOrders = SortingOrderOffsetLimits(target, filter);
  // The limits of an empty range are INT_MAX and INT_MIN, which would overflow the sum or move the
  // target extremely far. With 5 as the highest lower order and a target from -2 to 3, the offset
  // is 5 + 2 + 1 = 8 and the target ends up at 6 to 11.
  if (IsEmptyRange(lowerOrders) || IsEmptyRange(targetOrders)) return;
  // High enough even if the lowest order of the target is negative.
  SetSortingOrderOffset(lowerOrders.second + std::abs(targetOrders.first) + 1, target, filter);
}

void Utils::SetSortingOrderOffsetAboveIgnoreNegative(const Object& aboveWhat, Object& target, OrderFilter filter) {
  auto lowerOrders = SortingOrderOffsetLimits(aboveWhat, filter);
  // The target's own orders aren't measured. If the highest lower order is 5, the offset is 6: a
  // part at 0 moves to 6 and is in front, while a part at -2 moves to 4 and may stay behind.
  if (!IsEmptyRange(lowerOrders)) SetSortingOrderOffset(lowerOrders.second + 1, target, filter);
}

// Shifts the sorting orders of `target` so that it is drawn behind the other object. If the target's lowest order isn't
// 0, parts of it may stay in front.
void Utils::SetSortingOrderOffsetBehind(const Object& behindWhat, Object& target, OrderFilter filter) {
  auto upperOrders = SortingOrderOffsetLimits(behindWhat, filter);
  auto targetOrders = SortingOrderOffsetLimits(target, filter);
  // Must come before std::abs, which is undefined for INT_MIN. With 10 as the other object's
  // lowest order and a target from 0 to 4, the offset is 10 + 0 - 4 - 1 = 5 and the target ends up
  // at 5 to 9.
  if (IsEmptyRange(upperOrders) || IsEmptyRange(targetOrders)) return;
  // If the target's lowest order is 0, this moves its highest order just below the other object's lowest.
  SetSortingOrderOffset(upperOrders.first + std::abs(targetOrders.first) - std::abs(targetOrders.second) - 1, target,
                        filter);
}

void Utils::SetColor(Object& object, Color color, bool excludeAlpha, bool isUI) {
  // With excludeAlpha, each target keeps its own alpha, so faded parts stay faded.
  auto setColor = [&](Color& target) { target = {color.r, color.g, color.b, excludeAlpha ? target.a : color.a}; };
  if (isUI) {
    for (const Ref<Image>& image : object.FindAllInChildren<Image>(Include::Inactive)) setColor(image->Color);
  } else {
    // Only sprites are coloured. Other kinds of renderers are visited but left as they are.
    ForEachRenderer(object, Include::Inactive, Overridden::Included, [&](Renderer& renderer) {
      if (auto* sprite = Cast<SpriteRenderer>(&renderer)) setColor(sprite->Color);
    });
  }
}

void Utils::EnableParticleRenderers(Object& object, bool enabled) {
  // Inactive objects must be included, or particles that were switched off here could never be
  // switched on again. The whole owning object is switched, with everything else on it.
  for (const Ref<ParticleSystem>& particles : object.FindAllInChildren<ParticleSystem>(Include::Inactive)) {
    particles->Owner()->SetActive(enabled);
  }
}

void Utils::FlipParticlesInGameObject(Object& object) {
  if (object.Scale().x >= 0) return;
  ForEachRenderer(object, Include::Inactive, Overridden::Included, [](Renderer& renderer) {
    // The angle is set and not added, so calling this again doesn't turn the particles back.
    if (Cast<ParticleSystem>(&renderer)) renderer.Owner()->SetLocalRotation(180);
  });
}

void Utils::SetMaterialVector3(SpriteRenderer& sprite, std::string_view param1, float value1, std::string_view param2,
                               float value2, std::string_view param3, float value3) {
  Material& material = sprite.OwnMaterial();
  material.SetFloat(param1, value1);
  material.SetFloat(param2, value2);
  material.SetFloat(param3, value3);
}

// The reference is taken by value, because the coroutine goes on after the caller's argument may
// be gone.
Coroutine Utils::FadeId(Ref<Object> object) {
  constexpr float alphaPerFrame = 0.13f;
  // Alpha takes the 8 values from 0 to 0.91, one per frame, so the length of the fade depends on
  // the frame rate. The next value would be 1.04, so the line after the loop sets exactly 1.
  for (float alpha = 0; alpha < 1; alpha += alphaPerFrame) {
    Kelvar::SetAlpha(object, alpha, /*includeInactive*/ true);
    co_await NextFrame();
  }
  Kelvar::SetAlpha(object, 1, /*includeInactive*/ true);
}

std::vector<Ref<const Sprite>> Utils::GetSpritesIn(const Object& object) {
  std::vector<Ref<const Sprite>> sprites;
  for (const Ref<SpriteRenderer>& renderer : object.FindAllInChildren<SpriteRenderer>(Include::Inactive))
    sprites.push_back(renderer->Sprite);
  for (const Ref<App::Vis::SpriteSwapper>& swapper :
       object.FindAllInChildren<App::Vis::SpriteSwapper>(Include::Inactive))
    std::ranges::copy(swapper->Sprites, std::back_inserter(sprites));
  // Renderers without a sprite and empty entries of a swapper end up as null.
  std::erase(sprites, nullptr);
  return Extensions::RemoveDuplicates(sprites);
}

Component* Utils::CopyTo(Component& component, Object& destination) {
  const ComponentClass& type = component.Class();
  const auto& components = destination.Components();
  // The class must match exactly, so a component of a derived class doesn't count. A dying one is
  // passed over, because the copied values would disappear with it.
  auto existingCopy = std::ranges::find_if(
      components, [&](const Component* candidate) { return &candidate->Class() == &type && !candidate->IsDying(); });
  Component* copy = existingCopy == components.end() ? destination.Add(type).Get() : *existingCopy;
  // Only the fields described by the class are copied. Any other state of the copy stays as it
  // was.
  type.GetFields().Copy(type.Record(*copy), type.Record(component));
  copy->FieldsChanged();
  return copy;
}

void Utils::ShowInWorldSpace(Object& object, bool show, int order) {
  if (!show) {
    // Hiding removes the canvas altogether, so its settings are lost and are set anew the next
    // time it is shown.
    if (Ref<Canvas> canvas = object.Get<Canvas>()) canvas->Destroy();
    return;
  }
  Ref<Canvas> canvas = object.GetOrAdd<Canvas>();
  canvas->OverridesOrder = true;
  canvas->Layer = Engine::SortingLayer::Default;
  canvas->Order = order;
  Canvas::MarkOrderDirty();
}

// Adds a canvas if there is none, even when switching off.
void Utils::ToggleGameObjectCanvas(bool on, Object& object) { object.GetOrAdd<Canvas>()->SetEnabled(on); }

bool Utils::IsPointerOverUIObject() {
  Ref<EventSystem> events = EventSystem::Current();
  return events && events->IsPointerOver();
}

bool Utils::IsPointerOverUIObject(const std::vector<std::string>& objectNames) {
  auto hasListedName = [&](const Object& object) {
    return std::ranges::find(objectNames, object.Name) != objectNames.end();
  };
  // Pick ignores all other objects, so it also finds a listed object that is covered by others.
  return EventSystem::Current() && Canvas::Pick(Input.Pointer(), hasListedName).Object;
}

bool Utils::IsPointerOverGameObject2() {
  Ref<EventSystem> events = EventSystem::Current();
  // Dereferences the event system, so it may only run after the null check in the return
  // statement.
  auto isOver = [&](const Touch& touch) { return events->IsPointerOver(touch.Finger); };
  return events && (events->IsPointerOver() || std::ranges::any_of(Input.Touches(), isOver));
}

bool Utils::IsPointInsideBox(Vector2 center, Vector2 size, Vector2 point) {
  // Points on the edge are outside: with a centre of 0 and a width of 4, x = 1.9 is inside and x =
  // 2 isn't. A box with a width or height of 0 contains no points.
  return std::abs(point.x - center.x) < size.x / 2 && std::abs(point.y - center.y) < size.y / 2;
}

}  // namespace Lib::Vis
