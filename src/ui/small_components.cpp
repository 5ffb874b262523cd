/*
 * Holds small, independent behaviours for screen objects. Some act once, when their object is
 * created or started, such as hiding it or giving it the screen's size. Others update in each
 * LateFrame or react to a touch, and the camera switch runs only when called.
 */
#include "ui/small_components.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "common/experimentation.h"
#include "engine/core/frame_time.h"
#include "engine/core/world.h"
#include "engine/system/device.h"
#include "framework/scene_objects.h"
#include "net/session.h"
#include "ui/ui_manager.h"

namespace Lib::Ui {

namespace Net = App::Net;

void HideOnUltrawide::Started() {
  if (Engine::Screen.IsUltraWide()) Owner()->SetActive(false);
}

void ExperimentActivator::Created() {
  // Without a UI manager or session the experiment counts as not passed, so objects with
  // ActiveIfPassed = false are shown.
  const Net::Session* session = UiManager::Current() ? UiManager::Current()->Context.Session : nullptr;
  bool isPassed = session && session->Services.Experimentation.Passes(ExperimentName);
  Owner()->SetActive(isPassed == ActiveIfPassed);
}

void FadeInImage::Enabled() {
  Engine::Image::Enabled();
  visibleSince = Engine::Time.UnscaledNow;
}

void FadeInImage::LateFrame() {
  if (Color.a <= 0) visibleSince = Engine::Time.UnscaledNow;  // Fade in again when other code makes the image visible.
}

::Color FadeInImage::Tint() const {
  ::Color tint = Color;
  double fadeTime = Engine::Time.UnscaledNow - visibleSince - double(Delay);
  // With a delay of 0.2 s and a fade of 0.3 s, the image is at half its alpha after 0.35 s. The
  // clamp keeps it invisible during the delay.
  tint.a *= std::clamp(float(fadeTime) / FadeIn, 0.f, 1.f);
  return tint;
}

void OpenHyperlinks::OnPointerDown(const Engine::PointerEvent& event) {
  std::string address = Get<Engine::Label>()->LinkAt(event);
  if (!address.empty()) Engine::Device.OpenUrl(address);
}

void ChildContentSizeFitter::LateFrame() {
  Ref<Engine::Rectangle> rectangle = Get<Engine::Rectangle>();
  Vector2 size = rectangle->SizeDelta(), childSize = Child->SizeDelta();
  // The offset counts on both sides: a child 100 wide with an offset of 10 gives 120.
  if (Horizontal) size.x = childSize.x + 2 * HorizontalOffset;
  if (Vertical) size.y = childSize.y + 2 * VerticalOffset;
  rectangle->SetSizeDelta(size);
}

constexpr float CameraZ = -10;

void Ortho2Persp::SwitchToPerspective() {
  Camera->Owner()->SetZ(CameraZ);
  Camera->FieldOfView = GetFieldOfView(Camera->Size, CameraZ);
  Camera->Near = 0.001f;
  Camera->Far = FarPlaneDistance;
}

void Ortho2Persp::SwitchToOrtho() {
  Camera->FieldOfView = 0;
  Camera->Near = CameraZ;
}

float Ortho2Persp::GetFieldOfView(float orthoSize, float distanceFromOrigin) {
  // Makes the view at this distance as high as the orthographic one, taking orthoSize as half the
  // height. A size of 10 at distance 10 gives 90 degrees.
  return 2 * std::atan(orthoSize / std::abs(distanceFromOrigin)) * 180 / std::numbers::pi_v<float>;
}

void ScreenStretcher::Created() {
  Owner()->GetOrAdd<Engine::Rectangle>()->SetSizeDelta({float(Engine::Screen.Width), float(Engine::Screen.Height)});
}

}  // namespace Lib::Ui
