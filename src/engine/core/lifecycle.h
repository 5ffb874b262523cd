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
  void Tidy();
  void (Component::*hook)();
  std::string_view name;
  int Component::*slot;
  std::vector<Component*> components;  // With gaps, which Tidy closes.
  bool isTidy = true;
};

// Who exists, who is on, and who has to hear about it: the rules behind Object and Component.
class Lifecycle {
public:
  Lifecycle();
  ~Lifecycle();
  static Lifecycle& The();  // An error before there is a World.

  // Objects.
  static Object* Parent(const Ref<Object>& parent);  // Null is the root of the scene; one that is gone is an error.
  Object* Make(std::string name, Object* parent);
  // Hangs new ones into the scene and runs their first hooks.
  void Begin(const std::vector<Object*>& trees, Object* parent);
  void Move(Object& object, Object* to);
  void Reorder(Object& object, int index);
  std::vector<Object*>& Siblings(const Object& object);
  void UpdateActivity(Object& tree);
  void Mark(Object& object);  // To be destroyed at the end of the frame.
  void End(Object& object);

  // Components.
  static Component* MakeComponent(Object& object, const ComponentClass& type);  // Without any hook.
  Component* Add(Object& object, const ComponentClass& type);
  void UpdateOn(Component& component);
  void Mark(Component& component);
  void End(Component& component);

  // Steps of the frame.
  void RunStarted();
  void DestroyMarked();
  void FreeGone();
  void Clear(bool alsoKept);
  static void Delete(Object& tree);  // One that never ran.

  std::vector<Object*> Roots;
  HookList Frames{&Component::Frame, "Frame", &Component::frameSlot};
  HookList Lates{&Component::Late, "Late", &Component::lateSlot};
  void RunApart(Component* component);  // The one whose Started and Frame somebody else calls.
  int Rank(const Object& object);

private:
  class Batch;  // Components collected before a hook can change the tree.

  void SetDying(Object& tree, bool isDying);
  void SetActive(Object& tree, Batch& changed);
  void Turn(Component& component, bool on);
  void TellParentChanged(Object& tree);
  bool EndHooks(Object& object);
  void Bury(Object& object);
  void Detach(Object& object);
  static void Changed(Object* tree);
  void RankBelow(const std::vector<Object*>& objects, int& next);

  std::vector<Component*> starting;
  std::vector<Component*> batches;
  std::vector<Ref<Object>> markedObjects;
  std::vector<Ref<Component>> markedComponents;
  std::vector<Object*> goneObjects;
  std::vector<Component*> goneComponents;
  Component* apart = nullptr;
  bool isRanked = false;
};

}  // namespace Engine
