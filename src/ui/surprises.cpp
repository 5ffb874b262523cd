/*
 * Queues callbacks that show something unasked, and runs them when the player isn't busy. Frame
 * first updates how long the player has been free, then runs at most one waiting callback that
 * CanCome accepts.
 */
#include "ui/surprises.h"

#include <algorithm>

#include "engine/core/frame_time.h"
#include "engine/system/log.h"
#include "ui/main_frame.h"
#include "ui/ui_manager.h"

namespace Lib::Ui {

bool Surprises::StandsLobby() const {
  Ref<MainFrameController> frame = ui.GetController<MainFrameController>();
  return frame && frame->Owner()->IsActive() && frame->GetMiddleContent() && !ui.IsChangingScene();
}

bool Surprises::IsPlayerFree() const {
  // StandsLobby has to be checked first, because the last condition uses the main frame and its
  // middle content.
  if (!StandsLobby() || ui.WindowManager.GetWindowsCount() > 0 || ui.SceneCanvas->NetActionLoading->IsActive())
    return false;
  return !(ui.Tutorial && ui.Tutorial->IsTeaching()) &&
         ui.GetController<MainFrameController>()->GetMiddleContent()->CanBeInterrupted();
}

void Surprises::Add(std::function<void()> show, int priority, Ref<WindowController> where) {
  Add({std::move(show), priority, where});
}
void Surprises::AddLetter(std::function<void()> show, int priority) {
  Add({.Show = std::move(show), .Priority = priority, .IsLetter = true});
}
void Surprises::Add(Surprise surprise) {
  // Sorts by falling priority, and equal priorities keep their order of arrival. With 5, 3, 3
  // waiting, a 4 goes after the 5 and another 3 goes last.
  auto isLess = [&](const Surprise& other) { return other.Priority < surprise.Priority; };
  waiting.insert(std::ranges::find_if(waiting, isLess), std::move(surprise));
}

bool Surprises::CanCome(const Surprise& surprise) const {
  constexpr double breath = 0.3;  // What one window leads to comes before the next surprise.
  // A surprise meant for the current window skips the pause and may come although a window is
  // open.
  if (surprise.Where && ui.WindowManager.GetActualWindow() == surprise.Where) return StandsLobby();
  return freeSince > 0 && Engine::Time.UnscaledNow - freeSince >= breath &&
         (!surprise.IsLetter || ui.GetController<MainFrameController>()->GetMiddleContent()->TakesLetters());
}

void Surprises::Frame() {
  if (!IsPlayerFree()) freeSince = 0;
  else if (freeSince <= 0) freeSince = Engine::Time.UnscaledNow;
  // A surprise that can't come yet doesn't block those behind it.
  auto next = std::ranges::find_if(waiting, [this](const Surprise& surprise) { return CanCome(surprise); });
  if (next == waiting.end()) return;
  std::function<void()> show = std::move(next->Show);
  waiting.erase(next);  // First: one that fails mustn't keep the others waiting.
  // The next ordinary surprise has to wait for the full pause again.
  freeSince = 0;
  Engine::Guard("a surprise", show);
}

}  // namespace Lib::Ui
