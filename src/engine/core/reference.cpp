#include "engine/core/reference.h"

#include "base/text.h"
#include "engine/core/object.h"
#include "engine/core/world.h"

namespace Engine {

namespace {

using Extensions::EqualsIgnoreCase;

Object* referenceBase = nullptr;

// Returns all objects at this path. Names in it can be patterns: "Stars/*", "Star*".
std::vector<Object*> FindObjects(std::string_view path) {
  if (!referenceBase)
    throw JsonError("references are only allowed in templates and scenes, found \"" + std::string(path) + "\"");
  if (path.starts_with("Prefabs/")) {
    Ref<Object> other = World::Current().Templates.Load(path);
    if (!other) throw JsonError("there is no template \"" + std::string(path) + "\"");
    return {other.Get()};
  }
  std::string_view rest = path;
  std::vector<Object*> found = {referenceBase};
  if (rest.starts_with('/')) {
    found = {referenceBase->Root().Get()};
    rest.remove_prefix(1);
  }
  while (!rest.empty()) {
    std::string_view step = rest.substr(0, rest.find('/'));
    rest.remove_prefix(std::min(rest.size(), step.size() + 1));
    std::vector<Object*> next;
    for (Object* object : found) {
      if (step == ".") next.push_back(object);
      else if (step == "..") next.push_back(object->Parent().Get());
      else if (step.ends_with('*')) {
        for (Object* child : ChildrenOf(*object)) {
          if (child->Name.starts_with(step.substr(0, step.size() - 1))) next.push_back(child);
        }
      } else if (Object* below = object->Find(step).Get()) {
        next.push_back(below);
      }
    }
    std::erase(next, nullptr);
    found = std::move(next);
  }
  return found;
}

}  // namespace

ReferenceScope::ReferenceScope(Object& object) : before(std::exchange(referenceBase, &object)) {}
ReferenceScope::~ReferenceScope() { referenceBase = before; }

Object* ResolveObject(JsonView from) {
  if (from.IsNull()) return nullptr;
  std::vector<Object*> found = FindObjects(from.Text());
  if (found.empty()) throw JsonError("there is no object at " + from.Write());
  return found[0];
}

Component* ResolveComponent(JsonView from, ComponentFilter fits) {
  if (from.IsNull()) return nullptr;
  std::vector<Object*> objects = FindObjects(from.Text());
  for (Object* object : objects) {
    if (Component* component = FindComponent(*object, fits)) return component;
  }
  throw JsonError((objects.empty() ? "there is no object at " : "there is no component of the required class at ") +
                  from.Write());
}

std::vector<Object*> ResolveObjects(JsonView from) {
  if (from.IsNull()) return {};
  if (!from.IsList()) return FindObjects(from.Text());
  std::vector<Object*> all;
  for (auto [name, item] : from) {
    std::vector<Object*> found = FindObjects(item.Text());
    if (found.empty()) throw JsonError("there is no object at " + item.Write());
    all.insert(all.end(), found.begin(), found.end());
  }
  return all;
}

Asset* ResolveAsset(JsonView from, const std::type_info& kind) {
  if (from.IsNull() || from.Text().empty()) return nullptr;
  Asset* asset = World::Current().Assets.Load(from.Text(), kind);
  if (!asset) throw JsonError("there is no such asset: " + from.Write());
  return asset;
}

Asset* PlaceholderFor(JsonView from, const std::type_info& kind) {
  return from.IsText() ? World::Current().Assets.Placeholder(from.RawText(), kind) : nullptr;
}

Component* FindComponent(Object& object, ComponentFilter fits) {
  for (Component* component : object.Components()) {
    if (fits(*component)) return component;
  }
  return nullptr;
}

std::vector<Object*> ChildrenOf(const Object& object) {
  std::vector<Object*> children;
  for (const Ref<Object>& child : object.Children()) children.push_back(child.Get());
  return children;
}

Object* FindByFieldName(Object& from, std::string_view field) {
  for (Object* child : ChildrenOf(from)) {
    if (EqualsIgnoreCase(child->Name, field)) return child;
    if (Object* below = FindByFieldName(*child, field)) return below;
  }
  return nullptr;
}

bool IsNamedLikeClass(const Component& component, std::string_view field) {
  return EqualsIgnoreCase(component.Class().Name, field);
}

Json WriteReference(const Object* to) { return Json(to->Path()); }
Json WriteReference(const Component* to) { return Json(to->Owner()->Path()); }

}  // namespace Engine
