#pragma once

#include "map/pve_content.h"

namespace App::Ui {

// The lobby's section "Battle" if the player has the landing screen. Its quit button leads back to that screen.
class PveContentLandingController final : public PveContentController {
public:
  void Load() override;
  void Open() override;
  void Refresh() override;
};

}  // namespace App::Ui
