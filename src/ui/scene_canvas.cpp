#include "ui/scene_canvas.h"

#include <algorithm>

#include "base/text.h"
#include "engine/core/frame_time.h"
#include "engine/core/world.h"
#include "engine/draw/scene_renderer.h"
#include "ui/ui_manager.h"

namespace Lib::Ui::Comp {

// NetActionLoading

constexpr int NetLoadingPriority = 32002;

void NetActionLoading::Created() {
  Owner()->GetOrAdd<Engine::Raycaster>()->SetPriority(NetLoadingPriority);
  SetActive(false);
}

// Blocks touch input until Hide has been called for each owner. If `useDelay` is true, the loading spinner appears
// after a few seconds. Otherwise, it appears immediately, or not at all if `invisible` is true.
void NetActionLoading::Show(bool invisible, const std::string& owner, bool useDelay) {
  spinnerDelay = useDelay ? NET_LOADING_DELAY : -1;  // If -1, Frame won't show the spinner.
  showStartTime = Engine::Time.UnscaledNow;
  if (!isActive) {
    SetMode(invisible || useDelay);  // With a delay, Frame makes the spinner visible later.
    SetActive(true);
    activeSince = showStartTime;
  } else if (invisible != isInvisible && !useDelay) {
    SetMode(invisible);
  }
  if (!owner.empty()) owners.push_back(owner);
}

void NetActionLoading::Hide(const std::string& owner) {
  if (BlockedHiding) return;
  auto finishedOwner = std::ranges::find(owners, owner);
  if (finishedOwner != owners.end()) owners.erase(finishedOwner);
  if (!owners.empty()) return;
  SetActive(false);
  spinnerDelay = -1;
}

void NetActionLoading::Frame() {
  double now = Engine::Time.UnscaledNow;
  auto isOnFrontLayer = [](const Ref<WindowController>& window) {
    return window && window->Get<Engine::Canvas>()->Layer == Engine::SortingLayer::UI_fg;
  };
  // While a message is open, the game is waiting for the player, not for the server, so postpone the warning.
  bool isMessageOpen = std::ranges::any_of(UiManager::Current()->WindowManager.Windows(), isOnFrontLayer);
  if (isMessageOpen) activeSince = now;
  constexpr float gracePeriod = 5;  // In seconds. Gives an unanswered request time to fail before the warning.
  double waitingSince = std::max(activeSince, showStartTime);
  if (now - waitingSince > WarningDelay + gracePeriod) {
    Engine::World::Current().ReportProblem("touch input is still blocked, waiting for: " +
                                           Extensions::JoinToString(owners, ", "));
  }
  bool isSpinnerDue = spinnerDelay > 0 && now - showStartTime > spinnerDelay;
  if (!isSpinnerDue) return;
  spinnerDelay = -1;
  constexpr bool isInvisibleNow = false;
  SetMode(isInvisibleNow);
}

void NetActionLoading::SetMode(bool invisible) {
  isInvisible = invisible;
  BgImage->Color.a = invisible ? 0 : 150 / 255.f;
  LoadingWheelImg->SetEnabled(!invisible);
}

void NetActionLoading::SetActive(bool active) {
  isActive = active;
  Owner()->SetActive(active);
}

// WindowBackground

// The lowest alpha value while the background fades. It makes the image practically invisible, but the image still
// blocks touches on whatever is behind the window. With an alpha value of 0, it would be disabled.
constexpr float MinAlpha = 0.001f;

void WindowBackground::Created() {
  maxTransparency = Image->Color.a;
  SetAlpha(0);
}

void WindowBackground::SetAlpha(float alpha) {
  if (!Image) return;
  Image->Color.a = alpha;
  Image->SetEnabled(alpha > 0);
}

float WindowBackground::CurrentAlpha() const { return Image ? Image->Color.a : 0; }

void WindowBackground::Init(WindowController& newWindow) {
  UnregisterAction();
  // If the background isn't visible, or belongs to a hidden window, start from the lowest alpha.
  if (!Image->IsEnabled() || !Owner()->Parent()->FindInParents<Engine::Canvas>()->IsEnabled()) SetAlpha(MinAlpha);
  animateOpening = CurrentAlpha() < maxTransparency;  // Don't fade in a background that is already fully visible.
  window = newWindow.View;
  window->ProgressChanged.Add<&WindowBackground::OnWindowProgress>(this);
  window->CloseFinished.Add<&WindowBackground::OnWindowCloseFinished>(this);
  window->OpenFinished.Add<&WindowBackground::OnWindowOpenFinished>(this);
  SetParent(newWindow.Owner());

  // Draw the background directly behind the window. The background has its own canvas, so it keeps this order even
  // after it has been moved out of the closing window.
  Ref<Engine::Canvas> windowCanvas = newWindow.Get<Engine::Canvas>();
  Ref<Engine::Canvas> canvas = UiManager::InsertCanvas(*Owner());
  canvas->Layer = windowCanvas->Layer;
  canvas->Order = windowCanvas->Order - 1;
  Get<Engine::Raycaster>()->SetPriority(canvas->Order);
}

void WindowBackground::UnregisterAction() {
  if (!window) return;
  window->ProgressChanged.Remove<&WindowBackground::OnWindowProgress>(this);
  window->CloseFinished.Remove<&WindowBackground::OnWindowCloseFinished>(this);
  window->OpenFinished.Remove<&WindowBackground::OnWindowOpenFinished>(this);
}

void WindowBackground::SetParent(Ref<Engine::Object> parent) {
  Owner()->SetParent(parent);
  Owner()->SetSiblingIndex(0);
  constexpr float margin = -1500;  // Negative, so that the background covers the screen, even if the window is small.
  Get<Engine::Rectangle>()->Fill({margin, margin, margin, margin});
}

// Returns whether any window that is open or waiting to open needs the background.
static bool IsBackgroundNeeded() {
  return std::ranges::any_of(UiManager::Current()->WindowManager.Windows(),
                             [](const Ref<WindowController>& window) { return window && window->HasBackground; });
}

void WindowBackground::OnWindowProgress(Window& sender, Window::State state, float progress) {
  progress = std::clamp(progress, 0.f, 1.f);
  if (state == Window::State::Closing) {
    if (IsBackgroundNeeded()) return;
    float alpha = std::min((1 - progress) * maxTransparency, CurrentAlpha());
    SetAlpha(std::max(alpha, MinAlpha));
    return;
  }
  // The background may have been moved out of this window, for example because the scene is being destroyed while the
  // window opens.
  bool containsBackground = Owner()->Parent() == sender.Owner();
  if (animateOpening && containsBackground) SetAlpha(std::max(progress * maxTransparency, CurrentAlpha()));
}

void WindowBackground::OnWindowOpenFinished(Window& sender) {
  if (Owner()->Parent() == sender.Owner()) ShowFully();
}

void WindowBackground::OnWindowCloseFinished(Window&) {
  if (!IsBackgroundNeeded()) SetAlpha(0);
}

// TransitionBackground

void TransitionBackground::SetParent(Ref<Engine::Object> parent) {
  Owner()->SetParent(parent);
  Get<Engine::Rectangle>()->Fill();
}

Engine::Coroutine TransitionBackground::Show(std::string mode) {
  SplashImg->SetActive(mode == "LoadingWithSplash");
  ShowLoadingBar(mode == "LoadingWithSplash" || mode == "LoadingTransparent");
  if (mode == "FadeInFadeOut") co_await FadeCoroutine(true);
}

Engine::Coroutine TransitionBackground::Hide(bool skipFade) {
  SplashImg->SetActive(false);
  ShowLoadingBar(false);
  constexpr bool toDark = false;
  constexpr float lowestAlpha = 0.15f;  // Where the fade ends. The cover is destroyed afterwards.
  if (!skipFade) co_await FadeCoroutine(toDark, lowestAlpha);
}

Engine::Coroutine TransitionBackground::FadeCoroutine(bool toDark, float fromValue) {
  double startTime = Engine::Time.Now;
  float lowestAlpha = std::max(fromValue, 0.f);  // The alpha value at the brighter end of the fade.
  float progress = 0;
  while (Cover && progress < 1) {
    progress = std::min(float(Engine::Time.Now - startTime) / FadeDuration, 1.f);
    float darkness = toDark ? progress : 1 - progress;
    Cover->Color.a = lowestAlpha + (1 - lowestAlpha) * darkness;
    if (progress < 1) co_await Engine::NextFrame();
  }
}

void TransitionBackground::ShowLoadingBar(bool show) {
  LoadingBar->SetActive(show);
  if (show) Engine::Run(this, StartProgress(1));
}

Engine::Coroutine TransitionBackground::StartProgress(float maxTime) {
  double startTime = Engine::Time.Now;
  float progress = 0;
  while (FillBar && progress < 1) {
    progress = std::min(float(Engine::Time.Now - startTime) / maxTime, 1.f);
    FillBar->SetFill(progress);
    if (progress < 1) co_await Engine::NextFrame();
  }
}

// SceneCanvas

Ref<Engine::Object> SceneCanvas::GetFromCache(std::string_view name) const {
  for (const Ref<Engine::Object>& child : Cache->Children()) {
    if (child->Name == name) return child;
  }
  return nullptr;
}

void SceneCanvas::ShowMainframeAndHud(bool show) {
  for (const Ref<Engine::Object>& panel : {BottomPanel, MiddlePanel}) panel->Get<Engine::Canvas>()->SetEnabled(show);
}

std::unique_ptr<Engine::Sprite> SceneCanvas::RTImage() {
  Engine::Object& background = *WindowBackground->Owner();
  bool wasActive = background.IsActiveSelf();
  background.SetActive(false);
  auto target = Engine::Texture::MakeTarget("screen", Engine::Screen.Width, Engine::Screen.Height);
  Camera->Target = target.get();
  Camera->Render();
  Engine::Pixels pixels = Engine::SceneRenderer::Current()->Read(target.get());
  Camera->Target = nullptr;
  background.SetActive(wasActive);
  // Make the screenshot opaque. The last of each pixel's four bytes is its alpha value.
  for (size_t alpha = 3; alpha < pixels.Data.size(); alpha += 4) pixels.Data[alpha] = 255;
  return Engine::Sprite::Make("screen", pixels);
}

void SceneCanvas::SetPrerenderedContent(Ref<const Engine::Sprite> sprite, Ref<Engine::Object> owner) {
  PrerenderedContent->SetSprite(sprite);
  PrerenderedContent->SetEnabled(bool(sprite));
  Engine::Object& imageObject = *PrerenderedContent->Owner();
  imageObject.SetParent(owner ? owner->Parent() : MiddlePanel->Parent());
  if (owner) imageObject.SetSiblingIndex(owner->SiblingIndex());
}

}  // namespace Lib::Ui::Comp
