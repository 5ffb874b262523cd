#include "ui/popup_queue.h"

#include <algorithm>

#include "engine/core/frame_time.h"
#include "engine/system/log.h"
#include "ui/main_frame.h"
#include "ui/ui_manager.h"

namespace Lib::Ui {

bool PopupQueue::IsLobbyOpen() const {
  Ref<MainFrameController> frame = ui.GetController<MainFrameController>();
  return frame && frame->Owner()->IsActive() && frame->GetMiddleContent() && !ui.IsChangingScene();
}

bool PopupQueue::IsPlayerFree() const {
  if (!IsLobbyOpen()) return false;
  bool isTeaching = ui.Tutorial && ui.Tutorial->IsTeaching();
  bool isBusy = ui.WindowManager.GetWindowsCount() > 0 || ui.SceneCanvas->NetActionLoading->IsActive() || isTeaching;
  return !isBusy && ui.GetController<MainFrameController>()->GetMiddleContent()->CanBeInterrupted();
}

void PopupQueue::Add(std::function<void()> show, int priority, Ref<WindowController> window) {
  Add({std::move(show), priority, window});
}
void PopupQueue::AddInboxMessage(std::function<void()> show, int priority) {
  Add({.Show = std::move(show), .Priority = priority, .IsMessage = true});
}
void PopupQueue::Add(Popup popup) {
  auto hasLowerPriority = [&](const Popup& other) { return other.Priority < popup.Priority; };
  waiting.insert(std::ranges::find_if(waiting, hasLowerPriority), std::move(popup));
}

bool PopupQueue::CanShow(const Popup& popup) const {
  constexpr double pause = 0.3;  // In seconds. If the previous window leads to another one, that one can open first.
  bool isItsWindowOnTop = popup.Window && ui.WindowManager.GetActualWindow() == popup.Window;
  if (isItsWindowOnTop) return IsLobbyOpen();
  bool isPlayerFree = freeSince > 0 && Engine::Time.UnscaledNow - freeSince >= pause;
  if (!isPlayerFree) return false;
  return !popup.IsMessage || ui.GetController<MainFrameController>()->GetMiddleContent()->CanShowMessages();
}

void PopupQueue::Frame() {
  if (!IsPlayerFree()) freeSince = 0;
  else if (freeSince <= 0) freeSince = Engine::Time.UnscaledNow;
  auto next = std::ranges::find_if(waiting, [this](const Popup& popup) { return CanShow(popup); });
  if (next == waiting.end()) return;
  std::function<void()> show = std::move(next->Show);
  waiting.erase(next);  // Erase it before the call, so that a failure doesn't block the rest of the queue.
  freeSince = 0;
  Engine::RunGuarded("a popup", show);
}

}  // namespace Lib::Ui
