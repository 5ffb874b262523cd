/*
 * Adds, moves, activates and destroys the objects and components of the scene, and calls the
 * components' hooks along the way. A change first updates the flags of the whole tree and only
 * then runs hooks, from a snapshot, because hooks may change the tree again. Enabling a component
 * puts it into the lists that run each frame and, the first time, into the queue for Started.
 * Destruction goes in stages: objects are marked, then their end hooks run and they leave the
 * tree, and FreeDestroyed finally deletes them. Until then, raw pointers in snapshots and queues
 * stay valid.
 */
#include "engine/core/lifecycle.h"

#include <algorithm>

#include "engine/core/world.h"
#include "engine/system/log.h"

namespace Engine {

namespace {

// The only instance. The destructor clears it last, so that hooks that run during the destruction
// can still call Current.
Lifecycle* current = nullptr;
// Numbers components in the order of their creation. The hook lists are sorted by this number.
int64_t createdCount = 0;

void CallHook(Component& component, std::string_view name, void (Component::*hook)()) {
  // The description is passed as a function, so its text is built only if RunGuarded asks for it.
  RunGuarded([&] { return component.Describe() + "." + std::string(name); }, [&] { (component.*hook)(); });
}

// Notifies the parent's components that its children have changed. No-op for null, which stands for the root of the
// scene.
void NotifyChildrenChanged(Object* parent) {
  if (parent && parent->HasListener(Hook::ChildrenChanged))
    parent->Notify(Hook::ChildrenChanged, &Component::ChildrenChanged);
}

void SetListed(HookList& list, Component& component, bool isListed) {
  if (isListed) list.Add(component);
  else list.Remove(component);
}

}  // namespace

// `slot` points to the field of Component that holds its index in this list, or a negative number
// if it isn't listed. This lets Remove work without a search. The component must not be in the
// list yet.
void HookList::Add(Component& component) {
  component.*slot = int(components.size());
  if (!components.empty()) {
    const Component* last = components.back();
    bool staysSorted = last && last->order < component.order;
    if (!staysSorted) isCompact = false;  // Makes Compact sort the list before the next Run.
  }
  components.push_back(&component);
}

void HookList::Remove(Component& component) {
  if (component.*slot < 0) return;
  // Leaves a gap instead of erasing the entry, because Run may be looping over the list and the
  // other components' slots must stay correct.
  components[size_t(component.*slot)] = nullptr;
  component.*slot = -1;
  isCompact = false;
}

// Closes the gaps left by removed components, and sorts the remaining ones.
void HookList::Compact() {
  if (isCompact) return;
  std::erase(components, nullptr);
  std::ranges::sort(components, {}, &Component::order);
  for (size_t i = 0; i < components.size(); i++) components[i]->*slot = int(i);
  isCompact = true;
}

void HookList::Run() {
  Compact();
  // The end is fixed in advance, so components that are added by a hook wait for the next Run.
  // Access is by index because such an addition can reallocate the vector. An entry can become
  // null during the loop, and a component isn't run before its Started hook.
  for (size_t i = 0, end = components.size(); i < end; i++) {
    Component* component = components[i];
    if (component && !component->isStartPending) CallHook(*component, name, hook);
  }
}

// A snapshot of components, taken before hooks can change the tree. All batches share one vector, so that activating a
// tree doesn't allocate memory. Hooks may create nested batches, which are always at the end of the vector.
class Lifecycle::Batch {
public:
  explicit Batch(Lifecycle& lifecycle) : list(lifecycle.batchedComponents), begin(list.size()) {}
  // Cuts off this batch's part of the shared vector. Batches must therefore end in the reverse
  // order of their creation, and nothing may be added to a batch while a nested one exists.
  ~Batch() { list.resize(begin); }
  void Add(Component* component) { list.push_back(component); }
  template <class Visit>
  void ForEach(const Visit& visit) {
    // Uses indices because a nested batch can reallocate the vector. A hook may destroy components
    // that come later in the batch; their memory still exists, so the flag can be read.
    for (size_t i = begin, end = list.size(); i < end; i++) {
      if (!list[i]->isDestroyed) visit(*list[i]);
    }
  }

private:
  std::vector<Component*>& list;
  size_t begin;
};

Lifecycle::Lifecycle() {
  if (current) throw Error("there is a World already");
  current = this;
}

Lifecycle::~Lifecycle() {
  DestroyRoots(/*includeKept*/ true);
  FreeDestroyed();
  current = nullptr;
}

Lifecycle& Lifecycle::Current() {
  if (!current) throw Error("there is no World yet");
  return *current;
}

Object* Lifecycle::ResolveParent(const Ref<Object>& parent) {
  // An expired reference isn't the same as null. Null means the root of the scene, and without
  // this check the object would silently end up there.
  if (parent.IsExpired()) throw Error("can't add an object to a parent that has been destroyed");
  return parent.Get();
}

Object* Lifecycle::MakeObject(std::string name, Object* parent) {
  auto* object = new Object(std::move(name), parent && parent->isTemplate);
  // Children of a template are only linked to it. They get no hooks and no place in the tree
  // order.
  if (object->isTemplate) {
    object->parent = parent;
    parent->children.push_back(object);
  } else {
    AddToScene({object}, parent);
  }
  return object;
}

// Links all trees before the first hook runs, then calls Created on all new components, and only
// then enables them. Parents come before their children. UpdateActivity ignores components whose
// wasCreated is still false, so a Created hook that activates something can't enable a component
// too early.
void Lifecycle::AddToScene(const std::vector<Object*>& trees, Object* parent) {
  Batch newComponents(*this);
  auto collect = [&](auto& self, Object& object) -> void {
    object.isActive = object.isActiveSelf && (!object.parent || object.parent->isActive);
    for (Component* component : object.components) newComponents.Add(component);
    for (Object* child : object.children) self(self, *child);
  };
  for (Object* tree : trees) {
    tree->parent = parent;
    Siblings(*tree).push_back(tree);
    collect(collect, *tree);
    if (parent && parent->isDying) SetDying(*tree, true);
  }
  IncrementChangeCounts(parent);
  isRanked = false;  // TreeOrder has to renumber the objects.
  newComponents.ForEach([](Component& component) {
    component.wasCreated = true;
    if (component.type->Has(Hook::Created)) CallHook(component, "Created", &Component::Created);
  });
  newComponents.ForEach([&](Component& component) { UpdateActivity(component); });
  NotifyChildrenChanged(parent);
}

// The result depends on the object's current parent, so set `parent` before adding the object to
// the list, and remove the object before changing `parent`.
std::vector<Object*>& Lifecycle::Siblings(const Object& object) {
  return object.parent ? object.parent->children : Roots;
}

void Lifecycle::Detach(Object& object) {
  std::erase(Siblings(object), &object);
  IncrementChangeCounts(object.parent);
}

// Counts up on the whole path to the root, so that a change deep in the tree is noticeable at each
// ancestor.
void Lifecycle::IncrementChangeCounts(Object* object) {
  for (; object; object = object->parent) object->changeCount++;
}

void Lifecycle::Move(Object& object, Object* newParent) {
  if (object.isBeingDestroyed) throw Error("can't move " + object.Path() + ": it is being destroyed");
  if (newParent && newParent->isTemplate != object.isTemplate)
    throw Error("can't move " + object.Path() + " between a template and the scene");
  Object* oldParent = object.parent;
  bool isKept = object.IsKept();  // Read this before the move, because it depends on the root of the tree.
  Detach(object);
  object.parent = newParent;
  // Store it in the object itself, as its new root may have a different setting.
  object.isKept = isKept;
  Siblings(object).push_back(&object);
  IncrementChangeCounts(newParent);
  isRanked = false;  // TreeOrder has to renumber the objects.
  object.InvalidateWorld();
  if (object.isTemplate) return;

  // An object that was marked itself stays dying wherever it goes. One that was dying only because
  // of its old parent recovers under a living one.
  bool isDying = object.isMarkedForDestruction || (newParent && newParent->isDying);
  if (isDying != object.isDying) SetDying(object, isDying);
  UpdateActivity(object);
  NotifyParentChanged(object);
  NotifyChildrenChanged(oldParent);
  NotifyChildrenChanged(newParent);
}

void Lifecycle::NotifyParentChanged(Object& tree) {
  if (tree.HasListener(Hook::ParentChanged)) tree.Notify(Hook::ParentChanged, &Component::ParentChanged);
  for (size_t i = 0; i < tree.children.size(); i++) NotifyParentChanged(*tree.children[i]);
}

// Moves the object to the position `index` among the siblings that aren't marked. For A, X, B, C
// with X marked, moving C to index 1 passes A, skips X and stops at B, which gives A, X, C, B. An
// index that is too large puts the object at the end.
void Lifecycle::Reorder(Object& object, int index) {
  std::vector<Object*>& siblings = Siblings(object);
  auto found = std::ranges::find(siblings, &object);
  size_t oldIndex = size_t(found - siblings.begin());
  siblings.erase(found);
  size_t newIndex = 0;
  while (newIndex < siblings.size()) {
    // Objects that will be destroyed at the end of the frame don't count.
    bool isCounted = !siblings[newIndex]->isMarkedForDestruction;
    if (isCounted && index <= 0) break;
    if (isCounted) index--;
    newIndex++;
  }
  siblings.insert(siblings.begin() + std::ptrdiff_t(newIndex), &object);
  if (newIndex == oldIndex) return;
  IncrementChangeCounts(object.parent);
  isRanked = false;  // TreeOrder has to renumber the objects.
  NotifyChildrenChanged(object.parent);
}

void Lifecycle::UpdateActivity(Object& tree) {
  bool isActive = tree.isActiveSelf && (!tree.parent || tree.parent->isActive);
  if (isActive == tree.isActive || tree.isTemplate) return;
  Batch changedComponents(*this);
  UpdateIsActive(tree, changedComponents);
  IncrementChangeCounts(tree.parent);
  if (isActive) isRanked = false;  // Inactive objects aren't numbered, so TreeOrder has to renumber the objects.
  // Each component is checked against the current flags, not those at the start. If an earlier
  // hook has reverted the change, nothing happens twice.
  changedComponents.ForEach([&](Component& component) {
    UpdateActivity(component);
    if (component.taskCount > 0 && !component.owner->isActive)
      World::Current().Tasks.EndTasksOf(component, /*onlyIfEndsWhenInactive*/ true);
  });
  NotifyChildrenChanged(tree.parent);
}

void Lifecycle::UpdateIsActive(Object& tree, Batch& changedComponents) {
  bool isActive = tree.isActiveSelf && (!tree.parent || tree.parent->isActive);
  // Ends the recursion where nothing changes. For example, a child that is switched off itself
  // stays inactive when its parent is activated, and so do its descendants.
  if (isActive == tree.isActive) return;
  tree.isActive = isActive;
  tree.changeCount++;
  if (!isActive) tree.hideCount++;
  for (Component* component : tree.components) changedComponents.Add(component);
  for (Object* child : tree.children) UpdateIsActive(*child, changedComponents);
}

void Lifecycle::UpdateActivity(Component& component) {
  const Object& owner = *component.owner;
  bool isEnabled = component.isEnabled && component.wasCreated && owner.isActive && !owner.isBeingDestroyed &&
                   !component.isDestroyed;
  if (isEnabled != component.isEnabledInScene && !owner.isTemplate) SetEnabledInScene(component, isEnabled);
}

void Lifecycle::SetEnabledInScene(Component& component, bool isEnabled) {
  const ComponentClass& type = *component.type;
  // Set before the hooks run, so that a nested UpdateActivity from a hook compares with the new
  // state.
  component.isEnabledInScene = isEnabled;
  if (&component != manualComponent) {  // The world calls its Started and Frame itself.
    if (type.Has(Hook::Frame)) SetListed(Frames, component, isEnabled);
    if (type.Has(Hook::Started) && !component.wasStarted) {
      // Disabling only clears the flag and leaves the entry in the queue. If the component is
      // enabled again before RunStartHooks, it is queued twice, but the first entry clears the
      // flag and the second is skipped.
      component.isStartPending = isEnabled;
      if (isEnabled) componentsToStart.push_back(&component);
    }
  }
  if (type.Has(Hook::LateFrame)) SetListed(LateFrames, component, isEnabled);
  if (isEnabled && type.Has(Hook::Enabled)) CallHook(component, "Enabled", &Component::Enabled);
  if (!isEnabled && type.Has(Hook::Disabled)) CallHook(component, "Disabled", &Component::Disabled);
}

// The component may have been enabled already, so undo what SetEnabledInScene did for its Frame
// and Started hooks. LateFrame, Enabled and Disabled still work as usual.
void Lifecycle::SetManualComponent(Component* component) {
  manualComponent = component;
  if (component && component->frameSlot >= 0) Frames.Remove(*component);
  if (component) component->isStartPending = false;
}

void Lifecycle::RunStartHooks() {
  // The size is read again in each round, so components that are enabled by a Started hook are
  // started in the same call.
  for (size_t i = 0; i < componentsToStart.size(); i++) {
    Component& component = *componentsToStart[i];
    if (!component.isStartPending) continue;
    component.isStartPending = false;
    component.wasStarted = true;
    if (!component.IsDying()) CallHook(component, "Started", &Component::Started);
  }
  componentsToStart.clear();
}

void Lifecycle::MarkForDestroy(Object& object) {
  if (object.isMarkedForDestruction || object.isDestroyed) return;
  object.isMarkedForDestruction = true;
  IncrementChangeCounts(object.parent);
  if (!object.isDying) SetDying(object, true);
  markedObjects.push_back(&object);
  NotifyChildrenChanged(object.parent);
}

// Skips children that are marked themselves. They are dying already and must stay so if this tree
// is moved to a living parent.
void Lifecycle::SetDying(Object& tree, bool isDying) {
  tree.isDying = isDying;
  tree.changeCount++;
  for (Object* child : tree.children) {
    if (!child->isMarkedForDestruction) SetDying(*child, isDying);
  }
}

void Lifecycle::DestroyNow(Object& object) {
  if (object.isDestroyed || object.isBeingDestroyed) return;
  // Stops after a round that found nothing new. The limit of 10 prevents an endless loop if hooks
  // keep adding components.
  for (int round = 0; round < 10 && RunEndHooks(object); round++) {
    // Repeated because hooks can add more objects and components, which also have to be destroyed.
  }
  if (object.isDestroyed) return;  // A hook destroyed the object's parent, and the object with it.
  Object* parent = object.parent;
  Detach(object);
  MarkDestroyed(object);
  if (parent && !parent->isBeingDestroyed) NotifyChildrenChanged(parent);
}

// Calls the Disabled and Destroyed hooks on the object and its descendants. Returns false if there was nothing to do.
bool Lifecycle::RunEndHooks(Object& object) {
  bool didSomething = !std::exchange(object.isBeingDestroyed, true);
  Batch endingComponents(*this);
  for (Component* component : object.components) {
    if (component->wasCreated) endingComponents.Add(component);
  }
  endingComponents.ForEach([&](Component& component) {
    if (component.isEnabledInScene) SetEnabledInScene(component, false);
  });
  endingComponents.ForEach([&](Component& component) {
    didSomething = true;
    component.wasCreated = false;
    if (component.type->Has(Hook::Destroyed)) CallHook(component, "Destroyed", &Component::Destroyed);
  });
  for (size_t i = 0; i < object.children.size(); i++) didSomething |= RunEndHooks(*object.children[i]);
  return didSomething;
}

void Lifecycle::MarkDestroyed(Object& object) {
  object.isDestroyed = true;
  for (Component* component : object.components) {
    // DestroyNow will add it to destroyedComponents itself. A second entry would delete it twice.
    if (component->isDestroyed) continue;  // Already being destroyed: this call was caused by one of its own hooks.
    component->isDestroyed = true;
    Frames.Remove(*component);
    LateFrames.Remove(*component);
    component->isStartPending = false;
    if (component->taskCount > 0) World::Current().Tasks.EndTasksOf(*component, /*onlyIfEndsWhenInactive*/ false);
    component->InvalidateRefs();
    destroyedComponents.push_back(component);
  }
  for (Object* child : object.children) MarkDestroyed(*child);
  object.InvalidateRefs();
  destroyedObjects.push_back(&object);
}

// Creates and links a component without calling hooks, so the caller has to take care of Created
// and of enabling it.
Component* Lifecycle::MakeComponent(Object& object, const ComponentClass& type) {
  if (!type.Make) throw Error("can't create a " + type.Name + ": the class has no default constructor");
  Component* component = type.Make().release();
  component->owner = &object;
  component->type = &type;
  component->order = ++createdCount;
  object.components.push_back(component);
  object.hooks |= type.Hooks;
  return component;
}

Component* Lifecycle::AddComponent(Object& object, const ComponentClass& type) {
  if (object.isDestroyed) throw Error("can't add a " + type.Name + " to " + object.Name + ", which has been destroyed");
  Component* component = MakeComponent(object, type);
  if (object.isTemplate) return component;
  component->wasCreated = true;
  if (type.Has(Hook::Created)) CallHook(*component, "Created", &Component::Created);
  // The Created hook may have destroyed the component. Its memory is still there, so the flag can
  // be read.
  if (!component->isDestroyed) UpdateActivity(*component);
  return component;
}

void Lifecycle::MarkForDestroy(Component& component) {
  if (component.isMarkedForDestruction || component.isDestroyed) return;
  component.isMarkedForDestruction = true;
  markedComponents.push_back(&component);
}

// Sets isDestroyed first, so that a hook that destroys the component again has no effect. The
// owner's hook flags are rebuilt from the remaining components, because another one may use the
// same hook.
void Lifecycle::DestroyNow(Component& component) {
  if (component.isDestroyed) return;
  Object& owner = *component.owner;
  component.isDestroyed = true;
  if (component.isEnabledInScene) SetEnabledInScene(component, false);
  if (component.wasCreated && component.type->Has(Hook::Destroyed))
    CallHook(component, "Destroyed", &Component::Destroyed);
  if (component.taskCount > 0) World::Current().Tasks.EndTasksOf(component, /*onlyIfEndsWhenInactive*/ false);
  std::erase(owner.components, &component);
  // Keep only the hooks of the remaining components.
  owner.hooks = 0;
  for (Component* other : owner.components) owner.hooks |= other->type->Hooks;
  component.InvalidateRefs();
  destroyedComponents.push_back(&component);
}

// Takes over both lists before working through them, since hooks can mark more objects, which the
// next round handles. References that have expired, for example because the parent was destroyed
// first, are skipped.
void Lifecycle::DestroyMarked() {
  while (!markedObjects.empty() || !markedComponents.empty()) {
    std::vector<Ref<Object>> objectsToDestroy;
    std::vector<Ref<Component>> componentsToDestroy;
    objectsToDestroy.swap(markedObjects);
    componentsToDestroy.swap(markedComponents);
    for (Ref<Component>& component : componentsToDestroy) {
      if (component) DestroyNow(*component);
    }
    for (Ref<Object>& object : objectsToDestroy) {
      if (object) DestroyNow(*object);
    }
  }
}

// Must not run inside a hook, because batches and callers further up may still hold pointers to
// destroyed components. The start queue also holds raw pointers, so it is cleaned before the
// deletion.
void Lifecycle::FreeDestroyed() {
  if (destroyedObjects.empty() && destroyedComponents.empty()) return;
  std::erase_if(componentsToStart, [](Component* component) { return component->isDestroyed; });
  for (Component* component : destroyedComponents) delete component;
  for (Object* object : destroyedObjects) delete object;
  destroyedComponents.clear();
  destroyedObjects.clear();
}

// Deletes the tree at once, without hooks and without removing components from the hook lists. It
// therefore only suits trees whose components were never enabled, such as templates.
void Lifecycle::DeleteTree(Object& tree) {
  for (Object* child : tree.children) DeleteTree(*child);
  for (Component* component : tree.components) delete component;
  delete &tree;
}

void Lifecycle::DestroyRoots(bool includeKept) {
  // A copy, because DestroyNow removes entries from Roots and its hooks can destroy further roots.
  std::vector<Ref<Object>> roots;
  for (Object* root : Roots) {
    if (includeKept || !root->isKept) roots.push_back(root);
  }
  for (Ref<Object>& root : roots) {
    if (root && !root->Parent()) DestroyNow(*root);  // A hook may have made it a child of another object.
  }
}

// Renumbers only when an order is requested after a change, so many changes in a row cost one
// pass. The rank of an inactive object is out of date.
int Lifecycle::TreeOrder(const Object& object) {
  if (!std::exchange(isRanked, true)) {
    int nextRank = 0;
    AssignRanks(Roots, nextRank);
  }
  return object.rank;
}

// Numbers a parent before its children and those before its next sibling. If A has the children B
// and C and is followed by D, they get 0, 1, 2 and 3; if B is inactive, C gets 1 and D gets 2.
void Lifecycle::AssignRanks(const std::vector<Object*>& objects, int& nextRank) {
  for (Object* object : objects) {
    if (!object->isActive) continue;  // Inactive objects, most of which are in pools, aren't drawn and need no rank.
    object->rank = nextRank++;
    AssignRanks(object->children, nextRank);
  }
}

}  // namespace Engine
