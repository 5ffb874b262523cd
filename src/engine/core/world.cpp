#include "engine/core/world.h"

#include "engine/core/input.h"
#include "engine/core/lifecycle.h"
#include "engine/system/log.h"
#include "engine/system/main_thread.h"

namespace Engine {

namespace {

World* current = nullptr;

void Join(const Event<>& part, const char* name) {
  if (part.IsHeard()) Guard(name, part);
}

}  // namespace

World::World() : life(std::make_unique<Lifecycle>()) {
  current = this;
  Time = {};
  Input = {};
  RegisterAnimations(*this);
}

World::~World() {
  HasQuit = true;
  life->Clear(true);
  life->DestroyMarked();
  life->FreeGone();
  current = nullptr;
}

World& World::Current() {
  if (!current) throw Error("there is no World yet");
  return *current;
}

void World::RunFrame(double step) {
  Time.Frame++;
  Time.UnscaledStep = float(step);
  Time.Step = isPaused ? 0 : (Time.CaptureRate > 0 ? 1.f / float(Time.CaptureRate) : Time.UnscaledStep) * Time.Scale;
  Time.UnscaledNow += step;
  Time.Now += double(Time.Step);
  Input.Sample();

  RunAppRoot();
  MainThread::RunPosted();
  Join(PointerEvents, "pointer events");
  Guard("colliders", [&] { Pointer.RunFrame(); });
  life->RunStarted();
  Animations.Run();
  life->Frames.Run();
  Join(Network, "network");
  Tasks.RunFrame();
  life->RunStarted();
  Animations.ShowNew();
  life->Lates.Run();
  life->RunStarted();  // Nothing is ever drawn unstarted.
  Animations.ShowNew();
  Join(Draw, "drawing");
  Join(Shown, "visibility");
  Tasks.RunEndOfFrame();
  life->DestroyMarked();
  if (!requestedScene.empty()) ChangeScene(std::exchange(requestedScene, {}));
  life->FreeGone();
}

void World::RunAppRoot() {
  Component* root = appRoot.Get();
  if (!root || !root->IsOn()) return;
  if (!hasRootStarted) {
    hasRootStarted = true;
    Guard([&] { return root->Describe() + ".Started"; }, [&] { root->Started(); });
  }
  Guard([&] { return root->Describe() + ".Frame"; }, [&] { root->Frame(); });
}

void World::SetAppRoot(Ref<Component> root) {
  appRoot = root;
  hasRootStarted = false;
  life->RunApart(root.Get());
}

void World::LoadScene(std::string name) { requestedScene = std::move(name); }

void World::ChangeScene(const std::string& name) {
  life->Clear(false);
  life->DestroyMarked();
  SceneName = name;
  Guard("scene " + name, [&] { Templates.BeginScene("Scenes/" + name); });
  Guard("scene " + name, [&] { SceneLoaded(name); });
}

void World::Pause(bool pause) {
  if (pause == isPaused) return;
  isPaused = pause;
  TellAll(Hook::Paused, [&](Object& object) { object.Tell(Hook::Paused, &Component::Paused, pause); });
}

void World::Focus(bool hasFocus) {
  TellAll(Hook::Focused, [&](Object& object) { object.Tell(Hook::Focused, &Component::Focused, hasFocus); });
}

void World::Quit() {
  if (std::exchange(HasQuit, true)) return;
  TellAll(Hook::Quitting, [&](Object& object) { object.Tell(Hook::Quitting, &Component::Quitting); });
}

void World::TellAll(Hook hook, const std::function<void(Object&)>& tell) {
  std::vector<Ref<Object>> listeners;
  auto collect = [&](auto& self, const std::vector<Ref<Object>>& objects) -> void {
    for (const Ref<Object>& object : objects) {
      if (!object->IsActive()) continue;
      if (object->Hears(hook)) listeners.push_back(object);
      self(self, object->Children());
    }
  };
  collect(collect, Roots());
  for (const Ref<Object>& object : listeners) {
    if (object) tell(*object);
  }
}

std::vector<Ref<Object>> World::Roots() const {
  std::vector<Ref<Object>> roots;
  for (Object* root : life->Roots) {
    if (!root->IsDying()) roots.push_back(root);
  }
  return roots;
}

Ref<Object> World::FindWhere(Look look, const std::function<bool(const Object&)>& fits) const {
  auto search = [&](auto& self, const std::vector<Ref<Object>>& objects) -> Ref<Object> {
    for (const Ref<Object>& object : objects) {
      if (look == Look::AtActive && !object->IsActive()) continue;
      if (fits(*object)) return object;
      if (Ref<Object> found = self(self, object->Children())) return found;
    }
    return nullptr;
  };
  return search(search, Roots());
}

Ref<Object> World::Find(std::string_view name, Look look) const {
  return FindWhere(look, [&](const Object& object) { return object.Name == name; });
}

Ref<Object> World::FindTagged(std::string_view tag, Look look) const {
  return FindWhere(look, [&](const Object& object) { return object.Tag == tag; });
}

Ref<Object> World::FindPath(std::string_view path) const {
  if (path.starts_with('/')) path.remove_prefix(1);
  std::string_view first = path.substr(0, path.find('/'));
  for (const Ref<Object>& root : Roots()) {
    if (root->Name != first) continue;
    if (first.size() == path.size()) return root;
    if (Ref<Object> found = root->FindPath(path.substr(first.size() + 1))) return found;
  }
  return nullptr;
}

void World::Send(std::string_view object, std::string_view operation, const std::string& text) {
  Ref<Object> receiver = Find(object);
  if (!receiver || !receiver->Call({.Call = std::string(operation), .Text = text})) {
    Complain("nobody called " + std::string(object) + " takes " + std::string(operation));
  }
}

void World::Complain(const std::string& what) {
  if (complaints.insert(what).second) Log(Severity::Error, what);
}

int World::Rank(const Object& object) { return life->Rank(object); }

}  // namespace Engine
