#pragma once

#include <cstdint>
#include <string>
#include <string_view>

#include "base/ref.h"

namespace Engine {

class TemplateRequirements;
class Object;
struct ComponentClass;

// One ability of an object: a picture, a collider, a unit's behaviour. Game code derives from it and overrides the
// hooks that it wants, publicly; a hook that a class leaves alone costs nothing. What a hook throws is logged, and
// the frame goes on.
class Component : public Tracked {
public:
  Component() = default;
  Component(const Component&) = delete;
  virtual ~Component() = default;

  // Its life, in this order. A constructor comes before all of it, when there is no object yet.
  virtual void Created() {}    // The whole new tree stands, with its template's values. Also on inactive objects.
  virtual void Enabled() {}    // It is on from here...
  virtual void Started() {}    // Once, before its first Frame or Late.
  virtual void Frame() {}      // Every frame while it is on, before routines and tweens.
  virtual void LateFrame() {}  // Every frame, when all poses are final.
  virtual void Disabled() {}   // ... to here.
  virtual void Destroyed() {}  // The tree still stands; what is moved out of it now lives on.

  // The program's life. Nothing is said at the launch.
  virtual void Paused([[maybe_unused]] bool isPaused) {}
  virtual void FocusChanged([[maybe_unused]] bool hasFocus) {}
  virtual void Quitting() {}

  // A finger or the mouse on one of the object's colliders.
  virtual void PointerDown() {}
  virtual void PointerUp([[maybe_unused]] bool isStillOver) {}  // Comes to whoever had the PointerDown.

  virtual void VisibilityChanged([[maybe_unused]] bool isSeen) {
  }  // A camera shows the object's picture, or none does any longer.

  // Changes around it, for layouts and lists of what is to be drawn.
  virtual void TransformChanged() {}  // Its object got another local position, turn or scale.
  virtual void ParentChanged() {}     // Its object or one above got another parent.
  virtual void ChildrenChanged() {}   // A direct child came, went, moved among its siblings, or was shown or hidden.
  virtual void FieldsChanged() {}     // An animation or a tool wrote its fields.

  virtual void DeclareRequirements(TemplateRequirements&) const {}  // What it expects of its template: see needs.h.

  Object* Owner() const { return owner; }
  const ComponentClass& Class() const { return *type; }
  int64_t Order() const { return order; }  // Grows from one created component to the next.

  bool IsEnabled() const { return isEnabled; }
  void SetEnabled(bool enabled);
  bool IsEnabledInScene() const { return isOn; }  // Enabled, on an active object.

  // Takes it off its object, at the end of the frame or inside the call. Twice is harmless.
  void Destroy();
  void DestroyNow();
  bool IsDying() const;

  // Short for the same on its object.
  template <class T>
  Ref<T> Get() const;
  Ref<Object> Find(std::string_view name) const;

  std::string Describe() const;  // "Unit on /Battle/Units/Archer", for messages.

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
  Component* copy = nullptr;  // While its tree is being copied.
  int64_t order = 0;          // Of creation.
  int frameSlot = -1;
  int lateFrameSlot = -1;
  int taskCount = 0;  // Its routines, delayed calls and tweens.
  bool isEnabled = true;
  bool isOn = false;
  bool wasCreated = false;
  bool wasStarted = false;
  bool isStartPending = false;
  bool isMarkedForDestruction = false;  // To be destroyed at the end of the frame.
  bool isDestroyed = false;
};

}  // namespace Engine
