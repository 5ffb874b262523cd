#pragma once

#include <any>
#include <string>
#include <string_view>
#include <vector>

#include "ui/event.h"
#include "ui/window.h"

namespace Lib::Ui {

struct WindowOptions {
  bool AddBg = true;          // Dims what lies behind it.
  bool ToFrontLayer = false;  // Above all other windows.
  bool SkipAnim = false;
};

// The windows above the scene: messages, rewards, shops. They are asked for by name, lie on each other in the order in
// which they came, and open and close one after the other.
//
//   Context->WindowManager->OpenWindow("CardInfoWindow", cardId);
class WindowManager final : public Tracked {
public:
  explicit WindowManager(UiManager& uiManager);

  // None when one of that name is open, closing or waiting to open, doesn't exist, or closes itself in its Init.
  Ref<WindowController> OpenWindow(const std::string& name, std::any param = {}, WindowOptions options = {});
  void CloseWindow(const std::string& name, bool immediately = false);
  void CloseAllWindows(const std::vector<std::string>& ignoreWindows = {});  // The ignored ones are only hidden.
  void CloseWindows(std::vector<Ref<WindowController>> all, const std::vector<std::string>& ignoreWindows);
  void SetWindowActive(std::string_view name, bool active);  // Hides an open one, or shows it again.

  bool IsOpen(std::string_view name) const { return bool(GetWindow(name)); }
  bool IsOpenContains(std::string_view partOfName) const;
  bool IsWaiting(std::string_view name) const;  // For its pictures, or behind one that closes: nobody has seen it yet.
  bool CanOpenWindow(std::string_view name) const;
  Ref<WindowController> GetWindow(std::string_view name) const;
  Ref<WindowController> GetActualWindow() const;  // The top one.
  Ref<WindowController> ExistsFullScreenWindow() const;
  const std::vector<Ref<WindowController>>& Windows() const { return windows; }  // The open ones, from the bottom.
  int GetWindowsCount() const { return int(windows.size() + closing.size()); }   // With those that close.
  int GetLastWindowCanvasOrder() const;  // Of the topmost one that isn't on the front layer, else 0.

  std::string Describe() const;  // All windows with their layer, order and state, for people and tests.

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
  void Listen();
  void OnEventReceived(const Evt::Event& event);
  void OnSceneLoaded();

  Ref<WindowController> GetOrCreate(const std::string& name);
  void OverrideWindowCanvas(WindowController& window, bool toFrontLayer);
  void UpdateBackground();
  void ShowLobby(const Window& behind, bool show);
  void OnWindowOpen(Window& window);
  void OnWindowClosed(Window& window);
  void StartOpening(WindowController& window, bool skipAnim);
  void OpenNextWaiting();
  void OpenNextRequested(const std::string& name);

  UiManager& uiManager;
  List initializing;  // In their Init. One that closes itself there doesn't come at all.
  List windows;
  List closing;
  List toOpen;  // On the stack already; they appear when the one before them has gone.
  List cached;
  std::vector<Request> requests;  // For windows that keep them.
};

}  // namespace Lib::Ui
