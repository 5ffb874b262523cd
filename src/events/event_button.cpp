/*
 * Shows a news item as a button with an image and, if wanted, a countdown. Init fills it in and
 * subscribes UpdateTimer to the UI timer, which destroys the button when the time is up.
 */
#include "events/event_button.h"

#include "ui/text_ext.h"
#include "ui/ui_manager.h"
#include "ui_common/time_utils.h"

namespace App::Ui {

using Lib::Ui::Translate;

void EventButtonController::Init(GameEventsController::News message, Callback onClick, Callback onEnded,
                                 Callback loadingFinished, Callback loadingFailed) {
  EventMsg = std::move(message);
  onEventEnded = std::move(onEnded);
  std::string title = Translate(EventMsg->LocalizedMenuTitle);
  LblTitle->SetText(title.empty() ? Translate(EventMsg->LocalizedTitle) : title);
  LblTimer->Owner()->Parent()->SetActive(EventMsg->ShowTimer);
  BtnEvent->Clicked.Add(this, [this, onClick = std::move(onClick)] { onClick(*this); });
  ShowNewExlamationMark(Context->GameEventsController->CheckIsNew(EventMsg->Id));
  EventImage->Show(
      "Events", EventMsg->Image,
      [this, loadingFinished = std::move(loadingFinished)] {
        if (loadingFinished) loadingFinished(*this);
      },
      [this, loadingFailed = std::move(loadingFailed)] {
        if (loadingFailed) loadingFailed(*this);
      });
  Context->UiManager->OnTimerTick.Add<&EventButtonController::UpdateTimer>(this);
  // If the item has already ended, this call runs onEnded and destroys the button before Init
  // returns.
  UpdateTimer();
}

void EventButtonController::UpdateTimer() {
  bool isEndless = EventMsg->LastsUntil == -1;
  if (!EventMsg->ShowTimer || isEndless) return;
  // LastsUntil is in milliseconds and the clock in seconds, hence the division.
  int64_t remainingSeconds = EventMsg->LastsUntil / 1000 - TimeUtils::UnixTimeNow();
  LblTimer->SetText(TimeUtils::FormatTime(float(std::max<int64_t>(remainingSeconds, 0))));
  if (remainingSeconds > 0) return;
  // Unsubscribes first, so that no later tick can report the end twice.
  Context->UiManager->OnTimerTick.Remove<&EventButtonController::UpdateTimer>(this);
  if (onEventEnded) onEventEnded(*this);
  Owner()->Destroy();
}

}  // namespace App::Ui
