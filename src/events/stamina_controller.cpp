/*
 * Keeps the stamina display of an event up to date with a coroutine that rereads the model every
 * second.
 */
#include "events/stamina_controller.h"

#include <algorithm>
#include <cmath>

#include "ui/resource_lists.h"
#include "ui/text_ext.h"
#include "ui/ui_manager.h"
#include "ui_common/time_utils.h"

namespace App::Ui {

using Lib::Ui::Translate;

void StaminaController::Set(EventModelPtr model) {
  eventModel = std::move(model);
  // Ends the loop for the previous model, so that two loops never write to the same labels.
  refreshCoroutine.Stop();
  if (Owner()->IsActive()) refreshCoroutine = Engine::Run(this, RefreshEverySecond());
}

float StaminaController::GetReplenishTimeSec() const {
  // Milliseconds. At least 1, because the remainder below can't be taken with 0. If the period is
  // 300000 and 720000 have elapsed, 120000 of the current period are over and 180 seconds remain.
  int64_t replenishPeriod = std::max(eventModel->Data().StaminaReplenish, 1);
  int64_t elapsed = TimeUtils::UnixTimeNowMilliseconds() - eventModel->Active().LastStaminaTick;
  return float(std::max<int64_t>(0, replenishPeriod - elapsed % replenishPeriod)) / 1000;
}

// Rounds up, so 181 seconds are shown as 4 minutes.
long StaminaController::GetMinutesToNextStamina() const { return std::lround(std::ceil(GetReplenishTimeSec() / 60)); }

Engine::Coroutine StaminaController::RefreshEverySecond() {
  while (true) {
    int stamina = eventModel->GetCurrentStamina();
    int maxStamina = eventModel->Data().MaxStamina;
    StaminaText->SetText(std::to_string(stamina));
    MaxStaminaText->SetText("/" + std::to_string(maxStamina));
    ReplenishTime->SetText(Translate("STR_REFILL_IN") + ": " + std::to_string(GetMinutesToNextStamina()) + " " +
                           Translate("STR_MINUTE_M"));
    bool canRefill = stamina < maxStamina && eventModel->Active().Status == EventModel::Status::ONGOING;
    ReplenishTime->SetEnabled(canRefill);
    RefillButton->SetEnabled(canRefill);
    RefillButton->GreyUnless(canRefill);
    co_await Engine::RealSeconds(1);
  }
}

}  // namespace App::Ui
