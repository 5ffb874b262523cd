#pragma once

#include <string>
#include <vector>

#include "data/mission_records.h"
#include "engine/core/component.h"

namespace App::Vis {

// Where the camera looks in each mission, and how fast its battle goes: Prefabs/Battle/Env/MissionEnvParam.
class MissionEnvParam final : public Engine::Component {
public:
  struct Param {
    std::string Mission;  // "default" is for all that have none of their own.
    float CameraX = 0;    // The point of the scenery that lies in the middle of the field.
    bool UseCustomCameraRange = false;
    float CameraRange = 0;  // Then the widest view is as wide as this.
    Db::CameraStartPosition CameraStartPosition = {};
    float SlowdownCoef = 1;
    const Db::EnvDefinition* DbData = nullptr;  // The game database's word on the mission, which goes before this one.
    FIELDS(Required(Mission), CameraX, UseCustomCameraRange, CameraRange, CameraStartPosition, SlowdownCoef)
  };
  std::vector<Param> Params;
  std::vector<std::string> BossIntroMissions;
  FIELDS(Params, BossIntroMissions)

  const Param* Find(const std::string& mission) const;  // None when it has none of its own.
  bool UsesBossCutScene(const std::string& mission) const;
};

}  // namespace App::Vis
