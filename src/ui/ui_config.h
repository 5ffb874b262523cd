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

// What the UI does when the game enters and leaves one of its scenes.
struct SceneState {
  std::string StateName;  // The scene's name.
  std::string SceneUi;    // Its template. Without one nothing of all this happens.
  std::string MusicName;
  bool LoadingSceneFlag = false;  // The scene "Loading" comes in between, to make room.
  bool StopMusicOnLeave = false;
  bool ShowMainFrame = true;      // The lobby's frame, on the section that was asked for...
  bool DestroyMainFrame = false;  // ... or never.
  bool UseMultitouch = false;     // Of the UI; battles and maps see all fingers anyway.
};

// Where the templates of one class of screens lie. With a PrefabName there is only that one.
struct CompFactory {
  std::string PrefabPath;
  std::string PrefabName;
};

// What the game tells the UI framework about itself, once.
struct UiConfig {
  std::vector<SceneState> StateMachinesBehavs;
  std::unordered_map<const Engine::ComponentClass*, CompFactory> CompFactories;  // Beside the framework's own.
  std::function<void(MainFrameButton&, MainFrameController&)> OnMainButtonSelected;
  Ref<ResourceLists> Resources;
  std::function<void(WindowController&)> CustomWindowOpenInit;  // For windows with UseCustomInit.
};

// How a scene is to be loaded: ui.LoadScene("MapScene", {.MainFrameSection = "Shop"}).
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

  std::any Data = {};  // For the new scene's UI. What waits there already stays instead.
  std::function<void()> OnFinished = {};
  std::optional<Transition> UsedTransition = {};
  bool ManualTransitionHide = false;  // Whoever loads uncovers the screen again.
  std::string MainFrameSection = {};  // The bar's button: "Cards", "Shop".
  std::optional<WindowToOpen> OpenWindow = {};
};

}  // namespace Lib::Ui
