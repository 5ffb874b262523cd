#pragma once

#include <vector>

#include "battle/sim/battle_ui_model.h"
#include "engine/canvas/image.h"
#include "engine/canvas/label.h"
#include "engine/core/animator.h"
#include "motion/full_energy_glow.h"

namespace App::Ui {

// One piece of the energy bar: full, empty, or on its way.
class NewEnergyBarSegment final : public Engine::Component {
public:
  RequiredRef<Engine::Image> FullImage, EmptyImage, PartialImage;
  Ref<Engine::Image> Background;
  FIELDS(Background, FullImage, EmptyImage, PartialImage)

  void Show(float charge);  // From 0 to 1. It hops when it has just filled up.

private:
  float shown = -1;
};

// What a summoner pays cards with: a row of pieces, and how many of them are full.
class NewEnergyBar final : public Engine::Component {
public:
  Ref<Engine::Image> ChargeGlow;       // While energy comes faster.
  RequiredRef<Engine::Object> FillRT;  // Its children are the pieces, from left to right.
  Ref<Engine::Image> BackgroundImage;
  RequiredRef<Engine::Label> EnergyValue;
  FIELDS(ChargeGlow, FillRT, Named("BarBackground", BackgroundImage), EnergyValue)

  const Battle::BattleUiModel* Of = nullptr;  // Whose it is.
  Event<float> ChargeProgress;                // Every frame: how full it is, from 0 to 1.
  std::vector<Ref<NewEnergyBarSegment>> Segments;

  void ActivateGlow(Color color);
  void Created() override;
  void Frame() override;

private:
  Ref<Vis::FullEnergyGlow> fullGlow;  // A gleam over the full bar.
  int maxEnergy = 0;                  // A battle can begin with a lower limit. Without a player that is all there is.
  int lastActiveSegments = -1;
  bool glowing = false;
};

// Where energy comes in three speeds, the pieces show by their colours how fast each comes.
class NonLinearEnergyAddon final : public Engine::Component {
public:
  std::string SlowSegmentFill, NormalSegmentFill, FastSegmentFill;  // Styles.
  Color SlowSegmentBgColor, NormalSegmentBgColor, FastSegmentBgColor;
  Color GlowColor;
  FIELDS(SlowSegmentFill, NormalSegmentFill, FastSegmentFill, SlowSegmentBgColor, NormalSegmentBgColor,
         FastSegmentBgColor, GlowColor)

  void Started() override;

private:
  static void SetSegmentStyle(NewEnergyBarSegment& segment, const std::string& fill, Color background);
};

}  // namespace App::Ui
