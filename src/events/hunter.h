#pragma once

#include <vector>

#include "events/beat_them_up.h"

namespace App::Ui {

// "HunterWindow": only the cards named for the next step score.
class HunterEventController final : public EventController {
public:
  Must<Engine::Object> CardCheckerRes;  // Lies on those that are in the team.
  Must<Engine::Object> PnlCards;
  Must<Engine::Label> PlayerPoints;
  Must<Lib::Ui::Comp::CButton> LeaderBoardButton;
  FIELDS_AFTER(EventController, CardCheckerRes, PnlCards, PlayerPoints, LeaderBoardButton)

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
    Must<Engine::Label> Name, Kills, Score;
    FIELDS(Name, Kills, Score)
  };
  std::vector<Row> Rows;  // From Common to Legendary.
  Must<Engine::Label> LblTotalKills;
  Must<Engine::Object> PnlCoins;
  Must<EventWorld> World;
  FIELDS_AFTER(BeatEmUpRewardController, Required(Rows), LblTotalKills, PnlCoins, World)

  using BeatEmUpRewardController::Init;
  void Init(const std::any& param) override;
};

}  // namespace App::Ui
