#include "ui/window_manager.h"

#include <fmt/format.h>

#include <algorithm>
#include <ranges>

#include "engine/core/input.h"
#include "engine/draw/particles.h"
#include "engine/system/log.h"
#include "ui/full_screen_window_closer.h"
#include "ui/main_frame.h"
#include "ui/sprite_renderer_group.h"
#include "ui/ui_manager.h"

namespace Lib::Ui {
namespace {

constexpr int FirstOrder = 2000, OrderStep = 300, FrontOrder = 32100;

template <class List>
auto FindIn(List& list, std::string_view name) {
  return std::ranges::find_if(list, [&](const auto& window) { return window && window->Name() == name; });
}
template <class List>
bool HasWindow(const List& list, std::string_view name) {
  return FindIn(list, name) != list.end();
}

}  // namespace

// Shows or hides a window, including its sprites and particles, which aren't hidden by disabling the canvas.
static void SetVisible(const WindowController& window, bool show) {
  window.Get<Engine::Canvas>()->SetEnabled(show);
  for (const Ref<SpriteRendererGroup>& group :
       window.Owner()->FindAllInChildren<SpriteRendererGroup>(Engine::Include::Inactive))
    group->Show(show);
  for (const Ref<Engine::ParticleSystem>& particles :
       window.Owner()->FindAllInChildren<Engine::ParticleSystem>(Engine::Include::Inactive))
    particles->SetEnabled(show);
}

WindowManager::WindowManager(UiManager& uiManager) : uiManager(uiManager) {}

void WindowManager::ListenToEvents() { uiManager.EventDispatcher.Any.Add<&WindowManager::OnEventReceived>(this); }

bool WindowManager::CanOpenWindow(std::string_view name) const {
  return !HasWindow(windows, name) && !HasWindow(closingWindows, name);
}

Ref<WindowController> WindowManager::OpenWindow(const std::string& name, std::any param, WindowOptions options) {
  // The window is already open, waiting or closing. With KeepsRequests, it opens again afterwards.
  if (!CanOpenWindow(name)) {
    const List& list = HasWindow(windows, name) ? windows : closingWindows;
    if ((*FindIn(list, name))->KeepsRequests) storedRequests.push_back({name, std::move(param), options});
    return nullptr;
  }
  ActionOpenWindowCalled(name, param, options);
  Ref<WindowController> window = GetOrCreate(name);
  if (!window || !window->View) {
    Engine::Log(Engine::Severity::Error,
                fmt::format("There is no window \"{}\": its template is missing or has no controller and view.", name));
    ActionCloseWindowCalled(name);
    return nullptr;
  }
  Window& view = *window->View;
  Engine::Object& object = *window->Owner();
  // Disabled until the window has opened.
  if (view.CloseByTapOutside) object.GetOrAdd<FullScreenWindowCloser>()->SetEnabled(false);
  OverrideWindowCanvas(*window, options.ToFrontLayer);
  window->InjectUiContext(&uiManager.Context);
  if (!InitController(window, name, param)) {
    uiManager.Factory.Destroy(object);  // The window couldn't be initialised, or closed itself.
    ActionCloseWindowCalled(name);
    return nullptr;
  }
  object.SetParent(uiManager.SceneCanvas->TopPanel);
  if (view.FullScreen) view.MakeFullscreen();
  view.Init(param);
  if (window->UseCustomInit && uiManager.Config.CustomWindowOpenInit) uiManager.Config.CustomWindowOpenInit(*window);
  Evt::Event{Evt::Types::WindowOpen, name}.Send();

  window->HasBackground = options.AddBg;
  windows.push_back(window);
  if (closingWindows.empty()) {
    StartOpening(*window, options.SkipAnim);
  } else {
    SetVisible(*window, false);  // The window stays hidden until it is its turn to open.
    waitingWindows.push_back(window);
    UpdateBackground();
  }
  return window;
}

// Calls Init on the window's controller. Returns false if Init failed or closed the window, for example because an
// offer has ended.
bool WindowManager::InitController(const Ref<WindowController>& window, const std::string& name,
                                   const std::any& param) {
  initializingWindows.push_back(window);
  bool hasSucceeded = Engine::RunGuarded([&] { return "the window " + name; }, [&] { window->Init(param); });
  bool isStillOpen = std::erase(initializingWindows, window) > 0;
  return hasSucceeded && isStillOpen;
}

// Returns the cached window of that name, or creates one.
Ref<WindowController> WindowManager::GetOrCreate(const std::string& name) {
  auto found = FindIn(cachedWindows, name);
  if (found != cachedWindows.end()) {
    Ref<WindowController> window = *found;
    cachedWindows.erase(found);
    window->Owner()->SetActive(true);
    return window;
  }
  Ref<WindowController> window = uiManager.Factory.Create<WindowController>(name);
  if (!window || !window->View) return window;
  // A pooled window may still have these listeners from its last use.
  window->View->OpenFinished.Remove<&WindowManager::OnWindowOpen>(this);
  window->View->CloseFinished.Remove<&WindowManager::OnWindowClosed>(this);
  window->View->OpenFinished.Add<&WindowManager::OnWindowOpen>(this);
  window->View->CloseFinished.Add<&WindowManager::OnWindowClosed>(this);
  return window;
}

void WindowManager::OverrideWindowCanvas(WindowController& window, bool toFrontLayer) {
  Engine::Object& object = *window.Owner();
  Ref<Engine::Canvas> canvas = UiManager::InsertCanvas(object);
  Ref<Engine::Raycaster> raycaster = object.Get<Engine::Raycaster>();
  raycaster->SetEnabled(true);
  SetVisible(window, true);
  if (toFrontLayer) {
    for (const Ref<Engine::Canvas>& childCanvas : object.FindAllInChildren<Engine::Canvas>())
      childCanvas->Layer = Engine::SortingLayer::UI_fg;
    canvas->Order = FrontOrder;
  } else {
    int lastOrder = GetLastWindowCanvasOrder();
    bool isFirstWindow = lastOrder < 1;
    canvas->Order = isFirstWindow ? FirstOrder : lastOrder + OrderStep;
  }
  raycaster->SetPriority(canvas->Order);
}

int WindowManager::GetLastWindowCanvasOrder() const {
  for (const Ref<WindowController>& window : std::views::reverse(windows)) {
    Ref<Engine::Canvas> canvas = window ? window->Get<Engine::Canvas>() : nullptr;
    if (canvas && canvas->Layer == Engine::SortingLayer::UI) return canvas->Order;
  }
  return 0;
}

void WindowManager::StartOpening(WindowController& window, bool skipAnim) {
  bool hasWaited = !window.Get<Engine::Canvas>()->IsEnabled();
  if (hasWaited) SetVisible(window, true);
  Engine::Input.DebounceTaps(window.View->TapDebounce);
  window.View->Open(skipAnim);
  UpdateBackground();
  if (!hasWaited || !window.View->Animator) return;
  // Restart the animator, so that its first pose is applied before this frame is drawn. Otherwise the fully open window
  // would be visible for one frame.
  window.View->Animator->SetEnabled(false);
  window.View->Animator->SetEnabled(true);
}

void WindowManager::OpenNextWaiting() {
  while (!waitingWindows.empty()) {
    Ref<WindowController> next = waitingWindows.front();
    waitingWindows.erase(waitingWindows.begin());
    if (next) return StartOpening(*next, /*skipAnim*/ false);
  }
}

void WindowManager::OnWindowOpen(Window& window) {
  if (window.FullScreen) ShowLobby(window, /*show*/ false);  // The window covers the lobby completely.
  if (Ref<FullScreenWindowCloser> closer = window.Get<FullScreenWindowCloser>()) closer->SetEnabled(true);
  Evt::Event{Evt::Types::WindowOpenFinished, window.Name()}.Send();
  OpenNextWaiting();
}

// Shows or hides the lobby section behind a full-screen window. Does nothing for other windows.
void WindowManager::ShowLobby(const Window& behind, bool show) {
  if (!behind.FullScreen) return;
  if (Ref<MainFrameController> frame = uiManager.GetController<MainFrameController>()) frame->ShowMiddleContent(show);
}

void WindowManager::CloseWindow(const std::string& name, bool immediately) {
  auto beingInitialized = FindIn(initializingWindows, name);
  if (beingInitialized != initializingWindows.end()) {  // The window is being closed by its own Init.
    initializingWindows.erase(beingInitialized);        // OpenWindow then destroys the window without showing it.
    return;
  }
  auto found = FindIn(windows, name);
  if (found == windows.end() || HasWindow(closingWindows, name) || HasWindow(waitingWindows, name)) return;
  Ref<WindowController> window = *found;
  ActionCloseWindowCalled(name);
  ShowLobby(*window->View, /*show*/ true);
  std::erase(windows, window);
  Evt::Event{Evt::Types::WindowClose, name}.Send();
  closingWindows.push_back(window);
  UpdateBackground();
  // Ignore the second tap of a double tap on a close button: it is meant for this window, not for what is behind it.
  Ref<WindowController> nextWindow = GetActualWindow();
  constexpr float debounceWithoutWindow = 1;  // In seconds.
  Engine::Input.DebounceTaps(nextWindow ? nextWindow->View->TapDebounce : debounceWithoutWindow);
  if (Ref<Engine::Raycaster> raycaster = window->Get<Engine::Raycaster>()) raycaster->SetEnabled(false);
  window->View->Close(immediately);
}

void WindowManager::OnWindowClosed(Window& window) {
  std::erase_if(closingWindows,
                [&](const Ref<WindowController>& controller) { return !controller || controller->View == &window; });
  std::string name = window.Name();
  Evt::Event{Evt::Types::WindowCloseFinisihed, name}.Send();
  if (window.Cache) {
    cachedWindows.push_back(window.Get<WindowController>());
    window.Owner()->SetActive(false);
  } else {
    uiManager.Factory.Destroy(*window.Owner());
  }
  OpenNextWaiting();
  OpenNextRequested(name);
  if (windows.empty()) Evt::Event{Evt::Types::AllWindowsClosed}.Send();
}

void WindowManager::OpenNextRequested(const std::string& name) {
  auto next = std::ranges::find(storedRequests, name, &Request::name);
  if (next == storedRequests.end() || !CanOpenWindow(name)) return;
  Request request = std::move(*next);
  storedRequests.erase(next);
  OpenWindow(request.name, std::move(request.param), request.options);
}

void WindowManager::CloseAllWindows(const std::vector<std::string>& ignoreWindows) {
  CloseWindows(windows, ignoreWindows);
}

void WindowManager::CloseWindows(List toClose, const std::vector<std::string>& ignoreWindows) {
  for (const Ref<WindowController>& window : std::views::reverse(toClose)) {
    if (!window) continue;
    // Only "MessageWindow" has both settings.
    bool isMessage = window->KeepsRequests && !window->DestroyOnSceneLoad;
    if (isMessage) continue;  // Messages stay open until the player has read them.
    std::string name = window->Name();
    bool isHidden = !window->Owner()->IsActive();  // A hidden window can't play its closing animation.
    if (std::ranges::find(ignoreWindows, name) != ignoreWindows.end()) SetWindowActive(name, false);
    else CloseWindow(name, isHidden);
  }
}

void WindowManager::SetWindowActive(std::string_view name, bool active) {
  Ref<WindowController> window = GetWindow(name);
  if (!window) return;
  SetVisible(*window, active);
  if (active) window->OnActive();
}

// Returns the topmost window that needs the background. If such a window is still waiting to open, returns the topmost
// visible window instead, so that the background stays as dark as it is.
Ref<WindowController> WindowManager::FindBackgroundWindow() const {
  bool isBackgroundAwaited = std::ranges::any_of(
      waitingWindows, [](const Ref<WindowController>& window) { return window && window->HasBackground; });
  List candidates = windows;
  if (isBackgroundAwaited) candidates.insert(candidates.begin(), closingWindows.begin(), closingWindows.end());
  Ref<WindowController> topWindow;
  for (const Ref<WindowController>& window : candidates) {
    if (!window || HasWindow(waitingWindows, window->Name())) continue;
    if (!isBackgroundAwaited && !window->HasBackground) continue;
    if (!topWindow || window->Get<Engine::Canvas>()->Order >= topWindow->Get<Engine::Canvas>()->Order)
      topWindow = window;
  }
  return topWindow;
}

// Moves the dimmed background behind the window that needs it, or hides the background if no window does.
void WindowManager::UpdateBackground() {
  Ref<Comp::WindowBackground> background = uiManager.SceneCanvas->WindowBackground;
  if (!background) return;
  Ref<WindowController> topWindow = FindBackgroundWindow();
  if (topWindow) background->Init(*topWindow);
  bool isNeeded = topWindow && topWindow->HasBackground && !HasWindow(closingWindows, topWindow->Name());
  if (isNeeded) {
    if (topWindow->View->IsOpen()) background->ShowFully();
    return;
  }
  background->SetParent(uiManager.SceneCanvas->Owner());
  if (!topWindow && closingWindows.empty()) background->SetAlpha(0);  // Otherwise it fades out with the closing window.
}

void WindowManager::OnEventReceived(const Evt::Event& event) {
  if (event.Type == Evt::Types::SceneLoaded) OnSceneLoaded();
}

// Destroys the windows that belonged to the old scene.
void WindowManager::OnSceneLoaded() {
  for (const Ref<WindowController>& window : List(windows)) {
    if (window && !window->DestroyOnSceneLoad) {
      // Remove the background of a full-screen window. Otherwise the new scene would be dimmed when the window closes.
      if (window->View->FullScreen) window->HasBackground = false;
      continue;
    }
    std::erase(windows, window);
    if (!window) continue;
    ShowLobby(*window->View, /*show*/ true);
    window->Owner()->Destroy();
  }
  closingWindows.clear();
  for (const Ref<WindowController>& window : std::exchange(waitingWindows, {})) {
    bool stillExists = window && std::ranges::find(windows, window) != windows.end();
    if (stillExists) StartOpening(*window, /*skipAnim*/ false);
  }
  UpdateBackground();
}

bool WindowManager::IsOpenContains(std::string_view partOfName) const {
  return std::ranges::any_of(
      windows, [&](const auto& window) { return window && window->Name().find(partOfName) != std::string::npos; });
}

bool WindowManager::IsWaiting(std::string_view name) const {
  Ref<WindowController> window = GetWindow(name);
  if (!window) return false;
  bool isLoading =
      window->View->CurrentState() == Window::State::Opening && !window->Get<Engine::Canvas>()->IsEnabled();
  return isLoading || HasWindow(waitingWindows, name);
}

Ref<WindowController> WindowManager::GetWindow(std::string_view name) const {
  auto found = FindIn(windows, name);
  return found == windows.end() ? nullptr : *found;
}

Ref<WindowController> WindowManager::GetActualWindow() const { return windows.empty() ? nullptr : windows.back(); }

Ref<WindowController> WindowManager::ExistsFullScreenWindow() const {
  auto found = std::ranges::find_if(windows, [](const auto& window) { return window && window->View->FullScreen; });
  return found == windows.end() ? nullptr : *found;
}

std::string WindowManager::Describe() const {
  std::string text;
  auto addWindows = [&](const List& list, std::string_view state) {
    for (const Ref<WindowController>& window : list) {
      Ref<Engine::Canvas> canvas = window ? window->Get<Engine::Canvas>() : nullptr;
      if (canvas)
        text += fmt::format("{} {} {} {}\n", window->Name(), NameOf(canvas->Layer), canvas->Order,
                            HasWindow(waitingWindows, window->Name()) ? "waiting" : state);
    }
  };
  addWindows(windows, "open");
  addWindows(closingWindows, "closing");
  addWindows(cachedWindows, "cached");
  return text;
}

}  // namespace Lib::Ui
