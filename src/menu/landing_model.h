#pragma once

#include <string>
#include <vector>

#include "progress/event_model.h"

namespace App::Ui {

// The current state of the arena, the chapters and the live events on the lobby's home page.
struct LandingModel {
  struct ArenaModel {
    bool Unlocked = false;
    std::string ArenaName;  // The text key of the name.
  };
  struct LeagueModel {
    std::string Id;  // The chapter's number (1-based).
    std::string Name;
    std::string ImageName;
    int FinishedMission = 0;  // How many missions the player has won in the current chapter, excluding camps.
    int EndMission = 0;
    int League = 0;
    bool Unlocked = false;
    bool Finished = false;
    bool IsActive() const { return Unlocked && !Finished; }
  };

  ArenaModel Arena;
  std::vector<LeagueModel> Leagues;  // Sorted by number.
  std::vector<EventModelPtr> Events;

  static LandingModel Load();
};

// Sorts unfinished chapters before finished ones, and then by number.
struct FinishedLeaguesLastSorter {
  bool operator()(const LandingModel::LeagueModel& a, const LandingModel::LeagueModel& b) const {
    return std::pair(a.Finished, a.League) < std::pair(b.Finished, b.League);
  }
};

}  // namespace App::Ui
