#pragma once

#include <functional>

#include "cards/card_controller.h"
#include "data/chest_records.h"

namespace App::Ui {

// What a league gives to whoever reaches it: copies of a card, and a way into a fight for it.
class LeagueRewardController final : public Engine::Component {
public:
  RequiredRef<Engine::Object> RewardCardContainer;
  RequiredRef<Engine::Label> RewardCardCounter, TrophiesRequirement;
  RequiredRef<Lib::Ui::Comp::CButton> Button;
  RequiredRef<Engine::Object> Claim;  // The mark of one that the player has.
  FIELDS(RewardCardContainer, RewardCardCounter, TrophiesRequirement, Button, Claim)

  void Init(const Db::LeagueDefinition& league, bool alreadyClaimed);
  void SetFightButtonAction(std::function<void()> action);
  void Reset();
  void Destroyed() override { Reset(); }

private:
  Ref<CardController> rewardCard;
};

namespace NewArenaUtils {
Ref<CardController> CreateRewardCard(const std::string& cardId);  // Only to be looked at.
}

}  // namespace App::Ui
