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

// The state of a live event. Determines what EventView shows.
struct EventMode {
  bool HasClaim = false;   // There is a reward to claim before the next battle.
  bool IsWon = false;      // The maximum number of points has been reached. Never true for events scored by points.
  bool IsOver = false;     // The time is up.
  bool IsWaiting = false;  // The next phase hasn't started yet.
  bool CanSkip = false;
};

// The content of a live event's window: its theme, a progress bar with the rewards, and the button for the next step.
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
  RequiredRef<EventTheme> Theme;
  FIELDS_WITH_BASE(Window, ClaimButton, FightButton, SkipButton, StaminaButton, BackButton, LimitedOfferBtn,
                   RewardPanel, PnlStamina, SkipButtonText, TimeLeftText, ProgressText, EventEndedText, NameText,
                   PhaseTimeLeftText, CongratzText, ProgressBar, ScrollRect, ClaimGlow, Theme)

  void SetMode(const EventMode& mode);
  void SetSkipButtonText(const std::string& text, const std::string& icon, int value);
  void SetTimeLeft(const std::string& text, float secondsLeft);
  void SetNextPhaseTimeLeft(const std::string& text, float secondsLeft);
  void SetLimitedOffer(bool hasOffer) { hasLimitedOffer = hasOffer; }

  void AddRewardItem(EventReward& item);
  // Places each reward at its position on the progress bar.
  void SetRewards(const std::vector<Ref<EventReward>>& items, const EventModel& model);
  void ScrollToItem(const std::string& itemName);

  void Created() override;

protected:
  void OnClose() override;

private:
  bool hasLimitedOffer = false;
};

}  // namespace App::Ui
