/*
 * Provides three small components that change what an object shows: a badge with a count, a time
 * limit for visibility and a countdown. The badge changes only when Show is called, the time limit
 * is checked in every Frame, and the countdown is refreshed by the UiManager's timer tick between
 * Init and Reset.
 */
#include "ui_common/badges.h"

#include "engine/core/world.h"
#include "ui/resource_lists.h"
#include "ui/ui_manager.h"
#include "ui_common/time_utils.h"

namespace App::Ui {

using Lib::Ui::UiManager;

void NotificationIconBase::Created() {
  Ref<Engine::Object> badgePrefab = UiManager::Current()->Resources->GetGameObjectRes("NotificationIcon");
  if (badgePrefab)
    lblCount = Engine::Instantiate(badgePrefab, Owner())->FindInChildren<Engine::Label>(Engine::Include::Inactive);
}

void NotificationIconBase::Show(int count) {
  // The label is null if the prefab wasn't found. The object then keeps its current visibility.
  if (!lblCount) return;
  lblCount->SetText(std::to_string(count));
  Owner()->SetActive(count > 0);
}

void ObjectTimeDeactivator::CreateDeactivator(int64_t deactivationTimeMs, Engine::Object& object) {
  // A second call for the same object reuses the component and replaces its time. If the time has
  // already passed, the next Frame hides the object again.
  object.GetOrAdd<ObjectTimeDeactivator>()->deactivationTimeMs = deactivationTimeMs;
  object.SetActive(true);
}

void ObjectTimeDeactivator::Frame() {
  if (deactivationTimeMs != -1 && deactivationTimeMs < TimeUtils::UnixTimeNowMilliseconds()) Owner()->SetActive(false);
}

void OpenTimer::Init(int64_t startTimeMs, int64_t totalTime, std::function<void()> onFinishAction) {
  // Refreshes the text before the new callback is set, so that a first Init with an end time in
  // the past calls onFinishAction only at the next tick.
  SetStartEndTime(startTimeMs, totalTime);
  onFinished = std::move(onFinishAction);
  UiManager::Current()->OnTimerTick.Remove<&OpenTimer::Refresh>(this);  // Init may be called again.
  UiManager::Current()->OnTimerTick.Add<&OpenTimer::Refresh>(this);
}

void OpenTimer::SetStartEndTime(int64_t startTimeMs, int64_t totalTime) {
  endTimeMs = startTimeMs + totalTime;
  Refresh();
}

void OpenTimer::Reset() {
  onFinished = nullptr;
  endTimeMs = 0;
  TextField->SetText(TimeUtils::SecToMSFormat(0));
  UiManager::Current()->OnTimerTick.Remove<&OpenTimer::Refresh>(this);
}

void OpenTimer::Refresh() {
  double secondsRemaining = GetSecondsRemaining();
  TextField->SetText(secondsRemaining >= 3600 ? TimeUtils::SecToHMFormat(secondsRemaining)
                                              : TimeUtils::SecToMSFormat(secondsRemaining));
  auto callback = onFinished;  // Copied, because the callback may call Reset.
  if (callback && secondsRemaining <= 0) callback();
}

double OpenTimer::GetSecondsRemaining() const {
  // Dividing as double keeps the fraction: 999 ms are 0.999 seconds. An integer division would
  // give 0, and Refresh would call the callback too early.
  return double(endTimeMs - TimeUtils::UnixTimeNowMilliseconds()) / 1000;
}

}  // namespace App::Ui
