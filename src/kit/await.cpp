#include "kit/await.h"

#include "engine/core/frame_time.h"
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

bool AsksSeldom::IsTime() {
  constexpr double fresh = 30;  // Seconds.
  bool isTime = Engine::Time.UnscaledNow >= next;
  if (isTime) next = Engine::Time.UnscaledNow + fresh;
  return isTime;
}

}  // namespace App::Ui
