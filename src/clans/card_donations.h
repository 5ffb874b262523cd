#pragma once

#include "base/event.h"
#include "engine/canvas/label.h"
#include "net/clan_actions.h"
#include "ui/button.h"

namespace App::Ui {

class ChatController;

// Tracks the day that the player's daily donation limits apply to. The day starts with the first donation, not at
// midnight.
class ChatCardDailyDonation : public Tracked {
public:
  // Sent once a second until the day is over. The last value is negative.
  ::Event<int64_t /*secondsLeft*/> OnCountdown;
  ::Event<> OnDailyReset;

  static int64_t GetCountdown();  // Returns the number of seconds until the day ends. Zero or negative if it has ended.
  bool IsCountdownRunning() const { return isCountdownRunning; }
  void Init();
  void OnTimeTick();

private:
  bool isCountdownRunning = false;
};

// Controls the button for requesting cards from the clan. After a request, the button is disabled for hours or days.
class ChatCardRequester : public Tracked {
public:
  void Init(ChatController& chat);
  void OpenCardRequestWindow();
  void RequestCard(const std::string& cardId);
  void OnTimeTick();

private:
  void EnableRequestCardBtn(bool isEnabled);

  Ref<ChatController> chatCntr;
  bool canRequestCard = false;
};

}  // namespace App::Ui
