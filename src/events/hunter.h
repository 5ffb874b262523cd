#pragma once

#include <vector>

#include "events/beat_them_up.h"

namespace App::Ui {

// "HunterWindow": only the cards named for the next step score.
class HunterEventController final : public EventController {
public:
  Ref<Engine::Object> CardCheckerRes;  // Lies on those that are in the team.
  Ref<Engine::Object> PnlCards;
  Ref<Engine::Label> PlayerPoints;
  Ref<Lib::Ui::Comp::CButton> LeaderBoardButton;
  FIELDS_AFTER(EventController, Required(CardCheckerRes), Required(PnlCards), Required(PlayerPoints),
               Required(LeaderBoardButton))

  void Created() override;

private:
  void DoCustomInit() override;
  void HandleFightClick() override;
  void CreateRequiredCards();
  void ArrangeCards(float count, float scale);
  void SetCardChecker(const CardController& card, bool hasUnit);

  bool hasRequiredUnit = false;
  std::vector<Ref<CardController>> requiredCards;
};

// "HunterResultWindow": whom the hunters got in a battle.
class HunterResultController final : public BeatEmUpRewardController {
public:
  struct Row {
    Ref<Engine::Label> Name, Kills, Score;
    FIELDS(Required(Name), Required(Kills), Required(Score))
  };
  std::vector<Row> Rows;  // From Common to Legendary.
  Ref<Engine::Label> LblTotalKills;
  Ref<Engine::Object> PnlCoins;
  Ref<EventWorld> World;
  FIELDS_AFTER(BeatEmUpRewardController, Required(Rows), Required(LblTotalKills), Required(PnlCoins), Required(World))

  using BeatEmUpRewardController::Init;
  void Init(const std::any& param) override;
};

}  // namespace App::Ui
