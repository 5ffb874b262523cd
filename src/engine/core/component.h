#pragma once

#include <cstdint>
#include <string>
#include <string_view>

#include "base/ref.h"

namespace Engine {

class TemplateRequirements;
class Object;
struct ComponentClass;

// A part of an object, such as an image, a collider or a unit's behaviour. Game code derives its own classes and
// overrides the hooks they need: the virtual functions below, which are called by the engine. Overrides must be public.
// Hooks that aren't overridden cost nothing. If a hook other than FieldsChanged throws, the exception is logged and the
// frame continues.
class Component : public Tracked {
public:
  Component() = default;
  Component(const Component&) = delete;
  virtual ~Component() = default;

  // The component's lifecycle, in order. The constructor runs earlier, before the component belongs to an object.
  virtual void Created() {}    // The whole new tree exists, with its template's values. Called even if inactive.
  virtual void Enabled() {}    // IsEnabledInScene() is true from now on.
  virtual void Started() {}    // Called once, before the first Frame or LateFrame.
  virtual void Frame() {}      // Called every frame while enabled, before coroutines and tweens run.
  virtual void LateFrame() {}  // Called every frame while enabled, after animations, coroutines and tweens.
  virtual void Disabled() {}   // IsEnabledInScene() is false from now on.
  virtual void Destroyed() {}  // The tree still exists. Descendants that are moved out of it now will survive.

  // Called when the state of the whole program changes. Paused isn't called when the program starts.
  virtual void Paused([[maybe_unused]] bool isPaused) {}
  virtual void FocusChanged([[maybe_unused]] bool hasFocus) {}
  virtual void Quitting() {}

  // Called when one of the object's colliders is touched or clicked.
  virtual void PointerDown() {}
  // Called on the object that was pressed, even if the finger has since moved off it.
  virtual void PointerUp([[maybe_unused]] bool isStillOver) {}

  // Called when the object's image becomes visible to any camera, or is no longer visible to any.
  virtual void VisibilityChanged([[maybe_unused]] bool isSeen) {}

  // Called after changes to the object, its ancestors or its children. Used by layouts, for example.
  virtual void TransformChanged() {}  // The object's local position, rotation or scale has changed.
  virtual void ParentChanged() {}     // The object or one of its ancestors has a new parent.
  virtual void ChildrenChanged() {}   // A direct child was added, removed, reordered, shown or hidden.
  virtual void FieldsChanged() {}     // The component's fields were changed directly, for example by an animation.

  // Declares what the component requires of its template. See template_requirements.h.
  virtual void DeclareRequirements(TemplateRequirements&) const {}

  Object* Owner() const { return owner; }
  const ComponentClass& Class() const { return *type; }
  int64_t Order() const { return order; }  // Higher for components that were created later.

  bool IsEnabled() const { return isEnabled; }
  void SetEnabled(bool enabled);
  bool IsEnabledInScene() const { return isEnabledInScene; }  // True if it is enabled and its object is active.

  // Remove the component from its object, either at the end of the frame or immediately. Repeated calls are harmless.
  void Destroy();
  void DestroyNow();
  bool IsDying() const;

  // Shortcuts for the object's functions of the same name.
  template <class T>
  Ref<T> Get() const;
  Ref<Object> Find(std::string_view name) const;

  std::string Describe() const;  // For log messages: "Unit on /Battle/Units/Archer".

private:
  friend class Object;
  friend class HookList;
  friend class Lifecycle;
  friend class TaskList;
  friend class TreeCopy;
  friend class TemplateReader;
  friend Component* CopiedComponent(Component* original);

  Object* owner = nullptr;
  const ComponentClass* type = nullptr;
  Component* copy = nullptr;  // The copy of this component, while its object is being copied.
  int64_t order = 0;
  int frameSlot = -1;
  int lateFrameSlot = -1;
  int taskCount = 0;  // The number of its coroutines and delayed calls.
  bool isEnabled = true;
  bool isEnabledInScene = false;
  bool wasCreated = false;
  bool wasStarted = false;
  bool isStartPending = false;
  bool isMarkedForDestruction = false;  // The component will be destroyed at the end of the frame.
  bool isDestroyed = false;
};

}  // namespace Engine
