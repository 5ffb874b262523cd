#pragma once

#include <string>
#include <vector>

#include "progress/event_model.h"

namespace App::Ui {

// Where the player can go from the lobby's first page, as it stands now.
struct LandingModel {
  struct ArenaModel {
    bool Unlocked = false;
    std::string ArenaName;  // A text's key.
  };
  struct LeagueModel {
    std::string Id;  // The chapter's number, from 1.
    std::string Name;
    std::string ImageName;
    int FinishedMission = 0;  // Of the chapter that the player is in.
    int EndMission = 0;
    int League = 0;
    bool Unlocked = false;
    bool Finished = false;
    bool IsActive() const { return Unlocked && !Finished; }
  };

  ArenaModel Arena;
  std::vector<LeagueModel> Leagues;  // By their numbers.
  std::vector<EventModelPtr> Events;

  static LandingModel Load();
};

// Unfinished chapters first, each half by its numbers.
struct FinishedLeaguesLastSorter {
  bool operator()(const LandingModel::LeagueModel& a, const LandingModel::LeagueModel& b) const {
    return std::pair(a.Finished, a.League) < std::pair(b.Finished, b.League);
  }
};

}  // namespace App::Ui
