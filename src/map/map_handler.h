#pragma once

#include <string>

#include "base/event.h"
#include "engine/core/component_class.h"
#include "net/battle_actions.h"

namespace App::Map {

class WorldMap;

// What the player does on the map, and what comes of it: a pin leads into its fight, the flag to who one is, and the
// portal out of the league.
class MapHandler final : public Engine::Component {
public:
  void OnMissionClick(const std::string& missionId);
  void OnPortraitClick();
  void OnFinishButton();
  void StartMission(const std::string& missionId);

  ::Event<> OnFinishLeagueSucceeded;  // The server has agreed.

private:
  WorldMap& Map() const;
  bool IsSwiping() const;
  void StartPvpMission(const std::string& missionId);
  void ShowLeagueReward(const Net::Api::FinishMapLeagueResponse& reply);
  void ShowLeagueIntro(bool openedFromChest);
  void GoOnToNextLeague();
};

}  // namespace App::Map
