#pragma once

#include <vector>

#include "inbox/message_windows.h"
#include "rewards/event_reward.h"
#include "ui/window.h"

namespace App::Ui {

// "EventLeaderboardRewardWindow", when a live event is over: how well the player did, and what they get for it, one
// thing with every tap. The inbox opens it.
class EventLeaderRewardController final : public Lib::Ui::WindowController {
public:
  RequiredRef<Lib::Ui::Comp::CButton> BtnClaim;
  RequiredRef<Engine::Label> LblEventName, LblWinnerDesc, LblLoserDesc, LblButton;
  RequiredRef<Engine::Object> PnlWinner, PnlLoser, PnlRewards;
  FIELDS_WITH_BASE(WindowController, BtnClaim, LblEventName, LblWinnerDesc, LblLoserDesc, LblButton, PnlWinner,
                   PnlLoser, PnlRewards)

  using WindowController::Init;
  void Init(const std::any& param) override;
  void Created() override;

private:
  using Prize = Usr::Data::LiveOpsEventReward;
  void BuildRewards();
  void ClaimClick();
  void Collect(const Prize& prize, const Ref<Engine::Object>& item);

  EventResultParams resultParams;
  size_t claimedIndex = 0;  // The next one to collect.
  std::vector<Ref<EventReward>> rewardItemList;
  std::vector<Prize> rewardList;  // Of one kind each.
  int tmpSC = 0, tmpHC = 0;       // What the player owns with all that is collected.
};

}  // namespace App::Ui
