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
  const CanvasScalerSettings& settings = Settings;
  auto width = float(Engine::Screen.Width), height = float(Engine::Screen.Height);
  Camera->Size = height * 0.5f;  // One world unit is one pixel.

  float usableHeight = height - settings.ShiftYBottom - settings.ShiftYTop;
  float aspect = width / usableHeight;
  Scale = {width / settings.ReferenceWidth, usableHeight / settings.ReferenceHeight};
  // Clamp the canvas's aspect ratio, which leaves borders on very wide or tall screens.
  if (aspect > settings.MaximumAspectRatio) Scale.x = settings.MaximumAspectRatio / aspect * Scale.x;
  else if (aspect < settings.MinimumAspectRatio)
    Scale.y = (settings.ReferenceWidth / settings.ReferenceHeight) * (1 / settings.MinimumAspectRatio) * Scale.x;
  DefaultOffset =
      Vector2(width - Scale.x * settings.ReferenceWidth, height - Scale.y * settings.ReferenceHeight) * 0.5f;

  // Move the canvas away from a system bar that doesn't fit into the empty space above or below the canvas.
  ShiftY = std::max(settings.ShiftYBottom - DefaultOffset.y, 0.f) - std::max(settings.ShiftYTop - DefaultOffset.y, 0.f);
  Canvas->SetLocalScale({Scale.x, Scale.y, Scale.y});
  Canvas->SetLocalPosition({0, ShiftY, settings.DefaultZ});
  RenderBorder();
}

void CanvasScalerCustom::RenderBorder() {
  if (!whiteSprite.Texture) {
    whiteSprite.Texture = &Engine::Texture::White();
    whiteSprite.Area = {0, 0, 8, 8};
  }
  const CanvasScalerSettings& settings = Settings;
  float width = float(Engine::Screen.Width) / Scale.x;
  float topHeight = (DefaultOffset.y - ShiftY) / Scale.y;
  float bottomHeight = (DefaultOffset.y + ShiftY) / Scale.y;
  float sideWidth = DefaultOffset.x / Scale.x;
  struct Border {
    const char* Name;
    Vector2 Size;
    Vector2 Position;
  };
  const Border definitions[] = {
      {"~Top", {width, topHeight}, {0, (settings.ReferenceHeight + topHeight) / 2}},
      {"~Bottom", {width, bottomHeight}, {0, -(settings.ReferenceHeight + bottomHeight) / 2}},
      {"~Left", {sideWidth, settings.ReferenceHeight}, {-(settings.ReferenceWidth + sideWidth) / 2, 0}},
      {"~Right", {sideWidth, settings.ReferenceHeight}, {(settings.ReferenceWidth + sideWidth) / 2, 0}}};
  for (size_t i = 0; i < borders.size(); i++) {
    if (borders[i]) borders[i]->Destroy();
    if (!settings.BlackBorder || definitions[i].Size.x == 0 || definitions[i].Size.y == 0) continue;
    borders[i] = Engine::Object::New(definitions[i].Name, Canvas);
    borders[i]->SetLocalPosition(definitions[i].Position);
    Ref<Engine::SpriteRenderer> renderer = borders[i]->Add<Engine::SpriteRenderer>();
    renderer->Sprite = &whiteSprite;
    renderer->Size = definitions[i].Size;
    renderer->Color = {0, 0, 0, 1};
    renderer->Order = 100;  // Covers sprites that extend beyond the canvas.
  }
}

static Vector2 CanvasScale() { return instance ? instance->Scale : Vector2(1, 1); }

void ScaleConstantRatio::Frame() {
  auto [scaleX, scaleY] = CanvasScale();
  if (!KeepsRatio) scaleX = scaleY = 1;  // Results in a scale of 1 below.
  // Shrink the object along the axis on which the canvas is stretched more.
  Owner()->SetLocalScale(scaleX > scaleY ? Vector3(scaleY / scaleX, 1, 0) : Vector3(1, scaleX / scaleY, 0));
}

void ScaleCustomByCanvas::Started() {
  if (!ShouldScale) return;
  Vector3 scale = Owner()->LocalScale(), canvasScale = ScreenSizeHelper::GetCanvasScale();
  Owner()->SetLocalScale({scale.x * canvasScale.x, scale.y * canvasScale.y, scale.z * canvasScale.z});
}

void ScaleImageFullscreen::Refresh() {
  Ref<Engine::Image> image = Get<Engine::Image>();
  if (!image) return;
  auto [scaleX, scaleY] = CanvasScale();
  CanvasScalerSettings settings = instance ? instance->Settings : CanvasScalerSettings();
  float topBar = EnabledCanvasShift ? settings.ShiftYTop : 0;
  float bottomBar = EnabledCanvasShift ? settings.ShiftYBottom : 0;
  Vector2 freeScreen = {float(Engine::Screen.Width), float(Engine::Screen.Height) - topBar - bottomBar};
  Vector2 size(freeScreen.x / scaleX, freeScreen.y / scaleY);
  Vector3 scale(1, 1, 1);
  if (Ref<const Engine::Sprite> sprite = image->GetSprite()) {  // Keep the sprite's size, and scale the object instead.
    size = sprite->Area.Size();
    scale = {freeScreen.x / size.x / scaleX, freeScreen.y / size.y / scaleY, 1};
  }
  image->Get<Engine::Rectangle>()->SetSize(size);
  Owner()->SetLocalScale(scale);
  // Centre the image between the bars. The position is relative to the canvas, so subtract the canvas's own shift.
  float canvasShift = instance ? instance->ShiftY : 0;
  Owner()->SetLocalPosition({0, ((bottomBar - topBar) * 0.5f - canvasShift) / scaleY, 0});
}

void CanvasScalerAdvanced::Refresh() {
  auto height = float(Engine::Screen.Height);
  float scale = (height - ShiftYBottom) / height;  // The fraction of the screen that isn't covered by the bar.
  float shift = ShiftYBottom * 0.5f;
  bool isLargeScreen = height > LargeScreenHeight;
  if (isLargeScreen) shift *= ByReference ? LargeScreenHeight / height : scale;
  for (const Ref<Engine::Object>& item : ScrollItems) {
    item->SetLocalPosition({0, shift, item->LocalPosition().z});
    item->SetLocalScale({scale, scale, item->LocalScale().z});
  }
}

Vector3 ScreenSizeHelper::GetCanvasScale() {
  auto [scaleX, scaleY] = CanvasScale();
  return {scaleX, scaleY, scaleY};
}

// Returns the next lower standard density, such as 240 dpi, as a multiple of 160 dpi. Returns 1 for 120 dpi or less,
// because there is no lower standard density.
double ScreenSizeHelper::GetDevicePixelRatio(float dotsPerInch) {
  constexpr std::pair<float, double> densities[] = {{120, 1}, {160, 0.75}, {240, 1}, {320, 1.5}, {480, 2}, {640, 3}};
  for (auto [maxDpi, ratio] : densities) {
    if (dotsPerInch <= maxDpi) return ratio;
  }
  return 4;
}

}  // namespace Quillon
