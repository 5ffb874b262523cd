/*
 * Animates small battlefield objects, partly by sampling curves each frame and partly by chains of
 * tweens and delayed calls. In a chain, each step starts the next one when it ends, so the cage
 * and the mushroom keep going without per-frame code. The effects remember their starting state
 * and compute from it, so repeated changes don't build up.
 */
#include "figure/props.h"

#include "engine/core/coroutine.h"
#include "engine/core/frame_time.h"
#include "engine/core/random.h"
#include "engine/core/world.h"
#include "figure/defs.h"
#include "framework/scene_objects.h"
#include "motion/visual_utils.h"

namespace App::Vis {

using namespace Engine;

void DropItem::SetSprite(Ref<const Sprite> sprite) {
  if (Icon) Icon->Sprite = sprite;
}

void DropItem::SetText(const std::string& text) {
  if (Text) Text->Value = text;
}

// Makes the item rise from the body and fade out.
void DropItem::Fade(Visual& visual) {
  Lib::Vis::Utils::SetSortingOrderOffsetAbove(*visual.Owner(), *Owner());
  Ref<Object> attachmentPoint = visual.Poi("icon");
  if (!attachmentPoint) attachmentPoint = visual.Poi(Defs::Poi::StatusIcon);
  startPos = attachmentPoint->Position();
  elapsed = 0;
  // Applies the curves' values at time 0 at once, so the item doesn't show at its old place first.
  LateFrame();
}

void DropItem::LateFrame() {
  if (elapsed < 0) return;  // Fade hasn't been called yet.
  Owner()->SetPosition({startPos.x, startPos.y + Rise.At(elapsed), startPos.z});
  Kelvar::SetAlpha(Owner(), Alpha.At(elapsed));
  if (elapsed >= Rise.Length()) Owner()->Destroy();
  elapsed += Time.Step;
}

void CageHangingEffect::Swing(bool toTheRight) {
  // Random.Float gets the lower bound first. For negative angles that is MaxNegativeZ, for example
  // -7 to -3.
  float angle = toTheRight ? Random.Float(MinPositiveZ, MaxPositiveZ) : Random.Float(MaxNegativeZ, MinNegativeZ);
  RotateTo(Owner(), angle, Random.Float(MinDruation, MaxDuration))->With(TweenType).Then([this, toTheRight] {
    CallLater(this, Random.Float(MinWait, MaxWait), [this, toTheRight] { Swing(!toTheRight); });
  });
}

void MushroomBumpEffect::Started() {
  // Must be read before HideAndWait sets the scale to zero, since GrowUp returns to this size.
  originalScale = Owner()->LocalScale();
  HideAndWait();
  if (auto* events = Lib::Ui::Evt::EventDispatcher::Current) {
    events->ForType(Lib::Ui::Evt::Types::BattleLoaded).Add(this, [this](const std::string&) { HideAndWait(); });
  }
}

void MushroomBumpEffect::HideAndWait() {
  // BattleLoaded can arrive while the mushroom is already waiting or growing. Without stopping
  // both, the old chain would run alongside the new one.
  StopTweens(*Owner());
  CancelCalls(*this);
  Owner()->SetLocalScale({0, 0, 0});
  CallLater(this, StartDelay, [this] { GrowUp(); });
}

void MushroomBumpEffect::GrowUp() {
  ScaleTo(Owner(), {originalScale.x, originalScale.y, 1}, GrowUpDuration)->With(TweenType).Then([this] {
    if (LoopBumpDelay > 0) CallLater(this, LoopBumpDelay, [this] { BumpDown(); });
  });
}

void MushroomBumpEffect::BumpDown() {
  // Squashes the height by 0.3, for example from 1 to 0.7. GrowUp then springs back and schedules
  // the next bounce, which closes the loop.
  ScaleTo(Owner(), {originalScale.x, originalScale.y - 0.3f, 1}, 0.1f)->Then([this] { GrowUp(); });
}

void RangeEffectModificator::Created() {
  trail = Get<TrailRenderer>();
  particles = Get<ParticleSystem>();
  if (trail) original.TrailWidth = trail->WidthFactor;
  if (particles) original.Radius = particles->Radius;
  if (particles) original.Size = particles->SizeFactor;
}

void RangeEffectModificator::SetMultiplier(float multiplier) {
  // Starts from the stored width, not the current one, so calling this twice with 2 gives the same
  // result as calling it once.
  if (trail) trail->WidthFactor = original.TrailWidth * multiplier * 0.5f;
  if (!particles) return;
  particles->Radius = original.Radius * multiplier;
  particles->SizeFactor = original.Size * multiplier;
}

}  // namespace App::Vis
