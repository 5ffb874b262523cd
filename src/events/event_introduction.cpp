#include "events/event_introduction.h"

#include "data/user.h"
#include "net/event_actions.h"
#include "progress/event_window_opener.h"
#include "ui/game.h"
#include "ui/text_ext.h"
#include "ui/ui_manager.h"
#include "ui_common/input_lock.h"
#include "ui_common/time_utils.h"
#include "ui_common/window_closer.h"

namespace App::Ui {

using Lib::Ui::Translate;
using enum EventModel::Status;
constexpr auto IntroductionInputLock = "EventIntroduction";

void EventIntroductionController::Created() {
  WindowController::Created();
  StartButton->Clicked.Add<&EventIntroductionController::HandleStartClick>(this);
  NextButton->Clicked.Add<&EventIntroductionController::HandleNextClick>(this);
  CloseButton->Clicked.Add(this, [this] { Context->WindowManager->CloseWindow(Name()); });
}

void EventIntroductionController::Init(const std::any& param) {
  // Create a new model, because the button that opened this window may still have the model of the event's previous
  // round.
  eventModel = std::make_shared<EventModel>(std::any_cast<EventModelPtr>(param)->Active().Id);
  const Db::LiveOpsEvent& event = eventModel->Data();
  NameText->SetText(Translate(event.Name));
  if (!event.EventSkin.empty()) MainImage->Show("LiveOpsEvents", event.EventSkin, /*onLoaded*/ {}, /*onFailed*/ [] {});
  CloseWhenExpired(
      *this, [this] { return eventModel->IsOngoing(); }, "STR_MISSED_EVENT");
  ShowState();
  eventModel->OnUpdate.Add<&EventIntroductionController::ShowState>(this);
  Engine::Run(this, UpdateEverySecond());
}

Engine::Coroutine EventIntroductionController::UpdateEverySecond() {
  while (true) {
    ShowState();
    co_await Engine::RealSeconds(1);
  }
}

// Shows whether the event has started and can be joined. Also called every second, because the event may start or end
// while the window is open, even before the server reports it.
void EventIntroductionController::ShowState() {
  const Db::LiveOpsEvent& event = eventModel->Data();
  EventModel::Status status = eventModel->Active().Status;
  float secondsToStart = eventModel->GetTimeLeftToStart();
  float secondsToEnd = eventModel->GetTimeLeftInSec();
  bool hasStarted = status != WAITING || secondsToStart <= 0;
  bool canJoin = hasStarted && (status == READY || status == WAITING) && secondsToEnd > 0;
  StartButton->Owner()->SetActive(canJoin);
  NextButton->Owner()->SetActive(status == ONGOING || status == CLOSING);
  DescText->SetText(Translate(hasStarted ? event.Description : event.WaitingDescription));
  if (!hasStarted) TimeText->SetText(Translate("STR_STARTS_IN") + " " + TimeUtils::FormatTime(secondsToStart));
  else if (secondsToEnd > 0) TimeText->SetText(Translate("STR_ENDS_IN") + " " + TimeUtils::FormatTime(secondsToEnd));
  else TimeText->SetText(Translate("STR_EVENT_ENDED"));
}

void EventIntroductionController::HandleStartClick() {
  auto onJoined = [this] { HandleNextClick(); };
  Player().Actions->Events->EnterLiveOpsEvent(eventModel->Active().Id,
                                              WithInputLock(this, onJoined, IntroductionInputLock));
}

void EventIntroductionController::HandleNextClick() {
  Context->WindowManager->CloseWindow(Name());
  EventWindowOpener::OpenFromIntroduction(eventModel);
}

}  // namespace App::Ui
