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
  bool canInterrupt = interruptibleSince > 0 && Engine::Time.UnscaledNow - interruptibleSince >= pause;
  if (!canInterrupt) return false;
  return !popup.IsMessage || ui.GetController<MainFrameController>()->GetMiddleContent()->CanShowMessages();
}

void PopupQueue::Frame() {
  if (!CanInterruptPlayer()) interruptibleSince = 0;
  else if (interruptibleSince <= 0) interruptibleSince = Engine::Time.UnscaledNow;
  auto next = std::ranges::find_if(waiting, [this](const Popup& popup) { return CanShow(popup); });
  if (next == waiting.end()) return;
  std::function<void()> show = std::move(next->Show);
  waiting.erase(next);  // Erase it before the call, so that a failure doesn't block the rest of the queue.
  interruptibleSince = 0;
  Engine::RunGuarded("a popup", show);
}

}  // namespace Lib::Ui
