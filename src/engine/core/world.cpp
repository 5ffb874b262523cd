/*
 * Drives the game frame by frame and searches the scene tree. RunFrame advances the clocks and
 * input first, because the code it then calls depends on them, and leaves destroying objects and
 * changing scenes to the end. Requests such as LoadScene only store a value for that point.
 * Notifications and searches walk lists of references, not the tree's own lists. Other code
 * reaches the instance through Current, which works from the start of the constructor's body to
 * the end of the destructor's.
 */
#include "engine/core/world.h"

#include "engine/core/input.h"
#include "engine/core/lifecycle.h"
#include "engine/system/log.h"
#include "engine/system/main_thread.h"

namespace Engine {

namespace {

World* current = nullptr;

void RaiseGuarded(const Event<>& event, const char* name) {
  if (event.HasListeners()) RunGuarded(name, event);
}

}  // namespace

World::World() : lifecycle(std::make_unique<Lifecycle>()) {
  current = this;
  // Time and Input exist outside the World, so values from an earlier one have to be cleared.
  Time = {};
  Input = {};
  RegisterAnimations(*this);
}

World::~World() {
  // Set first, so that a call to Quit during the destruction below returns at once. `current` is
  // cleared last, because code that runs during the destruction may still call Current.
  HasQuit = true;
  lifecycle->DestroyRoots(/*includeKept*/ true);
  lifecycle->DestroyMarked();
  lifecycle->FreeDestroyed();
  current = nullptr;
}

World& World::Current() {
  if (!current) throw Error("there is no World yet");
  return *current;
}

void World::RunFrame(double step) {
  Time.Frame++;
  Time.UnscaledStep = float(step);
  // A capture rate replaces the real step with a fixed one for game time only. At a rate of 50 and
  // a scale of 0.5, Time.Step is 0.02 * 0.5 = 0.01, however long the frame really took.
  float gameStep = Time.CaptureRate > 0 ? 1.f / float(Time.CaptureRate) : Time.UnscaledStep;
  Time.Step = isPaused ? 0 : gameStep * Time.Scale;
  Time.UnscaledNow += step;
  Time.Now += double(Time.Step);
  Input.Sample();

  RunAppRoot();
  MainThread::RunPosted();
  RaiseGuarded(PointerEvents, "pointer events");
  RunGuarded("colliders", [&] { Pointer.RunFrame(); });
  lifecycle->RunStartHooks();
  Animations.Run();
  lifecycle->Frames.Run();
  RaiseGuarded(UpdateNetwork, "network");
  Tasks.RunFrame();
  lifecycle->RunStartHooks();  // For components that were created or enabled by the hooks and tasks above.
  Animations.PoseNewAnimators();
  lifecycle->LateFrames.Run();
  lifecycle->RunStartHooks();  // Ensures that Started runs before a component is first drawn.
  Animations.PoseNewAnimators();
  RaiseGuarded(Draw, "drawing");
  RaiseGuarded(AfterDraw, "visibility");
  Tasks.RunEndOfFrame();
  lifecycle->DestroyMarked();
  // The request is cleared before the scene changes, so a LoadScene call made during the change is
  // kept for the end of the next frame. FreeDestroyed comes afterwards to include the old scene's
  // objects.
  if (!requestedScene.empty()) ChangeScene(std::exchange(requestedScene, {}));
  lifecycle->FreeDestroyed();
}

// Calls the hooks of the component that has to run before all other game code, see SetAppRoot.
void World::RunAppRoot() {
  Component* root = appRoot.Get();
  if (!root || !root->IsEnabledInScene()) return;
  if (!hasRootStarted) {
    // Set before the call: if Started calls SetAppRoot, that resets the flag, and setting it
    // afterwards would skip the new root's Started.
    hasRootStarted = true;
    RunGuarded([&] { return root->Describe() + ".Started"; }, [&] { root->Started(); });
  }
  RunGuarded([&] { return root->Describe() + ".Frame"; }, [&] { root->Frame(); });
}

void World::SetAppRoot(Ref<Component> root) {
  appRoot = root;
  hasRootStarted = false;
  lifecycle->SetManualComponent(root.Get());
}

// A later request in the same frame replaces an earlier one.
void World::LoadScene(std::string name) { requestedScene = std::move(name); }

void World::ChangeScene(const std::string& name) {
  lifecycle->DestroyRoots(/*includeKept*/ false);
  lifecycle->DestroyMarked();
  // Changed between the two steps, so code that runs while the old objects are destroyed sees the
  // old name, and code that runs while the new scene is created sees the new one.
  SceneName = name;
  RunGuarded("scene " + name, [&] { Templates.CreateScene("Scenes/" + name); });
  RunGuarded("scene " + name, [&] { SceneLoaded(name); });
}

void World::Pause(bool shouldPause) {
  if (shouldPause == isPaused) return;
  isPaused = shouldPause;
  NotifyAll(Hook::Paused, [&](Object& object) { object.Notify(Hook::Paused, &Component::Paused, shouldPause); });
}

// Unlike Pause, this doesn't compare with an earlier value, so repeated calls notify the listeners
// again.
void World::Focus(bool hasFocus) {
  NotifyAll(Hook::FocusChanged,
            [&](Object& object) { object.Notify(Hook::FocusChanged, &Component::FocusChanged, hasFocus); });
}

void World::Quit() {
  // Sets the flag before notifying, so a Quitting hook that calls Quit again doesn't restart the
  // notifications.
  if (std::exchange(HasQuit, true)) return;
  NotifyAll(Hook::Quitting, [&](Object& object) { object.Notify(Hook::Quitting, &Component::Quitting); });
}

void World::NotifyAll(Hook hook, const std::function<void(Object&)>& notify) {
  // Collect the objects first, because `notify` can change the tree.
  std::vector<Ref<Object>> listeners;
  auto collect = [&](auto& self, const std::vector<Ref<Object>>& objects) -> void {
    for (const Ref<Object>& object : objects) {
      // Skips the descendants as well, because the recursion is further down.
      if (!object->IsActive()) continue;
      if (object->HasListener(hook)) listeners.push_back(object);
      self(self, object->Children());
    }
  };
  collect(collect, Roots());
  for (const Ref<Object>& object : listeners) {
    // An earlier listener may have destroyed this object since it was collected.
    if (object) notify(*object);
  }
}

std::vector<Ref<Object>> World::Roots() const {
  std::vector<Ref<Object>> roots;
  for (Object* root : lifecycle->Roots) {
    if (!root->IsDying()) roots.push_back(root);
  }
  return roots;
}

Ref<Object> World::FindWhere(Include include, const std::function<bool(const Object&)>& isMatch) const {
  auto search = [&](auto& self, const std::vector<Ref<Object>>& objects) -> Ref<Object> {
    for (const Ref<Object>& object : objects) {
      if (include == Include::ActiveOnly && !object->IsActive()) continue;
      // Tested before the children, so a parent wins over a matching descendant, and an earlier
      // sibling's whole branch comes before the next sibling.
      if (isMatch(*object)) return object;
      if (Ref<Object> found = self(self, object->Children())) return found;
    }
    return nullptr;
  };
  return search(search, Roots());
}

Ref<Object> World::Find(std::string_view name, Include include) const {
  return FindWhere(include, [&](const Object& object) { return object.Name == name; });
}

Ref<Object> World::FindTagged(std::string_view tag, Include include) const {
  return FindWhere(include, [&](const Object& object) { return object.Tag == tag; });
}

Ref<Object> World::FindPath(std::string_view path) const {
  if (path.starts_with('/')) path.remove_prefix(1);
  std::string_view rootName = path.substr(0, path.find('/'));
  for (const Ref<Object>& root : Roots()) {
    if (root->Name != rootName) continue;
    if (rootName.size() == path.size()) return root;
    // For "/Canvas/Panel", the root name is "Canvas" and the search continues with "Panel", from
    // index 7. If this root has no such descendant, the loop goes on to other roots with the same
    // name.
    if (Ref<Object> found = root->FindPath(path.substr(rootName.size() + 1))) return found;
  }
  return nullptr;
}

void World::Send(std::string_view object, std::string_view operation, const std::string& text) {
  // Finds only the first active object with this name. If that one doesn't handle the operation,
  // others with the same name aren't tried.
  Ref<Object> receiver = Find(object);
  if (!receiver || !receiver->Call({.Call = std::string(operation), .Text = text})) {
    ReportProblem("there is no active object " + std::string(object) + " that handles " + std::string(operation));
  }
}

void World::ReportProblem(const std::string& what) {
  // The set keeps each distinct text for as long as the World exists, so a message that contains a
  // changing number would be logged every time and make the set grow.
  if (reportedProblems.insert(what).second) Log(Severity::Error, what);
}

int World::TreeOrder(const Object& object) { return lifecycle->TreeOrder(object); }

}  // namespace Engine
