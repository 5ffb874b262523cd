#pragma once

#include <vector>

#include "engine/canvas/rectangle.h"
#include "engine/core/coroutine.h"
#include "engine/draw/camera.h"
#include "engine/draw/world_text.h"
#include "motion/arrangement.h"

namespace App::Map {

// The clouds between two regions. They follow the player's swipe, cover the map while one region replaces the other,
// and then move away.
class MapSky final : public Engine::Component {
public:
  enum Direction { Left, Right };  // The direction in which the clouds move.

  // A parallax layer of clouds, with its leftmost and rightmost positions. Wide screens have their own positions.
  struct ParalllaxDef {
    Ref<Engine::Object> Transform;
    Vector3 LeftPos, RightPos, LeftPosWide, RightPosWide;
    FIELDS(Transform, LeftPos, RightPos, LeftPosWide, RightPosWide)
  };
  std::vector<ParalllaxDef> Parallaxes;
  FIELDS(Parallaxes)

  Direction Dir = Left;
  float Position01 = 0;  // How far the clouds have moved, from 0 to 1. At 0.5, they cover the whole map.

  void SetPosition(Direction direction, float amount01);
  Engine::Coroutine ClearSky(float step);  // Moves the clouds out of view. Adds `step` to Position01 every frame.
  void Created() override { SetPosition(Left, 0); }
};

// The map's page indicator: the league's name, and above it a dot for each region. The current region's dot is gold.
class PageCounterMapView final : public Engine::Component {
public:
  RequiredRef<Engine::Object> PanelTr;  // Contains the dots. The first one is the template for the others.
  RequiredRef<Lib::Vis::HorizontalAligner> Aligner;
  RequiredRef<Engine::Rectangle> Plate;  // The background of the dots.
  RequiredRef<Engine::WorldText> LeagueName;
  float DotWidth = 44;  // The width of the plate per dot.
  RequiredRef<Engine::Camera> Camera;
  // The indicator's height above the bottom of the view, either as a fraction of the view's height or in world units.
  // If neither flag is set, the indicator stays where it is.
  bool UseRelativeBottomPosition = true, UseAbsoluteBottomPosition = false;
  float RelativePositionToCameraBottom = 0.5F, AbsolutePositionToCameraBottom = 0;
  FIELDS(PanelTr, Aligner, Plate, LeagueName, DotWidth, Camera, UseRelativeBottomPosition, UseAbsoluteBottomPosition,
         RelativePositionToCameraBottom, AbsolutePositionToCameraBottom)

  // The tiers are the league's regions. `currentTier` is 1-based. If there is only one region, the dots are hidden.
  void Set(const std::string& leagueName, int currentTier, int maxTiers);
  void LateFrame() override;
};

}  // namespace App::Map
