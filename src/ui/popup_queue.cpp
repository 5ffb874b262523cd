/*
 * Shows queued popups one by one while the lobby is open. Frame tracks since when the player can
 * be interrupted and starts the first popup that CanShow accepts, so one that has to wait doesn't
 * block those behind it.
 */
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

bool PopupQueue::CanInterruptPlayer() const {
  if (!IsLobbyOpen()) return false;
  bool isLessonActive = ui.Tutorial && ui.Tutorial->IsLessonActive();
  bool isBusy =
      ui.WindowManager.GetWindowsCount() > 0 || ui.SceneCanvas->NetActionLoading->IsActive() || isLessonActive;
  // IsLobbyOpen has already made sure that the frame and its section exist.
  return !isBusy && ui.GetController<MainFrameController>()->GetMiddleContent()->CanBeInterrupted();
}

void PopupQueue::Add(std::function<void()> show, int priority, Ref<WindowController> window) {
  Add({std::move(show), priority, window});
}
void PopupQueue::AddInboxMessage(std::function<void()> show, int priority) {
  Add({.Show = std::move(show), .Priority = priority, .IsMessage = true});
}
void PopupQueue::Add(Popup popup) {
  // Strictly lower, so equal priorities keep their order: adding 5 to 9, 5, 3 puts it between 5
  // and 3.
  auto hasLowerPriority = [&](const Popup& other) { return other.Priority < popup.Priority; };
  waitingPopups.insert(std::ranges::find_if(waitingPopups, hasLowerPriority), std::move(popup));
}

bool PopupQueue::CanShow(const Popup& popup) const {
  bool isWindowOnTop = popup.Window && ui.WindowManager.GetActualWindow() == popup.Window;
  // Skips the pause, because the popup's own window is what keeps the player busy.
  if (isWindowOnTop) return IsLobbyOpen();
  constexpr double minPause = 0.3;  // In seconds. Gives the previous window time to open a follow-up window.
  bool hasPaused = interruptibleSince > 0 && Engine::Time.UnscaledNow - interruptibleSince >= minPause;
  if (!hasPaused) return false;
  // The section exists here, because Frame resets interruptibleSince to 0 when the lobby isn't
  // open.
  return !popup.IsMessage || ui.GetController<MainFrameController>()->GetMiddleContent()->CanShowMessages();
}

void PopupQueue::Frame() {
  if (!CanInterruptPlayer()) interruptibleSince = 0;
  else if (interruptibleSince <= 0) interruptibleSince = Engine::Time.UnscaledNow;
  auto next = std::ranges::find_if(waitingPopups, [this](const Popup& popup) { return CanShow(popup); });
  if (next == waitingPopups.end()) return;
  std::function<void()> show = std::move(next->Show);
  waitingPopups.erase(next);  // Erase it before the call, so that a failure doesn't block the rest of the queue.
  // Starts the pause anew, even if the popup opens no window.
  interruptibleSince = 0;
  Engine::RunGuarded("a popup", show);
}

}  // namespace Lib::Ui
