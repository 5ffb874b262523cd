/*
 * Shows or hides the notification and keeps its countdown current. Timer ticks, live-ops updates
 * and the UI events chosen in the template all lead to Refresh, which looks up the booster again
 * each time, so no pointer to it is kept between calls.
 */
#include "player/booster_notification.h"

#include <algorithm>

#include "data/user.h"
#include "engine/canvas/layout.h"
#include "ui/game.h"
#include "ui/text_ext.h"
#include "ui/ui_manager.h"
#include "ui_common/time_utils.h"

namespace App::Ui {

using Lib::Ui::UiManager;

void BoosterEventNotification::Created() {
  UiManager& ui = *UiManager::Current();
  Lib::Ui::Evt::Event::Register<&BoosterEventNotification::OnEventReceived>(this);
  ui.OnTimerTick.Add<&BoosterEventNotification::Refresh>(this);
  // In the gallery (scenes for developers), there is no player.
  if (ui.Context.User) Player().Events.OnLiveOpsUpdated.Add<&BoosterEventNotification::Refresh>(this);
  Refresh();
}

// Returns null without a player or outside the booster's time. Both limits are exclusive: from
// 1000 to 5000, it is active from 1001 to 4999.
const Usr::Data::LiveOpsBooster* BoosterEventNotification::GetActiveBooster() const {
  Ref<Usr::User> user = Game().User;
  const Usr::Data::LiveOpsBooster* booster = user ? user->GetLiveOpsBooster(BoosterType) : nullptr;
  int64_t now = TimeUtils::UnixTimeNowMilliseconds();
  return booster && booster->StartTime < now && now < booster->EndTime ? booster : nullptr;
}

void BoosterEventNotification::Refresh() {
  const Usr::Data::LiveOpsBooster* booster = GetActiveBooster();
  RootGo->SetActive(booster != nullptr);
  Ref<Engine::LayoutElement> layoutElement = Get<Engine::LayoutElement>();
  bool shouldIgnore = !booster;  // Without a booster, the next notification moves up.
  // Refresh runs on every timer tick, so the layout is only touched when the value changes.
  if (layoutElement && layoutElement->Ignore != shouldIgnore) layoutElement->SetIgnore(shouldIgnore);
  if (!booster) return;
  auto secondsLeft = float(booster->EndTime - TimeUtils::UnixTimeNowMilliseconds()) / 1000;
  if (Countdown) Countdown->SetText(TimeUtils::FormatTime(secondsLeft, TimeUtils::TimeMode::DD_HH_MM_SS));
  // Without the cast, std::to_string would write a floating-point 2 as "2.000000".
  if (Description)
    Description->SetText(Words.empty() ? std::to_string(int(booster->BoosterCoef)) + "X" : Lib::Ui::Translate(Words));
}

// Type and Param must both match the same entry.
void BoosterEventNotification::OnEventReceived(const Lib::Ui::Evt::Event& event) {
  bool shouldRefresh = std::ranges::any_of(RefreshEvents, [&](const auto& refreshEvent) {
    return refreshEvent.Type == event.Type && refreshEvent.Param == event.Param;
  });
  if (shouldRefresh) Refresh();
}

}  // namespace App::Ui
