/*
 * Handles presses on buttons in the world and aligns sprites with a camera's view. PointerDown
 * stores the pointer position and starts the growing animation; PointerUp decides from the
 * movement whether this was a click, and then starts the shrinking animation. touchDownTriggered
 * connects the two calls, and isReleasing blocks a new press until the button has shrunk.
 */
#include "motion/sprite_helpers.h"

#include <algorithm>

#include "common/device_info.h"
#include "engine/core/frame_time.h"
#include "engine/core/input.h"
#include "engine/core/world.h"
#include "motion/curves.h"
#include "motion/visual_utils.h"
#include "ui/event.h"

namespace App::Vis {

using Lib::Vis::Utils;

void SpriteButton::Created() {
  box = Get<Engine::BoxCollider>();
  // Both animations multiply this stored scale, so repeated presses don't add up.
  originalScale = Owner()->LocalScale();
  if (Owner()->ChildCount() > 0) outline = Owner()->Child(0)->Get<Engine::SpriteRenderer>();
  if (outline) outline->Color.a = alwaysShine ? 0.6f : 0;
}

void SpriteButton::PointerDown() {
  if (isReleasing || Utils::IsPointerOverUIObject()) return;
  touchDownPos = Engine::Input.Pointer();
  touchDownTriggered = true;
  pressAnimation = Engine::Run(this, AnimatePress(/*isPressing*/ true));
}

void SpriteButton::PointerUp(bool) {
  // PointerDown may have ignored this touch, in which case there is nothing to finish.
  if (!touchDownTriggered) return;
  touchDownTriggered = false;
  Vector2 movement = Engine::Input.Pointer() - touchDownPos;
  // The parameter isn't used, so a release outside the button still counts if the pointer moved
  // little enough.
  if (!IgnoreClickIfScrolling || Dot(movement, movement) < GetScrollTresholdSqr()) Click();
  // Stop the growing animation first, or both would set the scale in the same frames.
  pressAnimation.Stop();
  pressAnimation = Engine::Run(this, AnimatePress(/*isPressing*/ false));
}

void SpriteButton::Click() {
  ClickAction();
  for (const Operation& operation : std::vector(operations)) {  // A copy, in case an operation changes the list.
    Ref<Engine::Object> target = operation.On ? operation.On : Ref<Engine::Object>(Owner());
    if (!target->Call({.Call = operation.Call, .Text = operation.Text}))
      Engine::World::Current().ReportProblem("a click on " + Owner()->Path() + " calls the operation \"" +
                                             operation.Call + "\", which no component of " + target->Path() +
                                             " supports");
  }
  Lib::Ui::Evt::Event{Lib::Ui::Evt::Types::Click, Owner()->Name}.Send();
}

// Squared, so that PointerUp can compare it without a square root. At 652 dpi the default of 15
// becomes 30 pixels, and the result is 900.
float SpriteButton::GetScrollTresholdSqr() const {
  constexpr int referenceDpi = 326;  // ScrollPixelTreshold is defined for this density.
  float pixels = App::DeviceInfo().DPI() / referenceDpi * float(ScrollPixelTreshold);
  return pixels * pixels;
}

Engine::Coroutine SpriteButton::AnimatePress(bool isPressing) {
  isReleasing = !isPressing;
  float startAmount = isPressing ? 0 : 1, endAmount = 1 - startAmount;
  float progress = 0;
  double startTime = Engine::Time.Now;
  do {
    // Limited to 1, so the last pass sets exactly the final scale however long the frame took.
    // With the default values, the scale is 1.05 times the original after 0.05 seconds of
    // pressing.
    progress = std::min(1.f, float(Engine::Time.Now - startTime) / bumpDuration);
    float pressAmount = Lerp(startAmount, endAmount, progress);
    Owner()->SetLocalScale(originalScale * Lerp(1.f, bumpScale, pressAmount));
    if (outline) outline->Color.a = Lerp(0.6f, 1.f, pressAmount);
    co_await Engine::NextFrame();
  } while (progress < 1);
  isReleasing = false;
}

void SpriteAnchor::Init() {
  auto renderer = Get<Engine::SpriteRenderer>();
  // Without a sprite there is no size to align, so the object stays where it is, even for Center.
  if (!renderer || !renderer->Sprite) return;
  if (anchor == Anchor::Center) return Owner()->SetPosition(Camera->ViewportToWorld({0.5f, 0.5f}));
  Vector2 halfSize = renderer->WorldBounds().Size() / 2;
  bool isRight = anchor == Anchor::RightTop || anchor == Anchor::RightBottom;
  bool isTop = anchor == Anchor::LeftTop || anchor == Anchor::RightTop;
  Vector3 corner = Camera->ViewportToWorld({isRight ? 1.f : 0.f, isTop ? 1.f : 0.f});
  // Moves the sprite inwards by half its size, which assumes that its position is its centre. With
  // the right top corner at (8, 5), a sprite of 2 by 1 goes to (7, 4.5).
  Owner()->SetPosition(corner + Vector3(isRight ? -halfSize.x : halfSize.x, isTop ? -halfSize.y : halfSize.y));
}

}  // namespace App::Vis
