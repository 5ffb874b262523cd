#pragma once

#include <vector>

#include "events/beat_them_up.h"

namespace App::Ui {

// "HunterWindow": a live event in which only certain cards, the hunters, score points. Shows the hunters for the next
// reward tier.
class HunterEventController final : public EventController {
public:
  RequiredRef<Engine::Object> CardCheckerRes;  // The template of the check mark on cards in the player's team.
  RequiredRef<Engine::Object> PnlCards;
  RequiredRef<Engine::Label> PlayerPoints;
  RequiredRef<Lib::Ui::Comp::CButton> LeaderBoardButton;
  FIELDS_WITH_BASE(EventController, CardCheckerRes, PnlCards, PlayerPoints, LeaderBoardButton)

  void Created() override;

private:
  void DoCustomInit() override;
  void HandleFightClick() override;
  void CreateRequiredCards();
  CardController& ShowRequiredCard(size_t index, const std::string& id);
  void ArrangeCards(float cardCount, float scale);
  void SetCardChecker(const CardController& card, bool hasUnit);

  // True once the player's team has contained a hunter. Never reset, because the versus window checks the team again.
  bool hasRequiredUnit = false;
  std::vector<Ref<CardController>> requiredCards;
};

// "HunterResultWindow": how many units the hunters defeated in a battle, and how many points they scored.
class HunterResultController final : public BeatEmUpRewardController {
public:
  struct Row {
    RequiredRef<Engine::Label> Name, Kills, Score;
    FIELDS(Name, Kills, Score)
  };
  std::vector<Row> Rows;  // One for each rarity of defeated units, from Common to Legendary.
  RequiredRef<Engine::Label> LblTotalKills;
  RequiredRef<Engine::Object> PnlCoins;
  RequiredRef<EventTheme> Theme;
  FIELDS_WITH_BASE(BeatEmUpRewardController, Required(Rows), LblTotalKills, PnlCoins, Theme)

  using BeatEmUpRewardController::Init;
  void Init(const std::any& param) override;
};

}  // namespace App::Ui
