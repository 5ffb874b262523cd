#pragma once

#include "map/pve_content.h"

namespace App::Ui {

// The map in a lobby whose first page shows the chapters. A button leads back to that page.
class PveContentLandingController final : public PveContentController {
public:
  void Load() override;
  void Open() override;
  void Refresh() override;
};

}  // namespace App::Ui
