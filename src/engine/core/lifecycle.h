#pragma once

#include <vector>

#include "engine/core/object.h"

namespace Engine {

// The enabled components that override a particular per-frame hook, in order of creation.
class HookList {
public:
  HookList(void (Component::*hook)(), std::string_view name, int Component::*slot)
      : hook(hook), name(name), slot(slot) {}
  void Add(Component& component);
  void Remove(Component& component);
  void Run();  // Components that are added during the run are first called in the next frame.

private:
  void Compact();
  void (Component::*hook)();
  std::string_view name;
  int Component::*slot;
  std::vector<Component*> components;  // Contains null for removed components until Compact is called.
  bool isCompact = true;
};

// The implementation behind Object and Component: creates and destroys them, keeps track of which are active, and calls
// their hooks.
class Lifecycle {
public:
  Lifecycle();
  ~Lifecycle();
  static Lifecycle& Current();  // Throws if there is no World yet.

  // Objects.

  // Returns the object that `parent` refers to. Null stands for the root of the scene. Throws if the parent has been
  // destroyed.
  static Object* ResolveParent(const Ref<Object>& parent);
  Object* MakeObject(std::string name, Object* parent);
  // Adds new objects, with all their descendants, as children of `parent`, or at the root of the scene if it is null.
  // Then calls Created on their components, and Enabled on those that are active.
  void AddToScene(const std::vector<Object*>& trees, Object* parent);
  void Move(Object& object, Object* newParent);
  void Reorder(Object& object, int index);
  std::vector<Object*>& Siblings(const Object& object);
  void UpdateActivity(Object& tree);
  void MarkForDestroy(Object& object);  // The object will be destroyed at the end of the frame.
  void DestroyNow(Object& object);

  // Components.
  static Component* MakeComponent(Object& object, const ComponentClass& type);  // Calls no hooks.
  Component* AddComponent(Object& object, const ComponentClass& type);
  void UpdateActivity(Component& component);
  void MarkForDestroy(Component& component);
  void DestroyNow(Component& component);

  // Steps of World::RunFrame, and cleanup.
  void RunStartHooks();
  void DestroyMarked();
  void FreeDestroyed();
  void DestroyRoots(bool includeKept);
  static void DeleteTree(Object& tree);  // Deletes objects that were never part of the scene.

  std::vector<Object*> Roots;
  HookList Frames{&Component::Frame, "Frame", &Component::frameSlot};
  HookList LateFrames{&Component::LateFrame, "LateFrame", &Component::lateFrameSlot};
  // Excludes a component from the automatic calls to Started and Frame, because World calls them itself.
  void SetManualComponent(Component* component);
  int TreeOrder(const Object& object);

private:
  class Batch;

  void SetDying(Object& tree, bool isDying);
  void UpdateIsActive(Object& tree, Batch& changedComponents);
  void SetEnabledInScene(Component& component, bool isEnabled);
  void NotifyParentChanged(Object& tree);
  bool RunEndHooks(Object& object);
  void MarkDestroyed(Object& object);
  void Detach(Object& object);
  static void IncrementChangeCounts(Object* object);  // Increments the ChangeCount of the object and its ancestors.
  void AssignRanks(const std::vector<Object*>& objects, int& nextRank);

  std::vector<Component*> componentsToStart;
  std::vector<Component*> batchedComponents;
  std::vector<Ref<Object>> markedObjects;
  std::vector<Ref<Component>> markedComponents;
  std::vector<Object*> destroyedObjects;
  std::vector<Component*> destroyedComponents;
  Component* manualComponent = nullptr;
  bool isRanked = false;
};

}  // namespace Engine
