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

// The tutorial, as far as the screens below it need to know.
class ITutorial : public Tracked {
public:
  virtual ~ITutorial() = default;
  virtual bool IsTeaching() const = 0;                   // A lesson wants the player to do just one thing.
  virtual bool IsTutV3Finished() const { return true; }  // The first lessons are over.
  virtual bool IsTutorialPartFinished([[maybe_unused]] std::string_view id) const { return true; }
  virtual std::string GetActualTutorialStep() const { return {}; }  // Empty for none.
  virtual bool CanStartNextTutMission() const { return false; }     // The player starts with it, not in the lobby.
  virtual bool CanStartPortalTutorial() const { return false; }
  virtual void StartFlow(std::function<void()> onFinish) { onFinish(); }
  virtual void FinishTutorial() {}
  virtual void Reset() {}  // The player starts anew.
};

// The root of all screens: it owns their services, takes the game from one scene to the next, and knows which part of
// the screen the player is busy with.
class UiManager final : public Core::BehaviourGod {
public:
  static Ref<UiManager> Current();  // None before the game has made one.

  void Init(UiConfig config, const UiContext& services);  // Once. The services are the upper half of the context.
  void DoPostInit();                                      // After the boot: the lobby's frame.
  void OnAppRestart();                                    // All windows go at once.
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
  Ref<ITutorial> Tutorial;  // None until the boot has finished.
  Ref<ResourceLists> Resources;

  // Scenes. A request that comes while one is being loaded is dropped.
  void LoadScene(const std::string& scene, LoadSceneParam param = {});
  void RestorePreviousScene(std::function<void()> fallback, std::function<void()> onFinished = {});
  // Another scene's objects beside those of this one, without its UI, until they are unloaded or the scene changes.
  void LoadSceneAsync(std::string sceneName, std::function<void()> onFinished = {});
  Engine::Coroutine UnloadScene(std::string sceneName, std::function<void()> onFinished = {});
  const std::string& CurrentScene() const;
  bool IsChangingScene() const { return isLoading || pendingArrivals > 0; }
  const SceneState* CurrentSceneState = nullptr;  // Of the scene whose UI was entered last.
  ::Event<> OnPreloadScene;                       // Before the scene is left.
  ::Event<const std::string& /*scene*/, const std::any& /*data*/, bool /*withTransition*/> LevelSceneCalledAction;

  // What covers the screen meanwhile. No finger counts until it is gone.
  Engine::Coroutine ShowTransition(std::string mode);
  Engine::Coroutine HideTransition(bool skipFade);
  Engine::Coroutine FadeTransition(bool toDark);
  ::Event<> OnTransitionInFinished;
  ::Event<> OnTransitionOutFinished;

  // The screens that are alive: the lobby's frame and the scene's own UI.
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

  // Whether something lies where the player is busy: in the top window, else in the lobby's section, else in the
  // scene's UI. The back key and the tutorial ask.
  bool IsComponentActive(const Ref<Engine::Object>& object, bool ignoreTutorial = false) const;

  int GetPixelDragThreshold() const;
  void SetPixelDragThreshold(int threshold);
  void EnableEventSystem(bool enable);
  static Ref<Engine::Canvas> InsertCanvas(Engine::Object& object);  // It is drawn and touched apart from the rest.

  void ShowLanguage(const std::string& locale);  // All texts, tooltips and screens anew, hidden ones too.

  ::Event<> OnTimerTick;  // Once a second of game time, for countdowns.

  void Created() override;
  void Destroyed() override;
  void Frame() override;

private:
  const SceneState* FindState(std::string_view scene) const;
  void OnSceneReady(const std::string& scene);
  Engine::Coroutine SwitchScene(std::string scene, LoadSceneParam param);
  Engine::Coroutine EnterScene(std::string scene);
  Engine::Coroutine Enter(const SceneState* state);
  Engine::Coroutine Leave(const SceneState* state);
  void EndSceneUi(std::string_view name);
  void PressBack();
  bool IsBusy() const;

  Ref<Engine::EventSystem> eventSystem;
  std::vector<Ref<Controller>> controllers;
  Ref<Comp::TransitionBackground> transition;
  LoadSceneParam loading;
  std::string nextScene;  // The scene after "Loading".
  bool isLoading = false;
  int pendingArrivals = 0;  // Under way.
  bool isInitialized = false;
  double nextTick = 0;
};

}  // namespace Lib::Ui
