#pragma once

#include <functional>
#include <string>
#include <string_view>
#include <vector>

#include "engine/core/object.h"

// Small things to do with scene objects that an Object doesn't do by itself.
namespace Engine {
class Material;
}

namespace Kelvar {

using Engine::Object;

std::vector<Ref<Object>> FindDeep(const Object& below, const std::vector<std::string>& names,
                                  std::string_view parentName = {});
void FindAllDeep(const Object& below, std::string_view name, std::vector<Ref<Object>>& into,
                 std::string_view parentName = {});
std::string GetTransformPathExceptRoot(const Object& object);  // "/Panel/Button" for one on "/Canvas/Panel/Button".

// The object itself first, then what is below it, in the order of the tree.
void RunOnChildrenRecursive(Ref<Object> object, const std::function<void(Object&)>& action,
                            bool includeInactive = true);
void SetLayer(Object& object, int layer, bool includeChildren = false);
void SetActive(const std::vector<Ref<Object>>& objects, bool active);

// How all that is on an object and below it looks: sprites, texts and what the canvas shows.
void SetAlpha(const Ref<Object>& object, float alpha, bool includeInactive = false);                  // None is fine.
void SetMaterial(Object& object, Ref<const Engine::Material> material, bool includeChildren = true);  // Of sprites.
void SetSpriteRenderers(Object& object, bool enabled);  // Shows and hides the objects that have a sprite.

void SetParentAndReset(Object& object, Ref<Object> parent);  // Upright and full-sized at its parent's place.
void ReParentChildren(Object& from, Ref<Object> to, bool keepWorldPosition);
void SortChildren(Object& object, const std::function<bool(const Object&, const Object&)>& isBefore);
void DestroyChildren(Object& object, const std::vector<Ref<Object>>& except = {});
void DestroyChildrenImmediate(Object& object, const std::vector<Ref<Object>>& except = {});

// The topmost ones of a kind: below an object that has one nobody looks any further.
template <class T>
void GetTopComponentsInChildren(const Object& object, std::vector<Ref<T>>& into) {
  if (Ref<T> found = object.Get<T>()) {
    into.push_back(found);
    return;
  }
  for (const Ref<Object>& child : object.Children()) GetTopComponentsInChildren(*child, into);
}

}  // namespace Kelvar
