#include "battle/effects/screen_effects.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "battle/effects/effect_manager.h"
#include "battle/view/battle_env.h"
#include "engine/core/frame_time.h"
#include "engine/core/random.h"
#include "engine/core/world.h"
#include "engine/draw/material.h"

namespace App::Vis {

using Engine::Camera;

namespace {

constexpr int shadeOrder = -30400;  // Draws the darkness behind the units and behind everything on the ground.

constexpr float shakesPerSecond = 60;

// The strongest swell: how far the camera zooms in, and how many degrees it tilts.
constexpr float swellZoom = 0.04f, swellTilt = 1.4f;

}  // namespace

void ScreenEffects::Darken(Color color) {
  if (color.a > targetDarkness.a) targetDarkness = color;
}

// Returns the battle's main camera or, without a battle, the camera that renders first.
Ref<Camera> ScreenEffects::FindCamera(const Ref<BattleEnv>& env) {
  if (env) return env->BattleCamera->Main();
  Ref<Camera> first;
  for (const Ref<Camera>& camera : Engine::World::Current().GetAll<Camera>()) {
    if (camera->IsOnScreen() && (!first || camera->Order < first->Order)) first = camera;
  }
  return first;
}

void ScreenEffects::Apply(Ref<BattleEnv> env) {
  bool isMoving = shift != Vector2() || swell != 0, isDark = targetDarkness.a > 0 || darkness.a > 0;
  Ref<Camera> camera = isMoving || isDark ? FindCamera(env) : nullptr;
  if (camera && isMoving) {  // RestoreCamera undoes this after the frame.
    movedCamera = camera;
    movedEnv = env;
    savedView = {camera->Owner()->LocalPosition(), camera->Size, camera->Owner()->LocalRotation()};
    float amount = std::min(swell, 1.f);  // How far the camera zooms in and tilts.
    ApplyView({savedView.Position + Vector3(shift), savedView.Size * (1 - swellZoom * amount),
               savedView.Rotation + swellTilt * amount});
  }
  if (camera && isDark) ShowDarkness(*camera);
  // Running effects request their changes again next frame.
  shift = {};
  swell = 0;
  targetDarkness = {0, 0, 0, 0};
}

void ScreenEffects::RestoreCamera() {
  if (movedCamera) ApplyView(savedView);
  movedCamera = nullptr;
}

void ScreenEffects::Reset() {
  shift = {};
  swell = 0;
  targetDarkness = darkness = {0, 0, 0, 0};
  if (shade) shade->Owner()->Destroy();
}

void ScreenEffects::ApplyView(const View& view) const {
  if (movedEnv) {  // Also moves the cameras of the scenery.
    movedEnv->BattleCamera->SetPosition(view.Position, /*useLimits*/ false);
    movedEnv->BattleCamera->SetOrthographicSize(view.Size);
    movedEnv->BattleCamera->SetRotation(view.Rotation);
  }
  movedCamera->Owner()->SetLocalPosition(view.Position);
  movedCamera->Size = view.Size;
  movedCamera->Owner()->SetLocalRotation(view.Rotation);
}

// Creates a white rectangle that darkens everything behind it.
static Ref<Engine::SpriteRenderer> CreateShade() {
  static const std::unique_ptr<Engine::Sprite> white = Engine::Sprite::Make("Shade", [] {
    constexpr int size = 4, bytesPerPixel = 4;
    Engine::Pixels pixels(size, size);
    std::fill_n(pixels.At(0, 0), size * size * bytesPerPixel, uint8_t(255));
    return pixels;
  }());
  Ref<Engine::SpriteRenderer> shade = Engine::Object::New("Shade")->Add<Engine::SpriteRenderer>();
  shade->Sprite = white.get();
  shade->Order = shadeOrder;
  // This material keeps bright colours visible.
  shade->Material = Engine::World::Current().Assets.Load<Engine::Material>("Materials/Default/Multiply");
  return shade;
}

void ScreenEffects::ShowDarkness(const Camera& camera) {
  // The darkness fades slowly, so that the screen doesn't flicker between aiming a spell and the spell itself.
  constexpr float lighteningSpeed = 1.5f, darkeningSpeed = 12, colorChangeSpeed = 10;  // Per second.
  float step = Engine::Time.Step;
  float minAlpha = darkness.a - lighteningSpeed * step;
  float maxAlpha = darkness.a + darkeningSpeed * step;
  if (darkness.a == 0) darkness = targetDarkness;  // Use the right colour from the start. Only its alpha is gradual.
  else if (targetDarkness.a > 0) darkness = Lerp(darkness, targetDarkness, std::min(colorChangeSpeed * step, 1.f));
  darkness.a = std::clamp(targetDarkness.a, minAlpha, maxAlpha);
  if (!shade) shade = CreateShade();
  Rect view = camera.View();
  shade->Owner()->SetPosition(view.Center());
  shade->Size = view.Size() * 1.2f;  // Larger than the view, so that its edges stay invisible when the camera shakes.
  shade->Color = darkness;
  shade->SetEnabled(darkness.a > 0);
}

float ShakeEffect::AmountAt(float elapsed) const {
  constexpr float minAmount = 0.05f;  // Weaker shaking isn't noticeable.
  if (elapsed < Start) return 0;
  float shakeIndex = std::floor((elapsed - Start) * shakesPerSecond);
  float amount = ShakeAmount * std::pow(DecreaseFactor, shakeIndex);
  bool isFirstShake = shakeIndex == 0;  // The first shake is shown even if it is weak.
  return isFirstShake || amount > minAmount ? amount : 0;
}

// Shifts the view in random directions. While the battle is paused, the view keeps its current shift.
void ShakeEffect::Update(BaseEffect& effect, float elapsed) {
  float amount = AmountAt(elapsed);
  if (amount == 0) return;
  int currentShake = int((elapsed - Start) * shakesPerSecond);
  if (currentShake != lastShake) shift = Engine::Random.OnSphere().xy() * amount;
  lastShake = currentShake;
  if (Direction == DirectionType::Horizontal) shift.y = 0;
  if (Direction == DirectionType::Vertical) shift.x = 0;
  effect.Manager().Screen.Shake(shift);
}

void FadeEffect::Update(BaseEffect& effect, float elapsed) {
  ::Color shade = Color;
  shade.a *= Alpha.Keys.empty() ? 1 : Alpha.At(elapsed);
  effect.Manager().Screen.Darken(shade);
}

void SwellEffect::Update(BaseEffect& effect, float elapsed) {
  constexpr float duration = 0.25f;
  float progress = (elapsed - Start) / duration;
  if (progress > 0 && progress < 1) effect.Manager().Screen.Swell(std::sin(progress * 3.14159f));
}

void ScreenAnchor::Update(BaseEffect& effect, float) {
  Ref<Camera> camera = ScreenEffects::FindCamera(effect.Manager().CurrentEnv());
  if (!camera) return;
  Rect view = camera->View();
  Owner()->SetPosition({view.x + view.width * At.x, view.y + view.height * At.y});
  Owner()->SetLocalScale(view.height / Size);
}

}  // namespace App::Vis
