/*
 * Searches, changes, reorders and destroys parts of an object tree. Most functions take a starting
 * object and either recurse through its children themselves or let the engine collect components
 * below it. They keep no state, so results depend only on the tree at the time of the call.
 * Whether inactive objects are included differs between functions.
 */
#include "framework/scene_objects.h"

#include <algorithm>

#include "engine/canvas/graphic.h"
#include "engine/draw/sprite_renderer.h"
#include "engine/draw/world_text.h"

namespace Kelvar {

using Engine::Include;
using Engine::SpriteRenderer;

// Names that aren't found are skipped, so the result can be shorter than `names` and its indices
// needn't match.
std::vector<Ref<Object>> FindDeep(const Object& root, const std::vector<std::string>& names,
                                  std::string_view parentName) {
  std::vector<Ref<Object>> found;
  for (const std::string& name : names) {
    if (Ref<Object> object = root.Find(name, parentName)) found.push_back(object);
  }
  return found;
}

void FindAllDeep(const Object& root, std::string_view name, std::vector<Ref<Object>>& results,
                 std::string_view parentName) {
  for (const Ref<Object>& child : root.Children()) {
    // `root` is the direct parent of `child` at each level of the recursion, so its name is the
    // one to compare. The starting object itself is never added, and the search continues below a
    // match.
    if (child->Name == name && (parentName.empty() || root.Name == parentName)) results.push_back(child);
    FindAllDeep(*child, name, results, parentName);
  }
}

std::string GetTransformPathExceptRoot(const Object& object) {
  std::string path = object.Path();
  // In "/Canvas/Panel/Button" the search from 1 finds the slash at 7. A root such as "/Canvas" has
  // no second slash and is returned whole.
  size_t secondSlash = path.find('/', 1);  // The first slash precedes the root's name.
  return secondSlash == path.npos ? path : path.substr(secondSlash);
}

void RunOnChildrenRecursive(Ref<Object> object, const std::function<void(Object&)>& action, bool includeInactive) {
  // Without `includeInactive`, an inactive object ends the recursion here, so its descendants are
  // skipped as well.
  if (!object || (!includeInactive && !object->IsActive())) return;
  action(*object);
  if (!object) return;  // The action destroyed it.
  for (const Ref<Object>& child : object->Children()) RunOnChildrenRecursive(child, action, includeInactive);
}

void SetLayer(Object& object, int layer, bool includeChildren) {
  if (!includeChildren) object.Layer = layer;
  else RunOnChildrenRecursive(&object, [layer](Object& descendant) { descendant.Layer = layer; });
}

void SetActive(const std::vector<Ref<Object>>& objects, bool active) {
  for (const Ref<Object>& object : objects) object->SetActive(active);
}

void SetAlpha(const Ref<Object>& object, float alpha, bool includeInactive) {
  if (!object) return;
  // Alpha replaces the old value instead of multiplying it. Red, green and blue stay as they are.
  Include include = includeInactive ? Include::Inactive : Include::ActiveOnly;
  for (const auto& sprite : object->FindAllInChildren<SpriteRenderer>(include)) sprite->Color.a = alpha;
  for (const auto& text : object->FindAllInChildren<Engine::WorldText>(include)) text->Color.a = alpha;
  for (const auto& graphic : object->FindAllInChildren<Engine::Graphic>(include)) graphic->Color.a = alpha;
}

void SetMaterial(Object& object, Ref<const Engine::Material> material, bool includeChildren) {
  for (const auto& sprite : includeChildren ? object.FindAllInChildren<SpriteRenderer>(Include::Inactive)
                                            : object.GetAll<SpriteRenderer>()) {
    sprite->Material = material;
  }
}

void SetSpriteRenderers(Object& object, bool enabled) {
  // Inactive objects must be included in the search, otherwise those switched off by an earlier
  // call couldn't be switched on again.
  for (const auto& sprite : object.FindAllInChildren<SpriteRenderer>(Include::Inactive))
    sprite->Owner()->SetActive(enabled);
}

void SetParentAndReset(Object& object, Ref<Object> parent) {
  object.SetParent(parent, Engine::KeepTransform::Local);
  // These values are relative to the new parent, so the object ends up at its origin.
  object.SetLocalScale({1, 1, 1});
  object.SetLocalRotation(0);
  object.SetLocalPosition({});
}

void ReParentChildren(Object& oldParent, Ref<Object> newParent, bool keepWorldPosition) {
  for (const Ref<Object>& child : oldParent.Children()) {
    child->SetParent(newParent, keepWorldPosition ? Engine::KeepTransform::World : Engine::KeepTransform::Local);
  }
}

void SortChildren(Object& object, const std::function<bool(const Object&, const Object&)>& isBefore) {
  // A copy, because SetLastSibling changes the order of the children during the loop below.
  std::vector<Ref<Object>> children = object.Children();
  std::ranges::stable_sort(children, [&](const Ref<Object>& a, const Ref<Object>& b) { return isBefore(*a, *b); });
  // Moving each child to the end in sorted order sorts them all: C, A, B becomes C, B, A, then C,
  // A, B, then A, B, C. Children that compare equal keep their order.
  for (const Ref<Object>& child : children) child->SetLastSibling();
}

void DestroyChildren(Object& object, const std::vector<Ref<Object>>& except) {
  for (const Ref<Object>& child : object.Children()) {
    // Only direct children are compared with `except`. Listing a deeper descendant doesn't spare
    // the child that contains it.
    if (std::ranges::find(except, child) == except.end()) child->Destroy();
  }
}

void DestroyChildrenImmediate(Object& object, const std::vector<Ref<Object>>& except) {
  for (const Ref<Object>& child : object.Children()) {
    // A child may already be gone, because destroying an earlier one takes effect during the loop.
    if (child && std::ranges::find(except, child) == except.end()) child->DestroyNow();
  }
}

}  // namespace Kelvar
