#pragma once

#include <vector>

#include "engine/core/object.h"

namespace Engine {

// The components with one of the hooks that every frame runs, in the order of their creation.
class HookList {
public:
  HookList(void (Component::*hook)(), std::string_view name, int Component::*slot)
      : hook(hook), name(name), slot(slot) {}
  void Add(Component& component);
  void Remove(Component& component);
  void Run();  // Those that join meanwhile have to wait for the next frame.

private:
  void Compact();
  void (Component::*hook)();
  std::string_view name;
  int Component::*slot;
  std::vector<Component*> components;  // With gaps, which Tidy closes.
  bool isCompact = true;
};

// Who exists, who is on, and who has to hear about it: the rules behind Object and Component.
class Lifecycle {
public:
  Lifecycle();
  ~Lifecycle();
  static Lifecycle& Current();  // An error before there is a World.

  // Objects.
  static Object* ResolveParent(
      const Ref<Object>& parent);  // Null is the root of the scene; one that is gone is an error.
  Object* Make(std::string name, Object* parent);
  // Hangs new ones into the scene and runs their first hooks.
  void AddToScene(const std::vector<Object*>& trees, Object* parent);
  void Move(Object& object, Object* to);
  void Reorder(Object& object, int index);
  std::vector<Object*>& Siblings(const Object& object);
  void UpdateActivity(Object& tree);
  void MarkForDestroy(Object& object);  // To be destroyed at the end of the frame.
  void End(Object& object);

  // Components.
  static Component* MakeComponent(Object& object, const ComponentClass& type);  // Without any hook.
  Component* Add(Object& object, const ComponentClass& type);
  void UpdateActivity(Component& component);
  void MarkForDestroy(Component& component);
  void End(Component& component);

  // Steps of the frame.
  void RunStartHooks();
  void DestroyMarked();
  void FreeDestroyed();
  void Clear(bool alsoKept);
  static void Delete(Object& tree);  // One that never ran.

  std::vector<Object*> Roots;
  HookList Frames{&Component::Frame, "Frame", &Component::frameSlot};
  HookList LateFrames{&Component::LateFrame, "Late", &Component::lateFrameSlot};
  void SetManualComponent(Component* component);  // The one whose Started and Frame somebody else calls.
  int TreeOrder(const Object& object);

private:
  class Batch;  // Components collected before a hook can change the tree.

  void SetDying(Object& tree, bool isDying);
  void SetActive(Object& tree, Batch& changed);
  void SetEnabled(Component& component, bool on);
  void NotifyParentChanged(Object& tree);
  bool RunEndHooks(Object& object);
  void MarkDestroyed(Object& object);
  void Detach(Object& object);
  static void CountChange(Object* tree);
  void AssignRanks(const std::vector<Object*>& objects, int& next);

  std::vector<Component*> starting;
  std::vector<Component*> batches;
  std::vector<Ref<Object>> markedObjects;
  std::vector<Ref<Component>> markedComponents;
  std::vector<Object*> destroyedObjects;
  std::vector<Component*> destroyedComponents;
  Component* manualComponent = nullptr;
  bool isRanked = false;
};

}  // namespace Engine
