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

// Contains everything that exists in the running game, such as scene objects, assets, templates and tasks, and runs the
// frames. There is only one World at a time.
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

  // Runs one frame, `step` real seconds after the previous one, in this order:
  //
  // - update the clocks and the input
  // - the app root's Frame hook, then calls posted to the main thread
  // - PointerEvents, then touches on colliders
  // - Started hooks, animations, Frame hooks
  // - UpdateNetwork
  // - coroutines, delayed calls and tweens
  // - Started hooks of new components, LateFrame hooks
  // - Draw, AfterDraw
  // - coroutines that wait for the end of the frame
  // - destroy objects, change the scene
  void RunFrame(double step);
  Event<> PointerEvents;
  Event<> UpdateNetwork;
  Event<> Draw;
  Event<> AfterDraw;

  // Sets the component whose Started and Frame run before all other game code. Call this from its Created hook.
  void SetAppRoot(Ref<Component> root);

  void LoadScene(std::string name);  // The scene changes at the end of the frame.
  std::string SceneName;
  Event<const std::string& /*name*/> SceneLoaded;

  void Pause(bool isPaused);  // Called when the program goes to the background or comes back.
  void Focus(bool hasFocus);
  void Quit();
  bool HasQuit = false;  // If true, the host ends the program.

  // Search the whole scene depth first, including objects that were kept from earlier scenes.
  std::vector<Ref<Object>> Roots() const;
  Ref<Object> Find(std::string_view name, Include include = Include::ActiveOnly) const;
  Ref<Object> FindTagged(std::string_view tag, Include include = Include::ActiveOnly) const;
  Ref<Object> FindPath(std::string_view path) const;  // For example "/Canvas/Panel". Also finds inactive objects.
  template <class T>
  Ref<T> Get(Include include = Include::ActiveOnly) const {
    for (const Ref<Object>& root : Roots()) {
      if (Ref<T> found = root->FindInChildren<T>(include)) return found;
    }
    return nullptr;
  }
  template <class T>
  std::vector<Ref<T>> GetAll(Include include = Include::ActiveOnly) const {
    std::vector<Ref<T>> all;
    for (const Ref<Object>& root : Roots()) {
      for (const Ref<T>& found : root->FindAllInChildren<T>(include)) all.push_back(found);
    }
    return all;
  }

  // Calls an operation that a component of the named object lists as CALLABLE. For messages from outside the game, for
  // example from a store.
  void Send(std::string_view object, std::string_view operation, const std::string& text);

  // Logs a problem with the content, such as an unknown trigger or a missing child. Each message is logged only once.
  void ReportProblem(const std::string& what);

  // Returns the rank of an active object in the tree, in depth-first order. Used to sort objects.
  int TreeOrder(const Object& object);

private:
  void RunAppRoot();
  void ChangeScene(const std::string& name);
  void NotifyAll(Hook hook, const std::function<void(Object&)>& notify);
  Ref<Object> FindWhere(Include include, const std::function<bool(const Object&)>& isMatch) const;

  std::unique_ptr<Lifecycle> lifecycle;
  Ref<Component> appRoot;
  bool hasRootStarted = false;
  bool isPaused = false;
  std::string requestedScene;
  std::unordered_set<std::string> reportedProblems;
};

}  // namespace Engine
