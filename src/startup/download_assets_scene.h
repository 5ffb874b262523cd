#pragma once

#include "engine/core/component_class.h"
#include "engine/core/coroutine.h"

namespace App {

// A scene that shows the download of new assets between a battle and the map. Currently unused, because all assets are
// installed with the game.
class DownloadAssetsScene final : public Engine::Component {
public:
  void Started() override { Engine::Run(this, CheckAndDownload()); }

private:
  Engine::Coroutine CheckAndDownload();
};

}  // namespace App
