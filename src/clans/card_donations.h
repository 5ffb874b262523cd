#pragma once

#include "base/event.h"
#include "engine/canvas/label.h"
#include "net/clan_actions.h"
#include "ui/button.h"

namespace App::Ui {

class ChatController;

// The day for which a player's donations are counted and limited. It begins with the first donation, not at midnight.
class ChatCardDailyDonation : public Tracked {
public:
  // Sent once a second during this day, the last time with a negative value.
  ::Event<int64_t /*seconds*/> OnCountdown;
  ::Event<> OnDailyReset;

  static int64_t GetCountdown();  // Returns the seconds until this day ends, 0 or less if it has ended.
  bool IsCountdownRunning() const { return isCountdownRunning; }
  void Init();
  void OnTimeTick();

private:
  bool isCountdownRunning = false;
};

// Controls the button that requests cards from the clan. After a request, it is disabled for some hours.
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
