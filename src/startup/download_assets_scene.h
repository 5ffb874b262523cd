#pragma once

#include "engine/core/component_class.h"
#include "engine/core/coroutine.h"

namespace App {

// A scene between a battle and the map, for downloading new parts of the game. It isn't opened at the moment, because
// all parts are installed with the game.
class DownloadAssetsScene final : public Engine::Component {
public:
  void Started() override { Engine::Run(this, CheckAndDownload()); }

private:
  Engine::Coroutine CheckAndDownload();
};

}  // namespace App
