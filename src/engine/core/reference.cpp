#include "engine/core/reference.h"

#include "base/text.h"
#include "engine/core/object.h"
#include "engine/core/world.h"

namespace Engine {

namespace {

using Extensions::SameInAnyCase;

Object* readingFrom = nullptr;

// All objects at this path, which may end in a pattern: "Stars/*", "Star*".
std::vector<Object*> At(std::string_view path) {
  if (!readingFrom)
    throw JsonError("references only exist in templates and scenes, found \"" + std::string(path) + "\"");
  if (path.starts_with("Prefabs/")) {
    Ref<Object> other = World::Current().Templates.Load(path);
    if (!other) throw JsonError("there is no template \"" + std::string(path) + "\"");
    return {other.Get()};
  }
  std::string_view rest = path;
  std::vector<Object*> found = {readingFrom};
  if (rest.starts_with('/')) {
    found = {readingFrom->Root().Get()};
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

ReadingFrom::ReadingFrom(Object& object) : before(std::exchange(readingFrom, &object)) {}
ReadingFrom::~ReadingFrom() { readingFrom = before; }

Object* ReferredObject(JsonView from) {
  if (from.IsNull()) return nullptr;
  std::vector<Object*> found = At(from.Text());
  if (found.empty()) throw JsonError("leads nowhere: " + from.Write());
  return found[0];
}

Component* ReferredComponent(JsonView from, Fits fits) {
  if (from.IsNull()) return nullptr;
  std::vector<Object*> objects = At(from.Text());
  for (Object* object : objects) {
    if (Component* component = ComponentOn(*object, fits)) return component;
  }
  throw JsonError((objects.empty() ? "leads nowhere: " : "has no component of the wanted class: ") + from.Write());
}

std::vector<Object*> ReferredObjects(JsonView from) {
  if (from.IsNull()) return {};
  if (!from.IsList()) return At(from.Text());
  std::vector<Object*> all;
  for (auto [name, item] : from) {
    std::vector<Object*> found = At(item.Text());
    if (found.empty()) throw JsonError("leads nowhere: " + item.Write());
    all.insert(all.end(), found.begin(), found.end());
  }
  return all;
}

Asset* ReferredAsset(JsonView from, const std::type_info& kind) {
  if (from.IsNull() || from.Text().empty()) return nullptr;
  Asset* asset = World::Current().Assets.Load(from.Text(), kind);
  if (!asset) throw JsonError("there is no such asset: " + from.Write());
  return asset;
}

Asset* StandInFor(JsonView from, const std::type_info& kind) {
  return from.IsText() ? World::Current().Assets.StandIn(from.RawText(), kind) : nullptr;
}

Component* ComponentOn(Object& object, Fits fits) {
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

Object* NamedLike(Object& from, std::string_view field) {
  for (Object* child : ChildrenOf(from)) {
    if (SameInAnyCase(child->Name, field)) return child;
    if (Object* below = NamedLike(*child, field)) return below;
  }
  return nullptr;
}

bool IsNamedLikeClass(const Component& component, std::string_view field) {
  return SameInAnyCase(component.Class().Name, field);
}

Json WriteReference(const Object* to) { return Json(to->Path()); }
Json WriteReference(const Component* to) { return Json(to->Owner()->Path()); }

}  // namespace Engine
