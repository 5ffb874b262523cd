#pragma once

#include "engine/core/component_class.h"
#include "engine/core/coroutine.h"

namespace App {

// The stop on the way from a battle to the map where new parts of the game arrive. All of them came with the game so
// far, so it is a short one.
class DownloadAssetsScene final : public Engine::Component {
public:
  void Started() override { Engine::Run(this, CheckAndDownload()); }

private:
  Engine::Coroutine CheckAndDownload();
};

}  // namespace App
