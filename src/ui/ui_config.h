#pragma once

#include <any>
#include <functional>
#include <optional>
#include <string>
#include <unordered_map>
#include <vector>

#include "engine/core/component_class.h"
#include "ui/window_manager.h"

namespace Lib::Ui {

class MainFrameButton;
class MainFrameController;
class ResourceLists;

// What the UI does when the game enters or leaves a scene.
struct SceneState {
  std::string StateName;
  // Template of the scene's UI. If empty, the lobby's frame and the music don't change when the scene is entered.
  std::string SceneUi;
  std::string MusicName;
  bool LoadingSceneFlag = false;  // Loads the "Loading" scene first, to free memory.
  bool StopMusicOnLeave = false;
  bool ShowMainFrame = true;      // Shows the lobby's frame with the requested section.
  bool DestroyMainFrame = false;  // Hides the lobby's frame, regardless of ShowMainFrame.
  // Enables multi-touch for the UI. The battlefield and the map always receive all touches.
  bool UseMultitouch = false;
};

// The folder that contains the templates for a class of screens. If there is only one template, PrefabName is its name.
struct CompFactory {
  std::string PrefabPath;
  std::string PrefabName;
};

// The game's configuration for the UI framework. Passed to UiManager::Init.
struct UiConfig {
  std::vector<SceneState> StateMachinesBehavs;
  // The template folders by class, in addition to those in UiFactory::Init.
  std::unordered_map<const Engine::ComponentClass*, CompFactory> CompFactories;
  std::function<void(MainFrameButton&, MainFrameController&)> OnMainButtonSelected;
  Ref<ResourceLists> Resources;
  std::function<void(WindowController&)> CustomWindowOpenInit;  // Called when a window with UseCustomInit opens.
};

// Options for loading a scene: ui.LoadScene("MapScene", {.MainFrameSection = "Shop"}).
struct LoadSceneParam {
  struct Transition {
    std::string Mode;  // "FadeInFadeOut", "LoadingWithSplash" or "LoadingTransparent".
    bool SkipFadeOnHide = false;
  };
  struct WindowToOpen {
    std::string Name;
    bool AddBg = true;
    std::any Param;
  };

  std::any Data = {};  // Passed to the new scene's UI, unless PersistentData already contains data for that scene.
  std::function<void()> OnFinished = {};
  std::optional<Transition> UsedTransition = {};
  bool ManualTransitionHide = false;  // If true, the caller has to hide the transition.
  std::string MainFrameSection = {};  // ID of the section's button, such as "Cards" or "Shop".
  std::optional<WindowToOpen> OpenWindow = {};
};

}  // namespace Lib::Ui
