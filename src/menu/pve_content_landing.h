#pragma once

#include "map/pve_content.h"

namespace App::Ui {

// The lobby's map page, for players whose lobby also has a home page (LandingController). The quit button leads back to
// the home page.
class PveContentLandingController final : public PveContentController {
public:
  void Load() override;
  void Open() override;
  void Refresh() override;
};

}  // namespace App::Ui
