#pragma once

#include <string>

#include "engine/canvas/image.h"
#include "engine/canvas/label.h"
#include "ui/window.h"

namespace App::Ui {

// Shows a league's emblem, for example "Prefabs/Ui/Leagues/League_0", in `container`. Does nothing if `container`
// already shows this emblem.
namespace LeagueEmblem {
void Show(const Ref<Engine::Object>& container, int leagueIndex);
}

// "LeagueWindow": the next league and the player's progress towards it.
class LeagueWindowController final : public Lib::Ui::WindowController {
public:
  struct Params {
    std::string LeagueName;
    std::string LeagueNumber;
    int LeagueIndex = 0;
    int ActualTrophies = 0;
    int NeededTrophies = 0;
    int MinLeagueTrophies = 0;  // The number of trophies required for the player's current league.
  };

  RequiredRef<Engine::Label> LeagueName, LeagueNumber, TrophiesCounter;
  RequiredRef<Engine::Object> LeagueImageContainer;
  RequiredRef<Engine::Image> BarFill;
  FIELDS_WITH_BASE(WindowController, LeagueName, LeagueNumber, TrophiesCounter, LeagueImageContainer, BarFill)

  using WindowController::Init;
  void Init(const std::any& param) override;
  // Returns the filled fraction of the progress bar, which starts at `minTrophies`.
  static float GetFill(int trophies, int neededTrophies, int minTrophies);
};

}  // namespace App::Ui
