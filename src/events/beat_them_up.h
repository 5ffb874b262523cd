#pragma once

#include <memory>
#include <vector>

#include "battle/sim/battle_models.h"
#include "events/event_controller.h"
#include "ui_common/chest_data.h"
#include "ui_common/input_lock.h"
#include "ui_common/watch_ad_button.h"

namespace App::Ui {

// "BeatThemUpWindow": a live event that is scored by damage. Shows the rewards for the player's own points next to the
// rewards for the top players.
class BeatThemUpController final : public EventController {
public:
  RequiredRef<Engine::Object> LeaderRewardItemPrefab;  // The JSON template of an EventLeaderboardReward.
  RequiredRef<Engine::Object> FinalRewardPanel;
  RequiredRef<Engine::ScrollView> LeaderboardPanel;
  std::vector<Color> ColorForLeaderboardItems;  // The rows cycle through these colours.
  RequiredRef<Engine::Label> PlayerPoints, PlayerPosition;
  RequiredRef<Lib::Ui::Comp::CButton> LeaderBoardButton;
  FIELDS_WITH_BASE(EventController, LeaderRewardItemPrefab, FinalRewardPanel, LeaderboardPanel,
                   ColorForLeaderboardItems, PlayerPoints, PlayerPosition, LeaderBoardButton)

  void Created() override;

private:
  void DoCustomInit() override;
  void ShowLadderRewards();
  void SetPlayerPosition(int position);  // Shows the player's rank. Pass 0 if the player isn't ranked yet.
  void HandleLeaderboardClick();

  RequestThrottle positionThrottle;
};

// "BeatEmUpRewardWindow": the result of a battle in a live event. The player can watch an ad to double the coins.
class BeatEmUpRewardController : public Lib::Ui::WindowController {
public:
  RequiredRef<Engine::Label> LblScore, LblCoins;
  RequiredRef<WatchAdButton> BtnWatchAd;
  RequiredRef<Lib::Ui::Comp::CButton> BtnOk;
  Ref<Engine::Object> DoubledCoinsEffect;
  FIELDS_WITH_BASE(WindowController, LblScore, LblCoins, BtnWatchAd, BtnOk, DoubledCoinsEffect)

  using WindowController::Init;
  // Expects a shared_ptr<const Vis::BattleResult>. Takes the reward from "ChestData" in the PersistentData.
  void Init(const std::any& param) override;
  void Created() override;

protected:
  std::shared_ptr<const Vis::BattleResult> battleResult;
  Data::ChestData chestData;

private:
  void SetCoins(int coins);
  void OnWatchAdClick();
  void DoubleReward();
};

}  // namespace App::Ui
