#include "ui_common/input_lock.h"

#include "data/user.h"
#include "engine/core/coroutine.h"
#include "engine/system/clock.h"
#include "ui/game.h"
#include "ui/ui_manager.h"

namespace App::Ui {

using Lib::Ui::UiManager;

InputLock::InputLock(std::string owner, Spinner spinner) : owner(std::move(owner)) {
  bool isInvisible = spinner != Spinner::Immediate, useDelay = spinner == Spinner::Delayed;
  UiManager::Current()->ShowNetActionLoading(isInvisible, this->owner, useDelay);
}

void InputLock::End() {
  Ref<UiManager> ui = UiManager::Current();
  if (!std::exchange(hasEnded, true) && ui) ui->HideNetActionLoading(owner);
}

static bool IsTeamUpdatePending() { return Game().User && Game().User->IsWaitingForTeamUpdate; }

static Engine::Coroutine WaitForTeamUpdate(std::function<void()> onSaved) {
  InputLock lock("WaitForTeamUpdate", InputLock::Spinner::Immediate);
  co_await Engine::Until([] { return !IsTeamUpdatePending(); });
  lock.End();
  onSaved();
}

void WhenTeamIsSaved(std::function<void()> onSaved) {
  if (!IsTeamUpdatePending()) return onSaved();
  Engine::Run(UiManager::Current(), WaitForTeamUpdate(std::move(onSaved)));
}

// Uses the system clock, because the data on the screen also becomes outdated while the device sleeps.
bool RequestThrottle::TryAcquire() {
  constexpr double secondsBetweenRequests = 30;
  auto now = double(Engine::Clock::UtcSeconds());
  // A remaining time of more than `secondsBetweenRequests` means that the clock was set back.
  if (now < nextRequestTime && nextRequestTime - now <= secondsBetweenRequests) return false;
  nextRequestTime = now + secondsBetweenRequests;
  return true;
}

}  // namespace App::Ui
