#pragma once

#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "engine/canvas/canvas.h"
#include "engine/canvas/image.h"
#include "engine/canvas/label.h"
#include "engine/canvas/rectangle.h"
#include "engine/core/coroutine.h"
#include "ui/window.h"

namespace Lib::Ui::Comp {

// Blocks touch input, for example during a request to the server. Only windows on the front layer, such as messages,
// still receive touches. Can also dim the screen and show a loading spinner, either immediately or only if the request
// takes a long time. Callers that pass a name to Show have to pass the same name to Hide. The input stays blocked until
// all of them have done so.
class NetActionLoading final : public Engine::Component {
public:
  static constexpr float NET_LOADING_DELAY = 3;  // Seconds of real time until the spinner appears.
  // If the input is still blocked after this many seconds plus a grace period, the callers that block it are logged.
  static constexpr float WarningDelay = 30;

  bool BlockedHiding = false;
  Ref<Engine::Image> BgImage;
  Ref<Engine::Image> LoadingWheelImg;
  FIELDS(BgImage, LoadingWheelImg)

  void Show(bool invisible, const std::string& owner = "", bool useDelay = false);
  void Hide(const std::string& owner = "");  // Without a name, has no effect while a named caller blocks the input.
  bool IsActive() const { return isActive; }

  void Created() override;
  void Frame() override;

private:
  void SetMode(bool invisible);
  void SetActive(bool active);

  bool isInvisible = false;
  bool isActive = false;
  float spinnerDelay = -1;
  double showStartTime = 0;
  double activeSince = 0;
  std::vector<std::string> owners;
};

// The dimmed background behind windows. There is only one. It is drawn behind the topmost window that was opened with a
// background, and fades in and out with that window. When the window closes, the background moves behind the next
// window that needs it.
class WindowBackground final : public Ui::Component {
public:
  Ref<Engine::Image> Image;
  FIELDS(Image)

  void Init(WindowController& newWindow);
  void SetAlpha(float alpha);
  void ShowFully() { SetAlpha(maxTransparency); }
  float CurrentAlpha() const;
  void SetParent(Ref<Engine::Object> parent) override;

  void Created() override;
  void Destroyed() override { UnregisterAction(); }

private:
  void UnregisterAction();
  void OnWindowProgress(Window& sender, Window::State state, float progress);
  void OnWindowOpenFinished(Window& sender);
  void OnWindowCloseFinished(Window& sender);

  Ref<Window> window;
  float maxTransparency = 0;  // The alpha value of the fully visible background, taken from the template.
  bool animateOpening = false;
};

// Covers the screen with a fade, an image or a loading bar while a scene loads.
class TransitionBackground final : public Core::BehaviourGod {
public:
  static constexpr float FadeDuration = 0.15f;

  Ref<Engine::Image> Cover;
  Ref<Engine::Object> LoadingBar;
  Ref<Engine::Image> FillBar;
  Ref<Engine::Object> SplashImg;
  FIELDS(Cover, LoadingBar, FillBar, SplashImg)

  Engine::Coroutine Show(std::string mode);
  Engine::Coroutine Hide(bool skipFade);
  Engine::Coroutine FadeCoroutine(bool toDark, float fromValue = -1);
  void SetParent(Ref<Engine::Object> parent);

private:
  void ShowLoadingBar(bool show);
  Engine::Coroutine StartProgress(float maxTime);
};

// The canvas that contains all screens: the scene's UI on the bottom panel, the lobby's frame on the middle panel, and
// windows and transitions on the top panel. It survives scene changes.
class SceneCanvas final : public Core::BehaviourGod {
public:
  static constexpr int TOP_ORDER = 2000, MIDDLE_ORDER = 1000, BOTTOM_ORDER = 0;

  Ref<Engine::Camera> Camera;
  Ref<Engine::Canvas> Canvas;
  Ref<Engine::Object> TopPanel;
  Ref<Engine::Object> MiddlePanel;
  Ref<Engine::Object> BottomPanel;
  Ref<Engine::Object> Cache;  // Contains preloaded lobby sections. Currently empty.
  Ref<Comp::NetActionLoading> NetActionLoading;
  Ref<Comp::WindowBackground> WindowBackground;
  Ref<Engine::Image> PrerenderedContent;
  FIELDS(Camera, Canvas, TopPanel, MiddlePanel, BottomPanel, Cache, NetActionLoading, WindowBackground,
         PrerenderedContent)

  Ref<Engine::Object> GetFromCache(std::string_view name) const;
  void DisableMainframeAndHud() { ShowMainframeAndHud(false); }  // Stops drawing the scene's UI and the lobby's frame.
  void EnableMainframeAndHud() { ShowMainframeAndHud(true); }
  std::unique_ptr<Engine::Sprite> RTImage();  // Returns a screenshot of the UI, without the background behind windows.
  // Shows an image, such as a screenshot, as a sibling of `owner`, or of the middle panel if `owner` is null. A null
  // sprite hides the image.
  void SetPrerenderedContent(Ref<const Engine::Sprite> sprite, Ref<Engine::Object> owner = nullptr);

private:
  void ShowMainframeAndHud(bool show);
};

}  // namespace Lib::Ui::Comp
