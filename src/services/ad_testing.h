#pragma once

#include <string>

#include "engine/canvas/debug_gui.h"
#include "services/ad_controller.h"

namespace App::Ads {

// Plays an advertisement for those who try the game out: the screen goes dark, and they say how it ended.
class AdTestingController final : public Engine::Component {
public:
  bool ShowAd(const std::string& zone, Callback callback);
  void HandleClose(ShowResult result);  // As if one had been pressed.

  void Created() override { Engine::DebugGui::Draw.Add<&AdTestingController::OnGui>(this); }

private:
  void OnGui(Engine::DebugGui& gui);

  std::string zone;
  Callback currentCallback;  // None while nothing is shown.
};

}  // namespace App::Ads
