#pragma once

#include <functional>
#include <string>
#include <string_view>
#include <vector>

#include "engine/core/object.h"

namespace Engine {
class Material;
}

namespace Kelvar {

using Engine::Object;

// For each name, FindDeep returns the first descendant with that name. FindAllDeep appends all descendants with the
// given name to `results`. If `parentName` is set, both only find objects whose parent has that name.
std::vector<Ref<Object>> FindDeep(const Object& root, const std::vector<std::string>& names,
                                  std::string_view parentName = {});
void FindAllDeep(const Object& root, std::string_view name, std::vector<Ref<Object>>& results,
                 std::string_view parentName = {});
// Returns "/Panel/Button" for the object "/Canvas/Panel/Button".
std::string GetTransformPathExceptRoot(const Object& object);

// Calls `action` for the object and all its descendants, in pre-order.
void RunOnChildrenRecursive(Ref<Object> object, const std::function<void(Object&)>& action,
                            bool includeInactive = true);
void SetLayer(Object& object, int layer, bool includeChildren = false);
void SetActive(const std::vector<Ref<Object>>& objects, bool active);

// These functions change the look of an object and its descendants. SetAlpha affects sprites, world text and UI
// graphics, and does nothing if `object` is null.
void SetAlpha(const Ref<Object>& object, float alpha, bool includeInactive = false);
// Only affects sprites.
void SetMaterial(Object& object, Ref<const Engine::Material> material, bool includeChildren = true);
void SetSpriteRenderers(Object& object, bool enabled);  // Activates or deactivates all objects that have a sprite.

// Also resets the object's local position, rotation and scale.
void SetParentAndReset(Object& object, Ref<Object> parent);
void ReParentChildren(Object& oldParent, Ref<Object> newParent, bool keepWorldPosition);
void SortChildren(Object& object, const std::function<bool(const Object&, const Object&)>& isBefore);
void DestroyChildren(Object& object, const std::vector<Ref<Object>>& except = {});
void DestroyChildrenImmediate(Object& object, const std::vector<Ref<Object>>& except = {});

// Finds the topmost components of a class. If an object has one, its descendants aren't searched.
template <class T>
void GetTopComponentsInChildren(const Object& object, std::vector<Ref<T>>& results) {
  if (Ref<T> found = object.Get<T>()) {
    results.push_back(found);
    return;
  }
  for (const Ref<Object>& child : object.Children()) GetTopComponentsInChildren(*child, results);
}

}  // namespace Kelvar
