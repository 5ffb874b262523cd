/*
 * Holds back input while something is awaited, and limits how often a question is asked.
 * WhenTeamIsSaved runs its callback at once or hands it to a routine that keeps a FingersOff until
 * the team update is over. AsksSeldom stands apart and remembers only the time of its next turn.
 */
#include "kit/await.h"

#include "data/user.h"
#include "engine/core/routine.h"
#include "engine/system/clock.h"
#include "ui/game.h"
#include "ui/ui_manager.h"

namespace App::Ui {

using Lib::Ui::UiManager;

FingersOff::FingersOff(std::string owner, Wheel wheel) : owner(std::move(owner)) {
  // Needs this->owner, because the parameter of the same name has already been moved from.
  UiManager::Current()->ShowNetActionLoading(wheel != Wheel::AtOnce, this->owner, wheel == Wheel::WhenSlow);
}

void FingersOff::End() {
  Ref<UiManager> ui = UiManager::Current();
  // The flag is set even if the UI manager is gone, so a second call does nothing.
  if (!std::exchange(hasEnded, true) && ui) ui->HideNetActionLoading(owner);
}

// Without a user there is nothing to wait for, so a wait also ends when the user goes away.
static bool IsTeamOnItsWay() { return Game().User && Game().User->IsWaitingForTeamUpdate; }

static Engine::Routine WaitForTeam(std::function<void()> then) {
  FingersOff meanwhile("WaitForTeamUpdate", FingersOff::Wheel::AtOnce);
  co_await Engine::Until([] { return !IsTeamOnItsWay(); });
  // Input is given back before the callback runs, so the callback may open windows or start a wait
  // of its own.
  meanwhile.End();
  then();
}

void WhenTeamIsSaved(std::function<void()> then) {
  if (!IsTeamOnItsWay()) return then();
  // Runs on the UI manager, not on the caller, so the callback can come after the caller's window
  // has closed.
  Engine::Run(UiManager::Current(), WaitForTeam(std::move(then)));
}

// By the clock: an answer grows old in a pocket, too.
bool AsksSeldom::IsTime() {
  constexpr double fresh = 30;  // Seconds.
  auto now = double(Engine::Clock::UtcSeconds());
  // Asked at 1000, next is 1030: at 1010 the answer is no, with 20 seconds left. If the clock
  // falls back to 500, 530 seconds would be left, more than any real wait, so the answer is yes.
  if (now < next && next - now <= fresh) return false;  // Else the clock was set back.
  next = now + fresh;
  return true;
}

}  // namespace App::Ui
