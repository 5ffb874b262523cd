#pragma once

#include <string>

#include "base/event.h"
#include "engine/core/component_class.h"
#include "net/battle_actions.h"

namespace App::Map {

class WorldMap;

// Handles taps on the map: a pin starts its mission, the flag opens the player's profile, and the portal finishes the
// league.
class MapHandler final : public Engine::Component {
public:
  void OnMissionClick(const std::string& missionId);
  void OnPortraitClick();
  void OnFinishButton();
  void StartMission(const std::string& missionId);

  ::Event<> OnFinishLeagueSucceeded;  // Sent when the server has confirmed that the league is finished.

private:
  WorldMap& GetMap() const;
  bool IsSwiping() const;
  void StartPvpMission(const std::string& missionId);
  void ShowLeagueReward(const Net::Api::FinishMapLeagueResponse& reply);
  void ShowLeagueIntro(bool openedFromChest);
  void ContinueToNextLeague();
};

}  // namespace App::Map
