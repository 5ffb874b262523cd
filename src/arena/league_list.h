#pragma once

#include <functional>
#include <string>
#include <vector>

#include "cards/card_controller.h"
#include "rewards/chest_drops.h"
#include "ui/scroll_lists.h"

namespace App::Ui {

// One league in the list of all: what it takes to get there, and the units that wait there, or its chests.
class LeagueListItem final : public Engine::Component {
public:
  RequiredRef<Lib::Ui::Comp::CButton> InfoButton;
  RequiredRef<Engine::Label> LeagueNumber, LeagueName, Trophies;
  RequiredRef<Engine::Object> ImageContainer;
  RequiredRef<Engine::Object> Stand;  // All of it...
  RequiredRef<Engine::Image> Step;    // ... and what it stands on, in the league's colour.
  std::vector<Ref<Engine::Object>> CardRowContainers;
  RequiredRef<Engine::Object> ChestPrefab;
  int MaxCardsInRow = 6;
  int MaxChestsInRow = 4;
  float CardScale = 0.6f;
  float ChestScale = 0.85f;
  float CardSpacing = 0;  // From one to the next, below 0 as they are shown smaller.
  float ChestDropSpacing = 0;
  FIELDS(InfoButton, LeagueNumber, LeagueName, Trophies, ImageContainer, Stand, Step, Required(CardRowContainers),
         ChestPrefab, MaxCardsInRow, MaxChestsInRow, CardScale, ChestScale, CardSpacing, ChestDropSpacing)

  void Show(int leagueIndex);
  void Created() override;
  void Destroyed() override { ReturnCards(); }

private:
  void ShowCards(const std::vector<const Db::UnitDefinition*>& units, bool locked);
  void ShowChests();
  Ref<Engine::Object> Row(size_t index, int perRow) const;
  void ArrangeRows(float spacing);
  void ReturnCards();

  int index = 0;
  std::vector<Ref<CardController>> cards;
  std::vector<Ref<Engine::Object>> chests;
};

// All leagues of the arena are the steps of one stairs. Whoever pushes them along walks up or down. The list fills the
// screen until it is closed.
class LeagueList final : public Engine::Component {
public:
  std::function<void()> CloseAction;

  RequiredRef<Engine::Object> LeagueItemPrefab;
  RequiredRef<Engine::Object> LeaguesContainer;
  RequiredRef<Lib::Ui::Comp::CButton> BackButton;
  RequiredRef<ScrollRectSnap> Strip;
  float StepHeight = 0;  // From one step to the next.
  FIELDS(LeagueItemPrefab, LeaguesContainer, BackButton, Strip, StepHeight)

  void Open(int leagueIndex);  // With this one in its centre.
  void Close();
  void BeginSwipe();           // A finger does.
  void EndSwipe(Vector2 way);  // It went so far, in pixels. The next league comes, however near the finger stayed.
  void Created() override;
  void Frame() override;
  void LateFrame() override;

private:
  void CenterToLeague(int leagueIndex);
  void ScrollByOne(bool isUp);
  int Nearest() const;

  std::vector<Ref<LeagueListItem>> items;
  int swipeStart = 0;  // The league where a swipe begins...
  int next = -1;       // ... and to which one it led, while the strip is on its way there.
  float turned = 0;    // What of the wheel hasn't led to a league yet: a touchpad turns it little by little.
};

// On the strip, whose fingers it tells of.
class LeagueListStrip final : public Engine::Component, public Engine::DragTarget {
public:
  void OnBeginDrag(const Engine::PointerEvent&) override { Owner()->FindInParents<LeagueList>()->BeginSwipe(); }
  void OnEndDrag(const Engine::PointerEvent& event) override {
    Owner()->FindInParents<LeagueList>()->EndSwipe(event.Position - event.PressPosition);
  }
};

}  // namespace App::Ui
