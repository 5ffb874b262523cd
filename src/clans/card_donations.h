#pragma once

#include "base/event.h"
#include "engine/canvas/label.h"
#include "net/clan_actions.h"
#include "ui/button.h"

namespace App::Ui {

class ChatController;

// The day in which a player can give only so many cards. It begins with their first gift.
class ChatCardDailyDonation : public Tracked {
public:
  ::Event<int64_t /*seconds*/> OnCountdown;  // Once a second while it runs; the last time below 0.
  ::Event<> OnDailyReset;

  static int64_t GetCountdown();  // Seconds until it is over; 0 or below when it is.
  bool IsCountdownRunning() const { return isCountdownRunning; }
  void Init();
  void OnTimeTick();

private:
  bool isCountdownRunning = false;
};

// The button by which the player asks the clan for cards. It has to rest for some hours after that.
class ChatCardRequester : public Tracked {
public:
  void Init(ChatController& chat);
  void OpenCardRequestWindow();
  void RequestCard(const std::string& cardId);
  void OnTimeTick();

private:
  void EnableRequestCardBtn(bool state);

  Ref<ChatController> chatCntr;
  bool canRequestCard = false;
};

}  // namespace App::Ui
