#pragma once

#include "map/pve_content.h"

namespace App::Ui {

// The map as a chapter of the lobby's first page opens it. A button leads back there.
class PveContentLandingController final : public PveContentController {
public:
  void Load() override;
  void Open() override;
  void Refresh() override;
};

}  // namespace App::Ui
