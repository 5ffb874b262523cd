/*
 * Fakes an ad with the debug GUI. ShowAd stores the zone and the callback, and from then on OnGui
 * draws a dark layer with two buttons until HandleClose runs. The stored callback is what marks an
 * ad as open, so nothing appears if ShowAd gets an empty one.
 */
#include "services/ad_testing.h"

#include "engine/draw/camera.h"

namespace App::Ads {

bool AdTestingController::ShowAd(const std::string& newZone, Callback callback) {
  zone = newZone;
  currentCallback = std::move(callback);
  return true;
}

void AdTestingController::HandleClose(ShowResult result) {
  // Empties the member before the call. Otherwise, a callback that opens the next ad would have
  // its new callback wiped afterwards.
  if (Callback callback = std::exchange(currentCallback, {})) callback(result);
}

void AdTestingController::OnGui(Engine::DebugGui& gui) {
  if (!currentCallback) return;
  auto width = float(Engine::Screen.Width), height = float(Engine::Screen.Height);
  auto percentOfScreen = [&](float x, float y, float areaWidth, float areaHeight) {
    return Rect{width * x / 100, height * y / 100, width * areaWidth / 100, height * areaHeight / 100};
  };
  Engine::DebugGui::Style buttonStyle = Engine::DebugGui::ButtonStyle;
  buttonStyle.Size = float(Engine::Screen.Width * 13 / 480);  // 13 pixels on a screen that is 480 pixels wide.
  gui.Box(percentOfScreen(0, 0, 100, 100), {0, 0, 0, 0.7f});
  gui.Label(percentOfScreen(3, 45, 94, 10), zone, {.Size = buttonStyle.Size, .Align = Engine::AlignX::Center});
  if (gui.Button(percentOfScreen(3, 87, 45, 10), "Video Skipped", buttonStyle)) HandleClose(ShowResult::Skipped);
  else if (gui.Button(percentOfScreen(52, 87, 45, 10), "Video Watched", buttonStyle)) HandleClose(ShowResult::Finished);
}

}  // namespace App::Ads
