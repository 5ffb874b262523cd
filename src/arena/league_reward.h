#pragma once

#include <functional>

#include "cards/card_controller.h"
#include "data/chest_records.h"

namespace App::Ui {

// Shows a league's reward (copies of a card), the trophies required for it, and a button that starts a battle.
class LeagueRewardController final : public Engine::Component {
public:
  RequiredRef<Engine::Object> RewardCardContainer;
  RequiredRef<Engine::Label> RewardCardCounter, TrophiesRequirement;
  RequiredRef<Lib::Ui::Comp::CButton> Button;
  RequiredRef<Engine::Object> Claim;  // The check mark on a reward that the player has already claimed.
  FIELDS(RewardCardContainer, RewardCardCounter, TrophiesRequirement, Button, Claim)

  void Init(const Db::LeagueDefinition& league, bool alreadyClaimed);
  void SetFightButtonAction(std::function<void()> action);
  void Reset();
  void Destroyed() override { Reset(); }

private:
  Ref<CardController> rewardCard;
};

namespace NewArenaUtils {
// Creates a card that can't be dragged. A tap only shows its name.
Ref<CardController> CreateRewardCard(const std::string& cardId);
}  // namespace NewArenaUtils

}  // namespace App::Ui
