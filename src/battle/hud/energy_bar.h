#pragma once

#include <vector>

#include "battle/sim/battle_ui_model.h"
#include "engine/canvas/image.h"
#include "engine/canvas/label.h"
#include "engine/core/animator.h"
#include "motion/custom_particle_pool.h"
#include "motion/full_energy_glow.h"

namespace App::Ui {

// One segment of the energy bar: full, empty or partly charged.
class NewEnergyBarSegment final : public Engine::Component {
public:
  RequiredRef<Engine::Image> FullImage, EmptyImage, PartialImage;
  Ref<Engine::Image> Background;
  FIELDS(Background, FullImage, EmptyImage, PartialImage)

  void Show(float charge);  // Between 0 and 1. Plays an animation when the segment becomes full.

private:
  float shownCharge = -1;
};

// Shows a summoner's energy, which pays for cards, as a row of segments and a number.
class NewEnergyBar final : public Engine::Component {
public:
  // Shown once energy recharges faster or, with the ABEnergyPresets feature, while the bar is full.
  Ref<Engine::Image> ChargeGlow;
  RequiredRef<Engine::Object> FillRT;  // Its children are the segments, from left to right.
  Ref<Engine::Image> BackgroundImage;
  RequiredRef<Engine::Label> EnergyValue;
  Ref<Vis::CustomParticlePool> FlyingEnergy;
  FIELDS(ChargeGlow, FillRT, Named("BarBackground", BackgroundImage), EnergyValue, FlyingEnergy)

  const Battle::BattleUiModel* Summoner = nullptr;  // The summoner whose energy is shown.
  Event<float> ChargeProgress;                      // Sent every frame with the filled fraction of the bar (0 to 1).
  std::vector<Ref<NewEnergyBarSegment>> Segments;

  void ActivateGlow(Color color);
  // Shows where additional energy comes from: a few drops fly from `start`, in world coordinates, to the bar. The
  // simulation has already added the energy.
  void ReceiveEnergy(float energy, Vector3 start);
  void Created() override;
  void Frame() override;

private:
  void BumpValue();

  Ref<Vis::FullEnergyGlow> fullGlow;  // Sweeps across the bar while it's full.
  // The energy of a full bar. Comes from the game database, because the battle's limit can be lower at first. If there
  // is no player, this is 0, and the battle's limit is used.
  int maxEnergy = 0;
  int lastActiveSegments = -1;
  bool glowing = false;
  float energyToShow = 0;  // Received since the last drops were shown.
  double lastDropTime = 0;
};

// Colours the segments by recharge speed: slow, normal or fast. Only used with the ABEnergyPresets feature. The speeds
// themselves don't depend on this feature, but on EnergyPreset::NonLinearEnergies.
class NonLinearEnergyAddon final : public Engine::Component {
public:
  // The names of the styles for segments that recharge slowly, normally and fast.
  std::string SlowSegmentFill, NormalSegmentFill, FastSegmentFill;
  Color SlowSegmentBgColor, NormalSegmentBgColor, FastSegmentBgColor;
  Color GlowColor;
  FIELDS(SlowSegmentFill, NormalSegmentFill, FastSegmentFill, SlowSegmentBgColor, NormalSegmentBgColor,
         FastSegmentBgColor, GlowColor)

  void Started() override;

private:
  static void SetSegmentStyle(NewEnergyBarSegment& segment, const std::string& fill, Color background);
};

}  // namespace App::Ui
