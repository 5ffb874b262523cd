#include "motion/canvas_scalers.h"

#include <algorithm>

#include "engine/canvas/image.h"
#include "engine/draw/sprite_renderer.h"

namespace Quillon {

static Ref<CanvasScalerCustom> instance;
Ref<CanvasScalerCustom> CanvasScalerCustom::Instance() { return instance; }
void CanvasScalerCustom::Created() { instance = this; }

void CanvasScalerCustom::Refresh() {
  if (!Camera) return Engine::Log(Engine::Severity::Warning, "Camera object not setup");
  if (!Canvas) return Engine::Log(Engine::Severity::Warning, "Canvas object not setup");
  const CanvasScalerSettings& s = Settings;
  auto width = float(Engine::Screen.Width), height = float(Engine::Screen.Height);
  Camera->Size = height * 0.5f;  // One unit of the world is one pixel.

  float usable = height - s.ShiftYBottom - s.ShiftYTop, aspect = width / usable;
  Scale = {width / s.ReferenceWidth, usable / s.ReferenceHeight};
  if (aspect > s.MaximumAspectRatio) Scale.x = s.MaximumAspectRatio / aspect * Scale.x;
  else if (aspect < s.MinimumAspectRatio)
    Scale.y = (s.ReferenceWidth / s.ReferenceHeight) * (1 / s.MinimumAspectRatio) * Scale.x;
  DefaultOffset = Vector2(width - Scale.x * s.ReferenceWidth, height - Scale.y * s.ReferenceHeight) * 0.5f;

  ShiftY = std::max(s.ShiftYBottom - DefaultOffset.y, 0.f) - std::max(s.ShiftYTop - DefaultOffset.y, 0.f);
  Canvas->SetLocalScale({Scale.x, Scale.y, Scale.y});
  Canvas->SetLocalPosition({0, ShiftY, s.DefaultZ});
  RenderBorder();
}

void CanvasScalerCustom::RenderBorder() {
  if (!plain.Texture) {
    plain.Texture = &Engine::Texture::White();
    plain.Area = {0, 0, 8, 8};
  }
  const CanvasScalerSettings& s = Settings;
  float across = float(Engine::Screen.Width) / Scale.x;
  float top = (DefaultOffset.y - ShiftY) / Scale.y, bottom = (DefaultOffset.y + ShiftY) / Scale.y,
        side = DefaultOffset.x / Scale.x;
  struct Border {
    const char* Name;
    Vector2 Size;
    Vector2 Position;
  };
  const Border all[] = {{"~Top", {across, top}, {0, (s.ReferenceHeight + top) / 2}},
                        {"~Bottom", {across, bottom}, {0, -(s.ReferenceHeight + bottom) / 2}},
                        {"~Left", {side, s.ReferenceHeight}, {-(s.ReferenceWidth + side) / 2, 0}},
                        {"~Right", {side, s.ReferenceHeight}, {(s.ReferenceWidth + side) / 2, 0}}};
  for (size_t i = 0; i < borders.size(); i++) {
    if (borders[i]) borders[i]->Destroy();
    if (!s.BlackBorder || all[i].Size.x == 0 || all[i].Size.y == 0) continue;
    borders[i] = Engine::Object::New(all[i].Name, Canvas);
    borders[i]->SetLocalPosition(all[i].Position);
    Ref<Engine::SpriteRenderer> black = borders[i]->Add<Engine::SpriteRenderer>();
    black->Sprite = &plain;
    black->Size = all[i].Size;
    black->Color = {0, 0, 0, 1};
    black->Order = 100;
  }
}

static Vector2 CanvasScale() { return instance ? instance->Scale : Vector2(1, 1); }

void ScaleConstantRatio::Frame() {
  auto [x, y] = CanvasScale();
  if (!KeepsRatio) x = y = 1;
  Owner()->SetLocalScale(x > y ? Vector3(y / x, 1, 0) : Vector3(1, x / y, 0));
}

void ScaleCustomByCanvas::Started() {
  if (!ShouldScale) return;
  Vector3 own = Owner()->LocalScale(), canvas = ScreenSizeHelper::GetCanvasScale();
  Owner()->SetLocalScale({own.x * canvas.x, own.y * canvas.y, own.z * canvas.z});
}

void ScaleImageFullscreen::Refresh() {
  Ref<Engine::Image> image = Get<Engine::Image>();
  if (!image) return;
  auto [sx, sy] = CanvasScale();
  CanvasScalerSettings settings = instance ? instance->Settings : CanvasScalerSettings();
  float top = EnabledCanvasShift ? settings.ShiftYTop : 0, bottom = EnabledCanvasShift ? settings.ShiftYBottom : 0;
  Vector2 screen = {float(Engine::Screen.Width), float(Engine::Screen.Height) - top - bottom};
  Vector2 size = image->Picture() ? image->Picture()->Area.Size() : Vector2(screen.x / sx, screen.y / sy);
  image->Get<Engine::Rectangle>()->SetSize(size);
  Owner()->SetLocalScale(image->Picture() ? Vector3(screen.x / size.x / sx, screen.y / size.y / sy, 1)
                                          : Vector3(1, 1, 1));
  float shift = instance ? instance->ShiftY : 0;
  Owner()->SetLocalPosition({0, ((bottom - top) * 0.5f - shift) / sy, 0});
}

void CanvasScalerAdvanced::Refresh() {
  auto height = float(Engine::Screen.Height);
  float factor = (height - ShiftYBottom) / height;
  float shift = ShiftYBottom * 0.5f;
  if (height > LargeScreenHeight) shift *= ByReference ? LargeScreenHeight / height : factor;
  for (const Ref<Engine::Object>& item : ScrollItems) {
    item->SetLocalPosition({0, shift, item->LocalPosition().z});
    item->SetLocalScale({factor, factor, item->LocalScale().z});
  }
}

Vector3 ScreenSizeHelper::GetCanvasScale() {
  auto [x, y] = CanvasScale();
  return {x, y, y};
}

double ScreenSizeHelper::GetDevicePixelRatio(float dotsPerInch) {
  constexpr std::pair<float, double> densities[] = {{120, 1}, {160, 0.75}, {240, 1}, {320, 1.5}, {480, 2}, {640, 3}};
  for (auto [upTo, ratio] : densities) {
    if (dotsPerInch <= upTo) return ratio;
  }
  return 4;
}

}  // namespace Quillon
