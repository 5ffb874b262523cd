#pragma once

#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "engine/core/component.h"
#include "engine/core/component_class.h"
#include "engine/core/transform.h"
#include "engine/system/log.h"

namespace Engine {

enum class Include { ActiveOnly, Inactive };  // Whether a search includes inactive objects.
enum class From { Here, Parent };             // Where a search through the ancestors begins.

// An object in the scene: a name, a position, and components that determine what it does. After Destroy it keeps
// working until the end of the frame, but searches no longer find it.
class Object final : public Transform, public Tracked {
public:
  static Ref<Object> New(std::string name, Ref<Object> parent = nullptr);

  std::string Name;  // Windows and buttons are identified by this name. Find is case-sensitive.
  std::string Tag;
  int Layer = 0;  // Determines which cameras show the object. See layers.h.
  const int64_t Id;

  bool IsActiveSelf() const { return isActiveSelf; }
  bool IsActive() const { return isActive; }  // True if the object and all its ancestors are active.
  // The number of times the object has become inactive. Lets animators start over when it is shown again.
  int HideCount() const { return hideCount; }
  void SetActive(bool active);

  template <class T>
  Ref<T> Add() {
    return static_cast<T*>(AddComponent(ClassOf<T>()));
  }
  Ref<Component> Add(const ComponentClass& type) { return AddComponent(type); }
  template <class T>
  Ref<T> GetOrAdd() {
    Ref<T> found = Get<T>();
    return found ? found : Add<T>();
  }

  // Find components by class or interface. Get and GetAll search only this object. The others also search its
  // descendants (depth first) or its ancestors.
  template <class T>
  Ref<T> Get() const;
  template <class T>
  std::vector<Ref<T>> GetAll() const;
  template <class T>
  Ref<T> FindInChildren(Include include = Include::ActiveOnly) const;
  template <class T>
  std::vector<Ref<T>> FindAllInChildren(Include include = Include::ActiveOnly) const;
  template <class T>
  Ref<T> FindInParents(From from = From::Here) const;

  // Find an active or inactive descendant by its name and optionally its parent's name, or by a path such as
  // "Panel/Buttons/Ok". Both search depth first.
  Ref<Object> Find(std::string_view name, std::string_view parentName = {}) const;
  Ref<Object> FindPath(std::string_view path) const;
  std::string Path() const;  // For example "/Canvas/Panel/Icon".

  // Calls the operation `event.Call` on all components that have it. Returns false if there are none.
  bool Call(const ClipEvent& event);

  void Destroy();     // Destroys the object at the end of the frame.
  void DestroyNow();  // Calls Disabled and Destroyed immediately. The memory is freed at the end of the frame.
  bool IsDying() const { return isDying; }

  void Keep();  // Keeps the object's whole tree, from its root down, when the scene changes.
  bool IsKept() const;

  // Increases whenever the object is removed, shown or hidden, or a descendant is added, removed, reordered, shown or
  // hidden.
  uint32_t ChangeCount() const { return changeCount; }

  bool IsTemplate() const { return isTemplate; }  // Templates aren't part of the scene. They are only copied and read.
  Ref<Object> Origin() const { return origin; }   // The template object it was copied from, or null.

  // For internal use by the engine. Notify calls a hook on all components that override it.
  bool HasListener(Hook hook) const { return hooks & unsigned(hook); }
  template <class... Args>
  void Notify(Hook hook, void (Component::*call)(Args...), std::type_identity_t<Args>... args);
  const std::vector<Component*>& Components() const { return components; }

private:
  friend class Transform;
  friend class Component;
  friend class Lifecycle;
  friend class TreeCopy;
  friend class TemplateReader;
  friend Object* CopiedObject(Object* original);

  Object(std::string name, bool isTemplate) : Name(std::move(name)), Id(++lastId), isTemplate(isTemplate) {}
  ~Object() = default;
  Component* AddComponent(const ComponentClass& type);
  template <class T, class Visit>
  bool VisitInChildren(Include include, const Visit& visit) const;

  static inline int64_t lastId = 0;
  std::vector<Component*> components;
  Object* origin = nullptr;
  Object* copy = nullptr;  // The copy of this object, while its tree is being copied.
  uint32_t changeCount = 1;
  int rank = 0;
  int hideCount = 0;
  bool isActiveSelf = true;
  bool isActive = false;
  bool isTemplate = false;
  bool isKept = false;
  bool isMarkedForDestruction = false;  // The object will be destroyed at the end of the frame.
  bool isDying = false;                 // True if the object or one of its ancestors is marked for destruction.
  bool isBeingDestroyed = false;
  bool isDestroyed = false;
};

template <class... Args>
void Object::Notify(Hook hook, void (Component::*call)(Args...), std::type_identity_t<Args>... args) {
  for (size_t i = 0; i < components.size(); i++) {
    Component& component = *components[i];
    if (!component.wasCreated || !component.type->Has(hook)) continue;
    RunGuarded([&] { return component.Describe(); }, [&] { (component.*call)(args...); });
  }
}

template <class T>
Ref<T> Object::Get() const {
  for (Component* component : components) {
    if (component->isMarkedForDestruction) continue;
    if (T* found = Cast<T>(component)) return {found, component};
  }
  return nullptr;
}

template <class T>
std::vector<Ref<T>> Object::GetAll() const {
  std::vector<Ref<T>> all;
  for (Component* component : components) {
    T* found = component->isMarkedForDestruction ? nullptr : Cast<T>(component);
    if (found) all.emplace_back(found, component);
  }
  return all;
}

// Stops as soon as `visit` returns true.
template <class T, class Visit>
bool Object::VisitInChildren(Include include, const Visit& visit) const {
  if (include == Include::ActiveOnly && !(isTemplate ? isActiveSelf : isActive)) return false;
  for (Component* component : components) {
    T* found = component->isMarkedForDestruction ? nullptr : Cast<T>(component);
    if (found && visit(Ref<T>(found, component))) return true;
  }
  for (const Object* child : children) {
    if (!child->isMarkedForDestruction && child->VisitInChildren<T>(include, visit)) return true;
  }
  return false;
}

template <class T>
Ref<T> Object::FindInChildren(Include include) const {
  Ref<T> first;
  VisitInChildren<T>(include, [&](const Ref<T>& found) {
    first = found;
    return true;
  });
  return first;
}

template <class T>
std::vector<Ref<T>> Object::FindAllInChildren(Include include) const {
  std::vector<Ref<T>> all;
  VisitInChildren<T>(include, [&](const Ref<T>& found) {
    all.push_back(found);
    return false;
  });
  return all;
}

template <class T>
Ref<T> Object::FindInParents(From from) const {
  for (const Object* object = from == From::Here ? this : parent; object; object = object->parent) {
    if (Ref<T> found = object->Get<T>()) return found;
  }
  return nullptr;
}

template <class T>
Ref<T> Component::Get() const {
  return owner->Get<T>();
}

}  // namespace Engine
