#pragma once

#include "engine/core/component_class.h"
#include "engine/core/coroutine.h"

namespace App {

// A scene that downloads asset bundles between a battle and the map. The chest window opens it if the server has
// bundles that the player needs next. Currently, this never happens, because the game includes all assets.
class DownloadAssetsScene final : public Engine::Component {
public:
  void Started() override { Engine::Run(this, CheckAndDownload()); }

private:
  Engine::Coroutine CheckAndDownload();
};

}  // namespace App
