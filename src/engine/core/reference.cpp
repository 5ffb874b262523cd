/*
 * Turns the path strings in templates and scenes into pointers to objects, components and assets,
 * and writes targets back as paths. Object and component lookups share FindObjects, which walks
 * the tree from the object set by the innermost ReferenceScope, so a scope must exist while such
 * references are read. Assets are loaded from the current World by their path and need no scope.
 */
#include "engine/core/reference.h"

#include "base/text.h"
#include "engine/core/object.h"
#include "engine/core/world.h"

namespace Engine {

namespace {

using Extensions::EqualsIgnoreCase;

Object* referenceBase = nullptr;

// Returns all objects that match the path, which can contain patterns: "Stars/*", "Star*".
std::vector<Object*> FindObjects(std::string_view path) {
  if (!referenceBase)
    throw JsonError("references are only allowed in templates and scenes, found \"" + std::string(path) + "\"");
  // This is checked before the walk, so a path that begins with a child called Prefabs can't reach
  // that child, but "./Prefabs/Icon" still searches the tree.
  if (path.starts_with("Prefabs/")) {
    Ref<Object> otherTemplate = World::Current().Templates.Load(path);
    if (!otherTemplate) throw JsonError("there is no template \"" + std::string(path) + "\"");
    return {otherTemplate.Get()};
  }
  std::string_view remainingPath = path;
  // Each step replaces this set with its matches, so an empty path yields the base itself and "/"
  // yields the root.
  std::vector<Object*> found = {referenceBase};
  if (remainingPath.starts_with('/')) {
    found = {referenceBase->Root().Get()};
    remainingPath.remove_prefix(1);
  }
  while (!remainingPath.empty()) {
    std::string_view step = remainingPath.substr(0, remainingPath.find('/'));
    // Removes the slash after the step too, but the last step has none: for "Panel/Icon", 6
    // characters go first, then min(4, 5) = 4.
    remainingPath.remove_prefix(std::min(remainingPath.size(), step.size() + 1));
    std::vector<Object*> nextObjects;
    for (Object* object : found) {
      if (step == ".") nextObjects.push_back(object);
      else if (step == "..") nextObjects.push_back(object->Parent().Get());
      else if (step.ends_with('*')) {
        // For "Star*" the prefix is "Star". For "*" it is empty and matches every child.
        for (Object* child : ChildrenOf(*object)) {
          if (child->Name.starts_with(step.substr(0, step.size() - 1))) nextObjects.push_back(child);
        }
      } else if (Object* descendant = object->Find(step).Get()) {
        nextObjects.push_back(descendant);
      }
    }
    // ".." can yield null, which must not reach the next step, because that dereferences each
    // object.
    std::erase(nextObjects, nullptr);
    found = std::move(nextObjects);
  }
  return found;
}

}  // namespace

// Keeps the previous base so that scopes can nest. They must end in the reverse order of their
// creation.
ReferenceScope::ReferenceScope(Object& object) : previousBase(std::exchange(referenceBase, &object)) {}
ReferenceScope::~ReferenceScope() { referenceBase = previousBase; }

Object* ResolveObject(JsonView json) {
  if (json.IsNull()) return nullptr;
  std::vector<Object*> found = FindObjects(json.Text());
  if (found.empty()) throw JsonError("there is no object at " + json.Write());
  return found[0];
}

Component* ResolveComponent(JsonView json, ComponentFilter isMatch) {
  if (json.IsNull()) return nullptr;
  std::vector<Object*> objects = FindObjects(json.Text());
  // Objects without a matching component are passed over, so a pattern can still succeed on a
  // later object.
  for (Object* object : objects) {
    if (Component* component = FindComponent(*object, isMatch)) return component;
  }
  throw JsonError((objects.empty() ? "there is no object at " : "there is no component of the required class at ") +
                  json.Write());
}

std::vector<Object*> ResolveObjects(JsonView json) {
  if (json.IsNull()) return {};
  // A single path may match nothing and give an empty list, but each entry of a list must match
  // something. Objects that match two entries appear twice.
  if (!json.IsList()) return FindObjects(json.Text());
  std::vector<Object*> all;
  for (auto [name, item] : json) {
    std::vector<Object*> found = FindObjects(item.Text());
    if (found.empty()) throw JsonError("there is no object at " + item.Write());
    all.insert(all.end(), found.begin(), found.end());
  }
  return all;
}

Asset* ResolveAsset(JsonView json, const std::type_info& kind) {
  if (json.IsNull() || json.Text().empty()) return nullptr;
  Asset* asset = World::Current().Assets.Load(json.Text(), kind);
  if (!asset) throw JsonError("there is no such asset: " + json.Write());
  return asset;
}

// Reading an asset field calls this after ResolveAsset has thrown, so a value that isn't text
// gives null.
Asset* PlaceholderFor(JsonView json, const std::type_info& kind) {
  return json.IsText() ? World::Current().Assets.Placeholder(json.RawText(), kind) : nullptr;
}

Component* FindComponent(Object& object, ComponentFilter isMatch) {
  for (Component* component : object.Components()) {
    if (isMatch(*component)) return component;
  }
  return nullptr;
}

std::vector<Object*> ChildrenOf(const Object& object) {
  std::vector<Object*> children;
  for (const Ref<Object>& child : object.Children()) children.push_back(child.Get());
  return children;
}

// Finds the target of a reference that isn't set in the template: the first descendant with the field's name.
Object* FindByFieldName(Object& object, std::string_view field) {
  // Searches depth first: a match anywhere below the first child wins over a second child with
  // that name.
  for (Object* child : ChildrenOf(object)) {
    if (EqualsIgnoreCase(child->Name, field)) return child;
    if (Object* descendant = FindByFieldName(*child, field)) return descendant;
  }
  return nullptr;
}

bool IsNamedLikeClass(const Component& component, std::string_view field) {
  return EqualsIgnoreCase(component.Class().Name, field);
}

Json WriteReference(const Object* target) { return Json(target->Path()); }
// Only the owner's path is written. Reading it back picks the first component there that fits the
// field's type.
Json WriteReference(const Component* target) { return Json(target->Owner()->Path()); }

}  // namespace Engine
