#pragma once

#include <memory>
#include <vector>

#include "battle/sim/battle_models.h"
#include "events/event_controller.h"
#include "ui_common/chest_data.h"
#include "ui_common/input_lock.h"
#include "ui_common/watch_ad_button.h"

namespace App::Ui {

// "BeatThemUpWindow": only the damage counts, and others are measured by it, too. Beside what one reaches alone stands
// what the best ones get.
class BeatThemUpController final : public EventController {
public:
  RequiredRef<Engine::Object> LeaderRewardItemPrefab;  // An EventLeaderboardReward.
  RequiredRef<Engine::Object> FinalRewardPanel;
  RequiredRef<Engine::ScrollView> LeaderboardPanel;
  std::vector<Color> ColorForLeaderboardItems;  // In turn.
  RequiredRef<Engine::Label> PlayerPoints, PlayerPosition;
  RequiredRef<Lib::Ui::Comp::CButton> LeaderBoardButton;
  FIELDS_WITH_BASE(EventController, LeaderRewardItemPrefab, FinalRewardPanel, LeaderboardPanel,
                   ColorForLeaderboardItems, PlayerPoints, PlayerPosition, LeaderBoardButton)

  void Created() override;

private:
  void DoCustomInit() override;
  void ShowLadderRewards();
  void SetPlayerPosition(int position);  // 0 for who has none yet.
  void HandleLeaderboardClick();

  RequestThrottle position;
};

// What a battle in such an event gave: "BeatEmUpRewardWindow". The coins can be doubled by watching an advertisement.
class BeatEmUpRewardController : public Lib::Ui::WindowController {
public:
  RequiredRef<Engine::Label> LblScore, LblCoins;
  RequiredRef<WatchAdButton> BtnWatchAd;
  RequiredRef<Lib::Ui::Comp::CButton> BtnOk;
  Ref<Engine::Object> DoubledCoinsEffect;
  FIELDS_WITH_BASE(WindowController, LblScore, LblCoins, BtnWatchAd, BtnOk, DoubledCoinsEffect)

  using WindowController::Init;
  // A shared_ptr<const Vis::BattleResult>; the "ChestData" lies in the PersistentData.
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
