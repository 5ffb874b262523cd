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
  if (!IsLobbyOpen() || ui.WindowManager.GetWindowsCount() > 0 || ui.SceneCanvas->NetActionLoading->IsActive())
    return false;
  return !(ui.Tutorial && ui.Tutorial->IsTeaching()) &&
         ui.GetController<MainFrameController>()->GetMiddleContent()->CanBeInterrupted();
}

void PopupQueue::Add(std::function<void()> show, int priority, Ref<WindowController> where) {
  Add({std::move(show), priority, where});
}
void PopupQueue::AddInboxMessage(std::function<void()> show, int priority) {
  Add({.Show = std::move(show), .Priority = priority, .IsMessage = true});
}
void PopupQueue::Add(Popup surprise) {
  auto isLess = [&](const Popup& other) { return other.Priority < surprise.Priority; };
  waiting.insert(std::ranges::find_if(waiting, isLess), std::move(surprise));
}

bool PopupQueue::CanShow(const Popup& surprise) const {
  constexpr double breath = 0.3;  // Gives a window that follows from the previous one the time to open first.
  if (surprise.Window && ui.WindowManager.GetActualWindow() == surprise.Window) return IsLobbyOpen();
  return freeSince > 0 && Engine::Time.UnscaledNow - freeSince >= breath &&
         (!surprise.IsMessage || ui.GetController<MainFrameController>()->GetMiddleContent()->CanShowMessages());
}

void PopupQueue::Frame() {
  if (!IsPlayerFree()) freeSince = 0;
  else if (freeSince <= 0) freeSince = Engine::Time.UnscaledNow;
  auto next = std::ranges::find_if(waiting, [this](const Popup& surprise) { return CanShow(surprise); });
  if (next == waiting.end()) return;
  std::function<void()> show = std::move(next->Show);
  waiting.erase(next);  // Erase it before the call, so that a failure doesn't block the rest of the queue.
  freeSince = 0;
  Engine::RunGuarded("a surprise", show);
}

}  // namespace Lib::Ui
