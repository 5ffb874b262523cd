#pragma once

#include <string>

#include "engine/canvas/debug_gui.h"
#include "services/ad_controller.h"

namespace App::Ads {

// Simulates an ad for testing: darkens the screen and lets the tester choose how the ad ends.
class AdTestingController final : public Engine::Component {
public:
  bool ShowAd(const std::string& zone, Callback callback);
  void HandleClose(ShowResult result);  // Ends the ad with this result, as the buttons do.

  void Created() override { Engine::DebugGui::Draw.Add<&AdTestingController::OnGui>(this); }

private:
  void OnGui(Engine::DebugGui& gui);

  std::string zone;
  Callback currentCallback;  // Empty if no ad is shown.
};

}  // namespace App::Ads
