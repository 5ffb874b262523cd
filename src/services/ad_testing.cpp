#include "services/ad_testing.h"

#include "engine/draw/camera.h"

namespace App::Ads {

bool AdTestingController::ShowAd(const std::string& newZone, Callback callback) {
  zone = newZone;
  currentCallback = std::move(callback);
  return true;
}

void AdTestingController::HandleClose(ShowResult result) {
  if (Callback callback = std::exchange(currentCallback, {})) callback(result);
}

void AdTestingController::OnGui(Engine::DebugGui& gui) {
  if (!currentCallback) return;
  auto width = float(Engine::Screen.Width), height = float(Engine::Screen.Height);
  auto area = [&](float x, float y, float w, float h) {
    return Rect{width * x / 100, height * y / 100, width * w / 100, height * h / 100};
  };
  Engine::DebugGui::Style style = Engine::DebugGui::ButtonStyle;
  style.Size = float(Engine::Screen.Width * 13 / 480);
  gui.Box(area(0, 0, 100, 100), {0, 0, 0, 0.7f});
  gui.Label(area(3, 45, 94, 10), zone, {.Size = style.Size, .Align = Engine::AlignX::Center});
  if (gui.Button(area(3, 87, 45, 10), "Video Skipped", style)) HandleClose(ShowResult::Skipped);
  else if (gui.Button(area(52, 87, 45, 10), "Video Watched", style)) HandleClose(ShowResult::Finished);
}

}  // namespace App::Ads
