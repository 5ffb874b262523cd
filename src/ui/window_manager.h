#pragma once

#include <any>
#include <string>
#include <string_view>
#include <vector>

#include "ui/event.h"
#include "ui/window.h"

namespace Lib::Ui {

struct WindowOptions {
  bool AddBg = true;          // Shows the dimmed background behind the window.
  bool ToFrontLayer = false;  // Shows the window above all others.
  bool SkipAnim = false;
};

// Opens and closes windows, such as messages, rewards and offers, by name. The most recently opened window is on top,
// unless there are windows on the front layer. While one window is closing, the next one waits.
//
//   Context->WindowManager->OpenWindow("CardInfoWindow", CardInfoParam{.UnitId = cardId});
class WindowManager final : public Tracked {
public:
  explicit WindowManager(UiManager& uiManager);

  // Returns the window, or null if it doesn't exist, if it is already open, closing or waiting, or if its Init fails or
  // closes it.
  Ref<WindowController> OpenWindow(const std::string& name, std::any param = {}, WindowOptions options = {});
  void CloseWindow(const std::string& name, bool immediately = false);
  // Closes all windows except messages, which stay open. The windows in `ignoreWindows` are only hidden.
  void CloseAllWindows(const std::vector<std::string>& ignoreWindows = {});
  void CloseWindows(std::vector<Ref<WindowController>> toClose, const std::vector<std::string>& ignoreWindows);
  // Hides an open window if `active` is false, otherwise shows it again.
  void SetWindowActive(std::string_view name, bool active);

  bool IsOpen(std::string_view name) const { return bool(GetWindow(name)); }
  bool IsOpenContains(std::string_view partOfName) const;
  // Returns whether the window is open but not visible yet, because it is still loading or another window is closing.
  bool IsWaiting(std::string_view name) const;
  bool CanOpenWindow(std::string_view name) const;
  Ref<WindowController> GetWindow(std::string_view name) const;
  Ref<WindowController> GetActualWindow() const;  // The window that was opened last.
  Ref<WindowController> ExistsFullScreenWindow() const;
  // The open windows, in the order they were opened. Includes windows that are still waiting.
  const std::vector<Ref<WindowController>>& Windows() const { return windows; }
  // Includes windows that are closing.
  int GetWindowsCount() const { return int(windows.size() + closingWindows.size()); }
  int GetLastWindowCanvasOrder() const;  // Sorting order of the topmost window that isn't on the front layer, or 0.

  std::string Describe() const;  // Lists all windows with their layer, order and state, for debugging and tests.

  ::Event<const std::string& /*name*/, const std::any& /*param*/, const WindowOptions&> ActionOpenWindowCalled;
  ::Event<const std::string& /*name*/> ActionCloseWindowCalled;

private:
  struct Request {
    std::string name;
    std::any param;
    WindowOptions options;
  };
  using List = std::vector<Ref<WindowController>>;

  friend class UiManager;
  void ListenToEvents();
  void OnEventReceived(const Evt::Event& event);
  void OnSceneLoaded();

  Ref<WindowController> GetOrCreate(const std::string& name);
  bool InitController(const Ref<WindowController>& window, const std::string& name, const std::any& param);
  void OverrideWindowCanvas(WindowController& window, bool toFrontLayer);
  Ref<WindowController> FindBackgroundWindow() const;
  void UpdateBackground();
  void ShowLobby(const Window& behind, bool show);
  void OnWindowOpen(Window& window);
  void OnWindowClosed(Window& window);
  void StartOpening(WindowController& window, bool skipAnim);
  void OpenNextWaiting();
  void OpenNextRequested(const std::string& name);

  UiManager& uiManager;
  List initializingWindows;  // Windows whose Init is running. A window that closes itself during Init never appears.
  List windows;
  List closingWindows;
  List waitingWindows;  // Already in `windows`, but hidden until the closing window is gone.
  List cachedWindows;
  // Requests for windows that were already open. Each opens its window again later. See KeepsRequests.
  std::vector<Request> storedRequests;
};

}  // namespace Lib::Ui
