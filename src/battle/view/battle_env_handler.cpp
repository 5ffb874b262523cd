#include "battle/view/battle_env_handler.h"

#include <algorithm>
#include <cmath>

#include "battle/view/activity.h"
#include "battle/view/battle_cam.h"
#include "engine/canvas/event_system.h"
#include "engine/core/frame_time.h"
#include "motion/visual_utils.h"
#include "ui/ui_manager.h"

namespace App::Vis {

// Returns true if this finger is over the UI. Ignores other fingers, which may be resting on the screen.
static bool IsOverUi(int finger) {
  Ref<Engine::EventSystem> ui = Engine::EventSystem::Current();
  return ui && ui->IsPointerOver(finger);
}

// Returns true while a window such as the pause menu is open. Ignores windows without a dark background, such as the
// narrator's texts in the tutorial, because the player has to be able to try out what she explains.
static bool IsBehindWindow() {
  Ref<Lib::Ui::UiManager> ui = Lib::Ui::UiManager::Current();
  auto isDimmed = [](const Ref<Lib::Ui::WindowController>& window) { return window && window->HasBackground; };
  return ui && std::ranges::any_of(ui->WindowManager.Windows(), isDimmed);
}

// A touch that begins on the UI, for example to drag a card, doesn't scroll the field.
void BattleEnvHandler::OnTouchDown(Vector2 position, int finger) {
  if (IsOverUi(finger)) {
    fingersOnUi.push_back(finger);
    return;
  }
  if (fingerId >= 0) return;
  fingerId = finger;
  speed = 0;
  samples = {{position, Engine::Time.Now}};
}

void BattleEnvHandler::OnTouchMove(Vector2 position, Vector2 movement, int finger) {
  if (finger != fingerId || !CanSwipe || IsOverUi(finger)) return;
  samples.push_back({position, Engine::Time.Now});
  camera.Shift(-camera.ScreenToWorldDir({movement.x, 0}), /*useLimits*/ true);
}

void BattleEnvHandler::OnTouchUp(Vector2 position, int finger) {
  std::erase(fingersOnUi, finger);
  if (finger != fingerId) return;
  fingerId = -1;
  if (CanSwipe && samples.size() > 1) {
    float step = samples.back().Position.x - samples[samples.size() - 2].Position.x;
    direction = 0;  // The camera moves in the opposite direction to the finger.
    if (step > 0) direction = -1;
    if (step < 0) direction = 1;
    speed = GetSwipeSpeed(position);
  }
  samples.clear();
}

// Returns how fast the field keeps scrolling after a swipe, in units per frame, based on the finger's last five
// positions.
float BattleEnvHandler::GetSwipeSpeed(Vector2 releasePosition) const {
  constexpr size_t sampleCount = 5;
  constexpr float maxSpeed = 2;
  constexpr float damping = 20;  // Also converts units per second into units per frame.
  const Sample& firstSample = samples[samples.size() < sampleCount ? 0 : samples.size() - sampleCount];
  auto duration = float(Engine::Time.Now - firstSample.Time);
  if (duration <= 0) return 0;
  return std::min(maxSpeed,
                  std::abs(camera.ScreenToWorldDir(releasePosition - firstSample.Position).x) / duration / damping);
}

void BattleEnvHandler::OnZoom(float pixels, Vector2) {
  if (!Lib::Vis::Utils::IsPointerOverUIObject()) Zoom(pixels);
}

void BattleEnvHandler::Zoom(float pixels) {
  constexpr float zoomPerPixel = 0.01f;
  if (CanZoom && CutScenes->Activities.empty() && fingersOnUi.empty())
    camera.ZoomBy(pixels * zoomPerPixel, /*useLimits*/ true);
}

// Scrolls or zooms the field. Works even if the pointer is over the UI, because it stays there after the player has
// played a card.
void BattleEnvHandler::OnWheel(Vector2 steps) {
  constexpr float pixelsPerStep = 40, viewPerStep = 1 / 16.f;
  if (IsBehindWindow()) return;
  bool isSideways = std::abs(steps.x) > std::abs(steps.y);  // Two fingers on a touchpad rarely move in a straight line.
  if (!isSideways) Zoom(-steps.y * pixelsPerStep);
  else if (CanSwipe) camera.Shift({steps.x * camera.Size().x * viewPerStep, 0}, /*useLimits*/ true);
}

void BattleEnvHandler::Update() {
  if (speed <= 0) return;
  camera.Shift({direction * speed, 0}, /*useLimits*/ true);
  constexpr float minSpeed = 0.001f, slowdown = 0.8f;
  speed = speed < minSpeed ? 0 : speed * slowdown;
}

}  // namespace App::Vis
