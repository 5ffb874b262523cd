#pragma once

#include <functional>
#include <memory>
#include <string>
#include <unordered_set>
#include <vector>

#include "base/event.h"
#include "engine/core/animator.h"
#include "engine/core/assets.h"
#include "engine/core/collider.h"
#include "engine/core/component_class.h"
#include "engine/core/frame_time.h"
#include "engine/core/object.h"
#include "engine/core/task.h"
#include "engine/core/templates.h"

namespace Engine {

class Lifecycle;

// Everything that lives in the running program, and the order in which a frame brings it on. There is one at a time.
class World {
public:
  World();
  ~World();
  static World& Current();

  ComponentRegistry Classes;
  Engine::Assets Assets;
  Engine::Templates Templates;
  TaskList Tasks;
  Picker Pointer;
  AnimatorList Animations;

  // One frame, `step` real seconds after the last one. The order:
  //   clocks and input are sampled, the app root's Frame, posted calls, pointer events (PointerEvents, then
  //   colliders), Started hooks, animations, Frame hooks, Network, routines with delayed calls and tweens, Started
  //   hooks of what is new, Late hooks, Draw, Shown, the end of the frame for those who wait for it, destroying, a
  //   new scene.
  void RunFrame(double step);
  Event<> PointerEvents;  // For the other parts of the engine, which join the frame here.
  Event<> UpdateNetwork;
  Event<> Draw;
  Event<> AfterDraw;

  // The one component whose Started and Frame precede all other game code. Set it in its Created.
  void SetAppRoot(Ref<Component> root);

  void LoadScene(std::string name);  // A request, carried out at the end of the frame.
  std::string SceneName;
  Event<const std::string& /*name*/> SceneLoaded;

  void Pause(bool isPaused);  // The program went to the background or came back.
  void Focus(bool hasFocus);
  void Quit();
  bool HasQuit = false;  // The host ends the program then.

  // Objects of all scenes, kept ones included, from top to bottom.
  std::vector<Ref<Object>> Roots() const;
  Ref<Object> Find(std::string_view name, Include look = Include::ActiveOnly) const;
  Ref<Object> FindTagged(std::string_view tag, Include look = Include::ActiveOnly) const;
  Ref<Object> FindPath(std::string_view path) const;  // "/Canvas/Panel", inactive ones too.
  template <class T>
  Ref<T> Get(Include look = Include::ActiveOnly) const {
    for (const Ref<Object>& root : Roots()) {
      if (Ref<T> found = root->FindInChildren<T>(look)) return found;
    }
    return nullptr;
  }
  template <class T>
  std::vector<Ref<T>> GetAll(Include look = Include::ActiveOnly) const {
    std::vector<Ref<T>> all;
    for (const Ref<Object>& root : Roots()) {
      for (const Ref<T>& found : root->FindAllInChildren<T>(look)) all.push_back(found);
    }
    return all;
  }

  // Calls an operation that a component of the named object lists as CALLABLE. For news from outside the game.
  void Send(std::string_view object, std::string_view operation, const std::string& text);

  // Logs what is missing somewhere, once for each text: an unknown trigger, a child that code expects.
  void ReportProblem(const std::string& what);

  // An active object's place when all are counted from top to bottom.
  int TreeOrder(const Object& object);

private:
  void RunAppRoot();
  void ChangeScene(const std::string& name);
  void NotifyAll(Hook hook, const std::function<void(Object&)>& tell);
  Ref<Object> FindWhere(Include look, const std::function<bool(const Object&)>& fits) const;

  std::unique_ptr<Lifecycle> lifecycle;
  Ref<Component> appRoot;
  bool hasRootStarted = false;
  bool isPaused = false;
  std::string requestedScene;
  std::unordered_set<std::string> reportedProblems;
};

}  // namespace Engine
