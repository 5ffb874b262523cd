#pragma once

#include <vector>

#include "events/beat_them_up.h"

namespace App::Ui {

// "HunterWindow": only the cards named for the next step score.
class HunterEventController final : public EventController {
public:
  RequiredRef<Engine::Object> CardCheckerRes;  // Lies on those that are in the team.
  RequiredRef<Engine::Object> PnlCards;
  RequiredRef<Engine::Label> PlayerPoints;
  RequiredRef<Lib::Ui::Comp::CButton> LeaderBoardButton;
  FIELDS_WITH_BASE(EventController, CardCheckerRes, PnlCards, PlayerPoints, LeaderBoardButton)

  void Created() override;

private:
  void DoCustomInit() override;
  void HandleFightClick() override;
  void CreateRequiredCards();
  void ArrangeCards(float count, float scale);
  void SetCardChecker(const CardController& card, bool hasUnit);

  bool hasRequiredUnit = false;  // It stays so: the versus window looks at the team once more.
  std::vector<Ref<CardController>> requiredCards;
};

// "HunterResultWindow": whom the hunters got in a battle.
class HunterResultController final : public BeatEmUpRewardController {
public:
  struct Row {
    RequiredRef<Engine::Label> Name, Kills, Score;
    FIELDS(Name, Kills, Score)
  };
  std::vector<Row> Rows;  // From Common to Legendary.
  RequiredRef<Engine::Label> LblTotalKills;
  RequiredRef<Engine::Object> PnlCoins;
  RequiredRef<EventTheme> World;
  FIELDS_WITH_BASE(BeatEmUpRewardController, Required(Rows), LblTotalKills, PnlCoins, World)

  using BeatEmUpRewardController::Init;
  void Init(const std::any& param) override;
};

}  // namespace App::Ui
