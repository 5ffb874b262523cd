#pragma once

#include <string>
#include <vector>

#include "data/mission_records.h"
#include "engine/core/component.h"

namespace App::Vis {

// The camera settings and the battle speed of each mission. Part of the template Prefabs/Battle/Env/MissionEnvParam.
class MissionEnvParam final : public Engine::Component {
public:
  struct Param {
    std::string Mission;  // "default" sets the camera for missions without an entry.
    float CameraX = 0;    // The X coordinate of the scenery that is placed in the middle of the field.
    bool UseCustomCameraRange = false;
    float CameraRange = 0;  // The width of the widest view, if UseCustomCameraRange is set.
    Db::CameraStartPosition CameraStartPosition = {};
    float SlowdownCoef = 1;
    // If set, the CameraX and CameraStartPosition of this record are used instead.
    const Db::EnvDefinition* DbData = nullptr;
    FIELDS(Required(Mission), CameraX, UseCustomCameraRange, CameraRange, CameraStartPosition, SlowdownCoef)
  };
  std::vector<Param> Params;
  std::vector<std::string> BossIntroMissions;
  FIELDS(Params, BossIntroMissions)

  const Param* Find(const std::string& mission) const;  // Returns null if there is no entry.
  bool UsesBossCutScene(const std::string& mission) const;
};

}  // namespace App::Vis
