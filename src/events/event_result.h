#pragma once

#include <vector>

#include "inbox/message_windows.h"
#include "rewards/event_reward.h"
#include "ui/window.h"

namespace App::Ui {

// "EventLeaderboardRewardWindow": the player's result in a live event that has ended. Each tap claims one of the
// rewards. Opened by the inbox.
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
  void CollectPrize(const Prize& prize, const Ref<Engine::Object>& item);

  EventResultParams resultParams;
  size_t claimedIndex = 0;  // The index of the next reward to claim.
  std::vector<Ref<EventReward>> rewardItemList;
  std::vector<Prize> rewardList;  // Each contains a single kind of reward.
  int tmpSC = 0, tmpHC = 0;       // The player's coins and gems, including the rewards claimed so far.
};

}  // namespace App::Ui
