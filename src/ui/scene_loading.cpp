// The part of UiManager that changes scenes.
#include <algorithm>

#include "engine/core/world.h"
#include "engine/system/log.h"
#include "res/resource_manager.h"
#include "res/sound_manager.h"
#include "ui/ui_manager.h"

namespace Lib::Ui {

using Engine::Coroutine;
using Engine::NextFrame;

const std::string& UiManager::CurrentScene() const { return Engine::World::Current().SceneName; }

// The result points into Config, and CurrentSceneState keeps it, so StateMachinesBehavs mustn't be
// modified while the UI runs. Null means that the scene has no entry. LeaveState and EnterState
// then do nothing.
const SceneState* UiManager::FindState(std::string_view scene) const {
  auto found = std::ranges::find(Config.StateMachinesBehavs, scene, &SceneState::StateName);
  return found == Config.StateMachinesBehavs.end() ? nullptr : &*found;
}

// A call during another load is dropped completely, including its data and OnFinished.
// OnSceneReady clears isLoading before EnterScene is done, so a new call can be accepted while the
// previous scene is still being set up. SwitchScene then waits.
void UiManager::LoadScene(const std::string& scene, LoadSceneParam param) {
  if (isLoading) return;
  LevelSceneCalledAction(scene, param.Data, param.UsedTransition.has_value());
  isLoading = true;
  constexpr bool overwrite = false;  // Data that was already stored for the scene takes precedence.
  if (param.Data.has_value()) Context.PersistentData->PushData(scene, param.Data, overwrite);
  Engine::Run(this, SwitchScene(scene, std::move(param)));
}

Coroutine UiManager::SwitchScene(std::string scene, LoadSceneParam param) {
  // Wait for the previous scene change to finish. Its transition may still be visible.
  if (scenesBeingEntered > 0) co_await Engine::Until([this] { return scenesBeingEntered == 0; });
  // Stored only after the wait, because the EnterScene that is still running reads currentLoad and
  // then empties it.
  currentLoad = std::move(param);
  if (currentLoad.UsedTransition) co_await ShowTransition(currentLoad.UsedTransition->Mode);
  OnPreloadScene();
  co_await LeaveState(FindState(CurrentScene()));
  const SceneState* targetState = FindState(scene);
  // Load the "Loading" scene before a large scene, to free memory. EnterScene then continues with `nextScene`.
  if (targetState && targetState->LoadingSceneFlag) {
    // While this is set, OnSceneReady leaves isLoading true, so no other LoadScene call can get in
    // between the two scenes.
    nextScene = scene;
    scene = "Loading";
  }
  Engine::World::Current().LoadScene(scene);
}

Coroutine UiManager::LeaveState(const SceneState* state) {
  if (!state) co_return;
  if (state->StopMusicOnLeave) {
    // StopMusic may call back at once, so the flag is checked before waiting. Capturing it by
    // reference works because this coroutine, which holds the flag, doesn't continue until it is
    // set.
    bool isSilent = false;
    Context.SoundManager->StopMusic(/*useFade*/ true, [&] { isSilent = true; });
    if (!isSilent) co_await Engine::Until([&] { return isSilent; });
  }
  if (!state->SceneUi.empty()) DestroySceneUi(state->SceneUi);
}

// Does nothing if there is no such scene UI. EnterState relies on this, since LeaveState has
// normally destroyed the old UI already.
void UiManager::DestroySceneUi(std::string_view name) {
  Ref<Controller> controller = GetController(name);
  auto* ui = dynamic_cast<UiSceneController*>(controller.Get());
  if (!ui) return;
  ui->LeaveScene();
  std::erase(controllers, controller);
  ui->Owner()->Destroy();
}

// Called when the engine has made `scene` the current scene.
void UiManager::OnSceneReady(const std::string& scene) {
  if (nextScene.empty()) isLoading = false;  // Otherwise another scene follows immediately.
  Engine::Run(this, EnterScene(scene));
}

namespace {

// Keeps a counter incremented while this object exists.
struct ScopedIncrement {
  int& Number;
  explicit ScopedIncrement(int& number) : Number(number) { Number++; }
  ~ScopedIncrement() { Number--; }
};

}  // namespace

Coroutine UiManager::EnterScene(std::string scene) {
  // A counter and not a flag, because the "Loading" scene can still be fading out its music when
  // the next scene enters, which makes it 2. The destructor also runs if EnterState throws.
  // Otherwise, the next SwitchScene would wait forever.
  ScopedIncrement entering(scenesBeingEntered);
  Evt::Event{Evt::Types::SceneLoaded, scene}.Send();
  co_await EnterState(FindState(scene));
  co_await NextFrame();
  // If `nextScene` is set, the current scene is "Loading", which only frees memory. Continue with the next one.
  if (!nextScene.empty()) {
    // The exchange empties `nextScene` before the load starts, so the next OnSceneReady treats
    // that scene as the final one. LeaveState gets `scene` and not CurrentScene(), which may
    // change with the load.
    Engine::World::Current().LoadScene(std::exchange(nextScene, {}));
    co_await LeaveState(FindState(scene));
    co_return;
  }

  // Must come after EnterState, which still reads MainFrameSection. Emptying currentLoad keeps
  // these options from being applied to a later scene.
  LoadSceneParam finishedLoad = std::exchange(currentLoad, {});
  if (finishedLoad.OpenWindow) {
    constexpr bool toDark = true;
    if (finishedLoad.UsedTransition) co_await FadeTransition(toDark);
    WindowManager.OpenWindow(finishedLoad.OpenWindow->Name, finishedLoad.OpenWindow->Param,
                             {.AddBg = finishedLoad.OpenWindow->AddBg});
  }
  // With ManualTransitionHide, other code has to call HideTransition, which also turns the event
  // system back on.
  if (finishedLoad.UsedTransition && !finishedLoad.ManualTransitionHide)
    co_await HideTransition(finishedLoad.UsedTransition->SkipFadeOnHide);
  if (finishedLoad.OnFinished) finishedLoad.OnFinished();
}

Coroutine UiManager::EnterState(const SceneState* state) {
  if (!state || state->SceneUi.empty()) co_return;
  // The old scene's UI still exists if a tool changed the scene without LoadScene.
  if (CurrentSceneState) DestroySceneUi(CurrentSceneState->SceneUi);
  CurrentSceneState = state;
  // LoadScene stored the data under the target scene's name, so it isn't taken out while "Loading"
  // is entered.
  std::any data = Context.PersistentData->PopAny(state->StateName);
  Ref<UiSceneController> ui;
  co_await Factory.CreateCoroutine<UiSceneController>([&ui](Ref<UiSceneController> createdUi) { ui = createdUi; },
                                                      state->SceneUi);
  if (!ui)
    throw Error("The scene " + state->StateName + " has no UI: there is no template \"" + state->SceneUi +
                "\" with a UiSceneController.");

  ui->InjectUiContext(&Context);
  controllers.push_back(ui);
  ui->View->SetParent(SceneCanvas->BottomPanel);
  // DestroyMainFrame wins if both flags are set. If neither is set, the frame stays as it is.
  if (state->DestroyMainFrame) HideMainFrame();
  else if (state->ShowMainFrame) Engine::RunGuarded("the lobby", [&] { ShowMainFrame(currentLoad.MainFrameSection); });
  if (eventSystem) eventSystem->IsMultiTouch = state->UseMultitouch;
  Engine::RunGuarded([&] { return "the UI of " + state->StateName; },
                     [&] {
                       if (data.has_value()) ui->Init(data);
                       else ui->Init();
                     });
  if (!state->MusicName.empty()) Context.SoundManager->PlayMusic(state->MusicName);
  Evt::Event{Evt::Types::UiSceneLoaded, state->StateName}.Send();
}

Coroutine UiManager::ShowTransition(std::string mode) {
  // Stays off until HideTransition runs.
  EnableEventSystem(false);
  if (!transition) transition = Factory.Create<Comp::TransitionBackground>();
  transition->SetParent(SceneCanvas->TopPanel);
  co_await transition->Show(mode);
  co_await NextFrame();  // Wait until the transition is visible.
  // "LoadingTransparent" doesn't cover everything, so keep the background behind windows until the new scene is ready.
  if (SceneCanvas->WindowBackground && mode != "LoadingTransparent") SceneCanvas->WindowBackground->SetAlpha(0);
  OnTransitionInFinished();
}

Coroutine UiManager::HideTransition(bool skipFade) {
  // Comes before the early return, so that input is restored even if no transition exists.
  EnableEventSystem(true);
  if (!transition) co_return;
  co_await transition->Hide(skipFade);
  co_await NextFrame();
  // Checked again, because the transition may have disappeared during the fade.
  if (transition) transition->Owner()->DestroyNow();
  OnTransitionOutFinished();
}

Coroutine UiManager::FadeTransition(bool toDark) {
  if (transition) co_await transition->FadeCoroutine(toDark);
}

// Without a previous session, only `fallback` runs, not `onFinished`. Otherwise, the windows are
// copied into the callback, which runs after the scene change and so can't rely on the session
// still being there.
void UiManager::RestorePreviousScene(std::function<void()> fallback, std::function<void()> onFinished) {
  const UiState::SceneSession* previous = UiState.PreviousSceneSession();
  if (!previous) return fallback();
  auto reopenWindows = [this, windows = previous->Windows, onFinished = std::move(onFinished)] {
    for (const auto& [name, param, options] : windows)
      WindowManager.OpenWindow(name, param,
                               {.AddBg = options.AddBg, .ToFrontLayer = options.ToFrontLayer, .SkipAnim = true});
    if (onFinished) onFinished();
  };
  using Transition = LoadSceneParam::Transition;
  LoadScene(std::string(previous->Scene),
            {.Data = previous->Data,
             .OnFinished = std::move(reopenWindows),
             .UsedTransition = previous->WithTransition ? std::optional(Transition{"FadeInFadeOut"}) : std::nullopt});
}

// The parameters are taken by value, because the coroutine can outlive the caller's arguments.
static Coroutine LoadExtraScene(Ref<Res::ResourceManager> resources, std::string sceneName,
                                std::function<void()> onFinished) {
  Ref<Engine::Object> scene;
  auto setScene = [&scene](Ref<Engine::Object> loaded) { scene = loaded; };
  co_await resources->LoadAsync<Engine::Object>("Scenes/" + sceneName, setScene);
  if (!scene) throw Error("there is no scene \"" + sceneName + "\"");
  Engine::Instantiate(scene)->Name = sceneName;
  if (onFinished) onFinished();
}

void UiManager::LoadSceneAsync(std::string sceneName, std::function<void()> onFinished) {
  Engine::Run(this, LoadExtraScene(Context.ResourceManager, std::move(sceneName), std::move(onFinished)));
}

// Finds the scene's objects by the template they came from, not by name, so it removes every root
// made from that template. `onFinished` is called even if nothing matched.
Coroutine UiManager::UnloadScene(std::string sceneName, std::function<void()> onFinished) {
  Ref<Engine::Object> scene = Engine::World::Current().Templates.Load("Scenes/" + sceneName);
  for (const Ref<Engine::Object>& root : Engine::World::Current().Roots()) {
    if (scene && root->Origin() == scene) root->Destroy();
  }
  co_await NextFrame();
  if (onFinished) onFinished();
}

}  // namespace Lib::Ui
