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

// Keeps all fingers off while the server is asked, and shows a dimmed screen with a wheel when that takes long. Those
// who need it give a name, and it goes when all of them have ended.
class NetActionLoading final : public Engine::Component {
public:
  static constexpr float NET_LOADING_DELAY = 3;  // Real seconds.
  static constexpr float WarningDelay = 30;      // Then the log tells who never ends.

  bool BlockedHiding = false;
  Ref<Engine::Image> BgImage;
  Ref<Engine::Image> LoadingWheelImg;
  FIELDS(BgImage, LoadingWheelImg)

  void Show(bool invisible, const std::string& owner = "", bool useDelay = false);
  void Hide(const std::string& owner = "");  // Without a name it goes only when no named ones are left.
  bool IsActive() const { return isActive; }

  void Created() override;
  void Frame() override;

private:
  void SetMode(bool invisible);
  void SetActive(bool active);

  bool isInvisible = false;
  bool isActive = false;
  float delay = -1;
  double showStartTime = 0;
  double activeSince = 0;
  std::vector<std::string> owners;
};

// The one dimmed picture behind windows. It lies behind the topmost window that asked for it, comes and goes with that
// window's animation, and moves on to the next one below when it closes.
class WindowBackground final : public Ui::Component {
public:
  Ref<Engine::Image> Image;
  FIELDS(Image)

  void Init(WindowController& window);
  void SetAlpha(float alpha);
  void ShowFully() { SetAlpha(maxTransparency); }
  float CurrentAlpha() const;
  void SetParent(Ref<Engine::Object> parent) override;

  void Created() override;
  void Destroyed() override { UnregisterAction(); }

private:
  void UnregisterAction();
  void OnWindowProgress(Window& window, Window::State state, float progress);
  void OnWindowOpenFinished(Window& window);
  void OnWindowCloseFinished(Window& window);

  Ref<Window> window;
  float maxTransparency = 0;  // Its full strength, as the template has it.
  bool animateOpening = false;
};

// Covers the screen while a scene loads: a fade, a picture or a loading bar.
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

// The canvas that holds every screen for as long as the game runs: the scene's UI on its bottom panel, the lobby's
// frame on the middle one, windows and transitions on top.
class SceneCanvas final : public Core::BehaviourGod {
public:
  static constexpr int TOP_ORDER = 2000, MIDDLE_ORDER = 1000, BOTTOM_ORDER = 0;

  Ref<Engine::Camera> Camera;
  Ref<Engine::Canvas> Canvas;
  Ref<Engine::Object> TopPanel;
  Ref<Engine::Object> MiddlePanel;
  Ref<Engine::Object> BottomPanel;
  Ref<Engine::Object> Cache;  // Sections that were made ahead.
  Ref<Comp::NetActionLoading> NetActionLoading;
  Ref<Comp::WindowBackground> WindowBackground;
  Ref<Engine::Image> PrerenderedContent;
  FIELDS(Camera, Canvas, TopPanel, MiddlePanel, BottomPanel, Cache, NetActionLoading, WindowBackground,
         PrerenderedContent)

  Ref<Engine::Object> GetFromCache(std::string_view name) const;
  void DisableMainframeAndHud() { ShowMainframeAndHud(false); }  // The scene's UI and the lobby's frame aren't drawn.
  void EnableMainframeAndHud() { ShowMainframeAndHud(true); }
  std::unique_ptr<Engine::Sprite> RTImage();  // A picture of all screens as they are, without the dimming.
  // Shows a picture in the place of an object, or in that of the middle panel. None hides it.
  void SetPrerenderedContent(Ref<const Engine::Sprite> sprite, Ref<Engine::Object> owner = nullptr);

private:
  void ShowMainframeAndHud(bool show);
};

}  // namespace Lib::Ui::Comp
