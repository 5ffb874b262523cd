#include "ui_common/input_lock.h"

#include "data/user.h"
#include "engine/core/coroutine.h"
#include "engine/system/clock.h"
#include "ui/game.h"
#include "ui/ui_manager.h"

namespace App::Ui {

using Lib::Ui::UiManager;

InputLock::InputLock(std::string owner, Spinner spinner) : owner(std::move(owner)) {
  UiManager::Current()->ShowNetActionLoading(spinner != Spinner::Immediate, this->owner, spinner == Spinner::Delayed);
}

void InputLock::End() {
  Ref<UiManager> ui = UiManager::Current();
  if (!std::exchange(hasEnded, true) && ui) ui->HideNetActionLoading(owner);
}

static bool IsTeamUpdatePending() { return Game().User && Game().User->IsWaitingForTeamUpdate; }

static Engine::Coroutine WaitForTeam(std::function<void()> then) {
  InputLock lock("WaitForTeamUpdate", InputLock::Spinner::Immediate);
  co_await Engine::Until([] { return !IsTeamUpdatePending(); });
  lock.End();
  then();
}

void WhenTeamIsSaved(std::function<void()> then) {
  if (!IsTeamUpdatePending()) return then();
  Engine::Run(UiManager::Current(), WaitForTeam(std::move(then)));
}

// Uses the system clock, because a response also becomes outdated while the device sleeps.
bool RequestThrottle::TryAcquire() {
  constexpr double validSeconds = 30;
  auto now = double(Engine::Clock::UtcSeconds());
  // A remaining time of more than `validSeconds` means that the clock was set back.
  if (now < nextAllowed && nextAllowed - now <= validSeconds) return false;
  nextAllowed = now + validSeconds;
  return true;
}

}  // namespace App::Ui
