/*
 * Looks up a mission's settings by linear search, where the first match wins. Find doesn't fall
 * back to the "default" entry, and its pointer leads into Params, so it dangles once that vector
 * reallocates.
 */
#include "battle/view/mission_env_param.h"

#include <algorithm>

namespace App::Vis {

const MissionEnvParam::Param* MissionEnvParam::Find(const std::string& mission) const {
  auto found = std::ranges::find(Params, mission, &Param::Mission);
  return found == Params.end() ? nullptr : &*found;
}

bool MissionEnvParam::UsesBossCutScene(const std::string& mission) const {
  return std::ranges::find(BossIntroMissions, mission) != BossIntroMissions.end();
}

}  // namespace App::Vis
