#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "engine/canvas/event_system.h"
#include "engine/core/coroutine.h"
#include "ui/popover_manager.h"
#include "ui/popup_queue.h"
#include "ui/scene_canvas.h"
#include "ui/ui_factory.h"
#include "ui/ui_scene.h"
#include "ui/ui_state.h"

namespace Lib::Ui {

// The screens' interface to the tutorial, which they can't access directly because it is in a higher layer of the code.
class ITutorial : public Tracked {
public:
  virtual ~ITutorial() = default;
  // Returns whether a tutorial is running. Most tutorials block all input except the action they ask for.
  virtual bool IsLessonActive() const = 0;
  virtual bool IsTutV3Finished() const { return true; }  // Returns whether the first tutorial is over.
  virtual bool IsTutorialPartFinished([[maybe_unused]] std::string_view id) const { return true; }
  // Returns whether the tutorial will start as soon as the player reaches the screen where it takes place.
  virtual bool IsLessonPending([[maybe_unused]] std::string_view id) const { return false; }
  virtual std::string GetActualTutorialStep() const { return {}; }  // Empty if no tutorial is running.
  // Returns whether the player has to play another tutorial mission before the lobby opens.
  virtual bool CanStartNextTutMission() const { return false; }
  virtual bool CanStartPortalTutorial() const { return false; }
  virtual void StartFlow(std::function<void()> onFinish) { onFinish(); }
  virtual void FinishTutorial() {}
  virtual void Reset() {}  // Deletes the tutorial progress.
};

// The root of the UI. Provides the services for all screens, changes scenes, and determines which part of the screen is
// active.
class UiManager final : public Core::BehaviourGod {
public:
  static Ref<UiManager> Current();  // Null until the game has created it.

  // Call this once. The last three members of `services` are ignored: UiManager sets them itself.
  void Init(UiConfig config, const UiContext& services);
  void DoPostInit();    // Creates the lobby's frame. Call this near the end of startup.
  void OnAppRestart();  // Destroys all open windows immediately.
  using BehaviourGod::Init;

  UiConfig Config;
  UiContext Context;
  Evt::EventDispatcher EventDispatcher;
  Ui::WindowManager WindowManager{*this};
  Ui::PopupQueue PopupQueue{*this};
  Ui::PopoverManager PopoverManager{EventDispatcher};
  UiFactory Factory{Context};
  Ui::UiState UiState;
  Ref<Comp::SceneCanvas> SceneCanvas;
  Ref<ITutorial> Tutorial;  // Null during startup and wherever there is no tutorial, for example in the gallery.
  Ref<ResourceLists> Resources;

  // Scenes. LoadScene does nothing if another scene is already being loaded.
  void LoadScene(const std::string& scene, LoadSceneParam param = {});
  void RestorePreviousScene(std::function<void()> fallback, std::function<void()> onFinished = {});
  // Adds another scene's objects, but not its UI, to the current scene. They stay until UnloadScene is called or the
  // scene changes.
  void LoadSceneAsync(std::string sceneName, std::function<void()> onFinished = {});
  Engine::Coroutine UnloadScene(std::string sceneName, std::function<void()> onFinished = {});
  const std::string& CurrentScene() const;
  bool IsChangingScene() const { return isLoading || scenesBeingEntered > 0; }
  const SceneState* CurrentSceneState = nullptr;  // The state of the scene whose UI was created last.
  ::Event<> OnPreloadScene;                       // Sent before leaving the current scene.
  ::Event<const std::string& /*scene*/, const std::any& /*data*/, bool /*withTransition*/> LevelSceneCalledAction;

  // Transitions, which cover the screen while a scene loads. ShowTransition also blocks touch input, and HideTransition
  // unblocks it.
  Engine::Coroutine ShowTransition(std::string mode);
  Engine::Coroutine HideTransition(bool skipFade);
  Engine::Coroutine FadeTransition(bool toDark);
  ::Event<> OnTransitionInFinished;
  ::Event<> OnTransitionOutFinished;

  // The existing controllers: the lobby's frame and the scene's own UI.
  const std::vector<Ref<Controller>>& Controllers() const { return controllers; }
  Ref<Controller> GetController(std::string_view name) const;
  template <class T>
  Ref<T> GetController() const {
    for (const Ref<Controller>& controller : controllers) {
      if (T* found = controller ? Engine::Cast<T>(controller.Get()) : nullptr) return {found, controller.Get()};
    }
    return nullptr;
  }
  void ShowMainFrame(const std::string& section);
  void HideMainFrame();

  void ShowNetActionLoading(bool invisible, const std::string& owner = "", bool useDelay = false);
  void HideNetActionLoading(const std::string& owner = "");

  // Returns whether an object is part of the active screen: the top window, the current lobby section if no window is
  // open, or the scene's UI if there is no section either. During a tutorial or a request to the server, no screen is
  // active, unless `ignoreTutorial` is true.
  bool IsComponentActive(const Ref<Engine::Object>& object, bool ignoreTutorial = false) const;

  int GetPixelDragThreshold() const;
  void SetPixelDragThreshold(int threshold);
  void EnableEventSystem(bool enable);
  // Gives the object its own canvas, so that it has its own sorting order for drawing and touches.
  static Ref<Engine::Canvas> InsertCanvas(Engine::Object& object);

  void ShowLanguage(const std::string& locale);  // Updates all texts, tooltips and screens, including hidden ones.

  ::Event<> OnTimerTick;  // Sent once per second of game time, for countdowns.

  void Created() override;
  void Destroyed() override;
  void Frame() override;

private:
  const SceneState* FindState(std::string_view scene) const;
  void OnSceneReady(const std::string& scene);
  Engine::Coroutine SwitchScene(std::string scene, LoadSceneParam param);
  Engine::Coroutine EnterScene(std::string scene);
  Engine::Coroutine EnterState(const SceneState* state);
  Engine::Coroutine LeaveState(const SceneState* state);
  void DestroySceneUi(std::string_view name);
  void PressBack();
  bool IsBusy() const;

  Ref<Engine::EventSystem> eventSystem;
  std::vector<Ref<Controller>> controllers;
  Ref<Comp::TransitionBackground> transition;
  LoadSceneParam currentLoad;
  std::string nextScene;  // The scene to load after the "Loading" scene.
  bool isLoading = false;
  int scenesBeingEntered = 0;  // Number of scenes whose EnterScene hasn't finished yet.
  bool isInitialized = false;
  double nextTickTime = 0;
};

}  // namespace Lib::Ui
