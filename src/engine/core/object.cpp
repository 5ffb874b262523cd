/*
 * Passes creation, activation, new components and destruction on to the current Lifecycle, which
 * keeps the scene-wide state. Searches instead walk the child lists directly and return null if
 * nothing matches. They skip a child marked for destruction along with its whole subtree.
 */
#include "engine/core/object.h"

#include "engine/core/lifecycle.h"

namespace Engine {

Ref<Object> Object::New(std::string name, Ref<Object> parent) {
  return Lifecycle::Current().MakeObject(std::move(name), Lifecycle::ResolveParent(parent));
}

void Object::SetActive(bool active) {
  if (active == isActiveSelf) return;
  isActiveSelf = active;
  Lifecycle::Current().UpdateActivity(*this);
}

Component* Object::AddComponent(const ComponentClass& type) { return Lifecycle::Current().AddComponent(*this, type); }

Ref<Object> Object::Find(std::string_view name, std::string_view parentName) const {
  // Tests this object as the parent, so direct children of the object where the search began can
  // match too.
  bool isRequestedParent = parentName.empty() || Name == parentName;
  for (Object* child : children) {
    if (child->isMarkedForDestruction) continue;
    if (isRequestedParent && child->Name == name) return child;
    // Runs before the next sibling is tested, so a deeper match in an earlier child wins over a
    // later direct child.
    if (Ref<Object> found = child->Find(name, parentName)) return found;
  }
  return nullptr;
}

Ref<Object> Object::FindPath(std::string_view path) const {
  size_t slash = path.find('/');
  std::string_view childName = path.substr(0, slash);
  for (Object* child : children) {
    if (child->isMarkedForDestruction || child->Name != childName) continue;
    if (slash == path.npos) return child;
    // Siblings may share a name: for "Panel/Ok", if the first Panel has no Ok, the next Panel is
    // tried.
    if (Ref<Object> found = child->FindPath(path.substr(slash + 1))) return found;
  }
  return nullptr;
}

std::string Object::Path() const { return (parent ? parent->Path() : "") + "/" + Name; }

bool Object::Call(const ClipEvent& event) {
  bool isHandled = false;
  for (size_t i = 0; i < components.size(); i++) {  // Not a range-based loop, because an operation may change the list.
    Component* component = components[i];
    for (const ComponentClass::Operation& operation : component->Class().Operations) {
      if (operation.Name != event.Call) continue;
      isHandled = true;
      RunGuarded([&] { return component->Describe() + "." + event.Call; }, [&] { operation.Call(*component, event); });
    }
  }
  return isHandled;
}

void Object::Destroy() { Lifecycle::Current().MarkForDestroy(*this); }
void Object::DestroyNow() { Lifecycle::Current().DestroyNow(*this); }

// Stored on the root alone, so all objects in a tree give the same answer.
void Object::Keep() { Root()->isKept = true; }
bool Object::IsKept() const { return Root()->isKept; }

}  // namespace Engine
