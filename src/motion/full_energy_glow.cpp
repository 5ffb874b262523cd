/*
 * Moves the bar's first child a step per frame while the glow is active, and puts it back at the
 * start as soon as Move reports the end, which makes the sweep loop. The subclass keeps this loop
 * and replaces only Move and Reset.
 */
#include "motion/full_energy_glow.h"

#include <algorithm>

#include "engine/canvas/rectangle.h"
#include "engine/core/frame_time.h"

namespace App::Vis {

using Engine::Object, Engine::Rectangle;

void FullEnergyGlow::Created() {
  if (AutoStart) ActivateGlow();
}

void FullEnergyGlow::ActivateGlow() {
  // Also resets the highlight, so activating a running glow starts its sweep over.
  StopGlow();
  isGlowing = true;
}

void FullEnergyGlow::StopGlow() {
  isGlowing = false;
  if (Ref<Object> glow = Owner()->Child(0)) Reset(*glow);
}

void FullEnergyGlow::Frame() {
  Ref<Object> glow = isGlowing ? Owner()->Child(0) : nullptr;
  bool hasReachedEnd = glow && !Move(*glow);
  if (hasReachedEnd) Reset(*glow);
}

void FullEnergyGlow::Reset(Object& glow) const { glow.SetLocalX(0); }

bool FullEnergyGlow::Move(Object& glow) const {
  glow.SetLocalX(glow.LocalPosition().x + Speed * Engine::Time.Step);
  // For a bar 300 wide and a highlight 60 wide, the sweep ends at x = 360, after 0.6 seconds at
  // the default speed.
  return glow.LocalPosition().x < Get<Rectangle>()->Size().x + glow.Get<Rectangle>()->Size().x;
}

void FullEnergyGlowSimple::Reset(Object& glow) const { glow.SetLocalScale({0, 1, 1}); }

bool FullEnergyGlowSimple::Move(Object& glow) const {
  glow.SetLocalScale({std::min(1.0f, glow.LocalScale().x + Speed * Engine::Time.Step), 1, 1});
  return glow.LocalScale().x < 1;
}

}  // namespace App::Vis
