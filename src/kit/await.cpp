#include "kit/await.h"

#include "engine/system/clock.h"
#include "ui/ui_manager.h"

namespace App::Ui {

using Lib::Ui::UiManager;

FingersOff::FingersOff(std::string owner, Wheel wheel) : owner(std::move(owner)) {
  UiManager::Current()->ShowNetActionLoading(wheel != Wheel::AtOnce, this->owner, wheel == Wheel::WhenSlow);
}

void FingersOff::End() {
  Ref<UiManager> ui = UiManager::Current();
  if (!std::exchange(hasEnded, true) && ui) ui->HideNetActionLoading(owner);
}

// By the clock: an answer grows old in a pocket, too.
bool AsksSeldom::IsTime() {
  constexpr double fresh = 30;  // Seconds.
  auto now = double(Engine::Clock::UtcSeconds());
  if (now < next && next - now <= fresh) return false;  // Else the clock was set back.
  next = now + fresh;
  return true;
}

}  // namespace App::Ui
