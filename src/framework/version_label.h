#pragma once

#include <string>

#include "base/version.h"
#include "engine/canvas/label.h"

namespace Kelvar {

// Shows the game's version on its object's label.
class GameVersionLabelController final : public Engine::Component {
public:
  int VersionDepth = 4;
  std::string Prefix = "v_";
  std::string ZeroFormatting = "0002";
  FIELDS(VersionDepth, Prefix, ZeroFormatting)

  void Started() override {
    Get<Engine::Label>()->SetText(Version_Platform::GameVersion.GetString(VersionDepth, Prefix, ZeroFormatting));
  }
};

}  // namespace Kelvar
