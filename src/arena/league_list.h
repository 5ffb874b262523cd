#pragma once

#include <functional>
#include <string>
#include <vector>

#include "cards/card_controller.h"
#include "rewards/chest_drops.h"
#include "ui/scroll_lists.h"

namespace App::Ui {

// A league in the LeagueList. Shows the required number of trophies and the units that the league unlocks, or its
// chests if it doesn't unlock any units.
class LeagueListItem final : public Engine::Component {
public:
  RequiredRef<Lib::Ui::Comp::CButton> InfoButton;
  RequiredRef<Engine::Label> LeagueNumber, LeagueName, Trophies;
  RequiredRef<Engine::Object> ImageContainer;
  RequiredRef<Engine::Object> Content;  // All visible parts, including the step. Moved up or down by LeagueList.
  RequiredRef<Engine::Image> Step;      // The league's step of the staircase, in the league's colour.
  std::vector<Ref<Engine::Object>> CardRowContainers;
  RequiredRef<Engine::Object> ChestPrefab;
  int MaxCardsInRow = 6;
  int MaxChestsInRow = 4;
  float CardScale = 0.6f;
  float ChestScale = 0.85f;
  // The gap between cards. The template sets a negative value, because the cards are scaled down but still take up
  // their full width.
  float CardSpacing = 0;
  float ChestDropSpacing = 0;
  FIELDS(InfoButton, LeagueNumber, LeagueName, Trophies, ImageContainer, Content, Step, Required(CardRowContainers),
         ChestPrefab, MaxCardsInRow, MaxChestsInRow, CardScale, ChestScale, CardSpacing, ChestDropSpacing)

  void Show(int leagueIndex);
  void Created() override;
  void Destroyed() override { ReturnCards(); }

private:
  void ShowCards(const std::vector<const Db::UnitDefinition*>& units, bool locked);
  void ShowChests();
  Ref<Engine::Object> GetRow(size_t itemIndex, int itemsPerRow) const;
  void ArrangeRows(float spacing);
  void ReturnCards();

  int index = 0;
  std::vector<Ref<CardController>> cards;
  std::vector<Ref<Engine::Object>> chests;
};

// A full-screen list of all arena leagues, shown as the steps of a staircase. Swiping left or right moves up or down.
class LeagueList final : public Engine::Component {
public:
  std::function<void()> CloseAction;

  RequiredRef<Engine::Object> LeagueItemPrefab;
  RequiredRef<Engine::Object> LeaguesContainer;
  RequiredRef<Lib::Ui::Comp::CButton> BackButton;
  RequiredRef<ScrollRectSnap> Strip;
  float StepHeight = 0;  // The difference in height between two steps.
  FIELDS(LeagueItemPrefab, LeaguesContainer, BackButton, Strip, StepHeight)

  void Open(int leagueIndex);  // Opens the list, centred on this league.
  void Close();
  void BeginSwipe();  // Called when a drag begins or the mouse wheel turns.
  // Called when a drag ends. `distance` is in pixels. Even a short swipe moves the list by one league.
  void EndSwipe(Vector2 distance);
  void Created() override;
  void Frame() override;
  void LateFrame() override;

private:
  void CenterToLeague(int leagueIndex);
  void ScrollByOne(bool isUp);
  int FindCenteredLeague() const;

  std::vector<Ref<LeagueListItem>> items;
  int swipeStartIndex = 0;  // The league at which the current swipe began.
  int targetIndex = -1;     // The league that the list is scrolling to, or -1 if it isn't scrolling.
  // Accumulates mouse wheel movements until they add up to a whole notch. Touchpads report fractions of a notch.
  float pendingWheelSteps = 0;
};

// Attached to the scrolling strip. Reports drags to the LeagueList.
class LeagueListStrip final : public Engine::Component, public Engine::DragTarget {
public:
  void OnBeginDrag(const Engine::PointerEvent&) override { Owner()->FindInParents<LeagueList>()->BeginSwipe(); }
  void OnEndDrag(const Engine::PointerEvent& event) override {
    Owner()->FindInParents<LeagueList>()->EndSwipe(event.Position - event.PressPosition);
  }
};

}  // namespace App::Ui
