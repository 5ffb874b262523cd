#pragma once

#include <string>
#include <vector>

#include "engine/canvas/image.h"
#include "engine/canvas/label.h"
#include "engine/canvas/scroll_view.h"
#include "events/event_theme.h"
#include "rewards/event_reward.h"
#include "ui/button.h"
#include "ui/window.h"

namespace App::Ui {

// What there is to do in a live event just now.
struct EventMode {
  bool HasClaim = false;   // A reward waits: that comes first.
  bool IsWon = false;      // There is nothing more to reach.
  bool IsOver = false;     // The time is up.
  bool IsWaiting = false;  // The next part hasn't begun yet.
  bool CanSkip = false;
};

// All that is seen of a live event: who waits there, what there is to win on the way, and the one thing to press.
class EventView : public Lib::Ui::Window {
public:
  using Button = Ref<Lib::Ui::Comp::CButton>;

  RequiredRef<Lib::Ui::Comp::CButton> ClaimButton, FightButton, SkipButton, StaminaButton, BackButton;
  Button LimitedOfferBtn;
  RequiredRef<Engine::Object> RewardPanel, PnlStamina;
  RequiredRef<Engine::Label> SkipButtonText, TimeLeftText, ProgressText, EventEndedText, NameText;
  Ref<Engine::Label> PhaseTimeLeftText, CongratzText;
  RequiredRef<Engine::Image> ProgressBar;
  RequiredRef<Engine::ScrollView> ScrollRect;
  Ref<Engine::Object> ClaimGlow;
  RequiredRef<EventTheme> World;
  FIELDS_WITH_BASE(Window, ClaimButton, FightButton, SkipButton, StaminaButton, BackButton, LimitedOfferBtn,
                   RewardPanel, PnlStamina, SkipButtonText, TimeLeftText, ProgressText, EventEndedText, NameText,
                   PhaseTimeLeftText, CongratzText, ProgressBar, ScrollRect, ClaimGlow, World)

  void SetMode(const EventMode& mode);
  void SetSkipButtonText(const std::string& text, const std::string& icon, int value);
  void SetTimeLeft(const std::string& text, float secondsLeft);
  void SetNextPhaseTimeLeft(const std::string& text, float secondsLeft);
  void SetLimitedOffer(bool has) { hasLimitedOffer = has; }

  void AddRewardItem(EventReward& item);
  // Each at its place on the bar.
  void SetRewards(const std::vector<Ref<EventReward>>& items, const EventModel& model);
  void ScrollToItem(const std::string& itemName);

  void Created() override;

protected:
  void OnClose() override;

private:
  bool hasLimitedOffer = false;
};

}  // namespace App::Ui
