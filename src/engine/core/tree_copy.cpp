#include "engine/core/tree_copy.h"

#include "engine/core/lifecycle.h"

namespace Engine {

TreeCopy::TreeCopy(const std::vector<Object*>& originals) {
  struct CopyPointerReset {
    const std::vector<Object*>& originals;
    ~CopyPointerReset() {
      for (Object* original : originals) ResetCopyPointers(*original);
    }
  } reset{originals};
  for (Object* original : originals) Copies.push_back(Copy(*original, nullptr));
  for (auto [from, to] : components) {
    const Fields& fields = from->type->GetFields();
    if (!fields.All().empty()) fields.Copy(to->type->Record(*to), from->type->Record(*from));
  }
}

Object* TreeCopy::Copy(Object& from, Object* parent) {
  auto* to = new Object(from.Name, false);
  from.copy = to;
  to->origin = from.isTemplate ? &from : from.origin;
  to->Tag = from.Tag;
  to->Layer = from.Layer;
  to->isActiveSelf = from.isActiveSelf;
  to->parent = parent;
  to->position = from.position;
  to->rotation = from.rotation;
  to->scale = from.scale;
  to->hooks = from.hooks;
  to->components.reserve(from.components.size());
  for (Component* component : from.components) {
    if (component->isMarkedForDestruction) continue;
    Component* copy = Lifecycle::MakeComponent(*to, *component->type);
    copy->isEnabled = component->isEnabled;
    component->copy = copy;
    components.push_back({component, copy});
  }
  to->children.reserve(from.children.size());
  for (Object* child : from.children) {
    if (!child->isMarkedForDestruction) to->children.push_back(Copy(*child, to));
  }
  return to;
}

void TreeCopy::ResetCopyPointers(Object& original) {
  original.copy = nullptr;
  for (Component* component : original.components) component->copy = nullptr;
  for (Object* child : original.children) ResetCopyPointers(*child);
}

Object* CopiedObject(Object* original) { return original->copy ? original->copy : original; }
Component* CopiedComponent(Component* original) { return original->copy ? original->copy : original; }

}  // namespace Engine
