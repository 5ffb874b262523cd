#pragma once

#include <vector>

#include "engine/canvas/rectangle.h"
#include "engine/core/coroutine.h"
#include "engine/draw/camera.h"
#include "engine/draw/world_text.h"
#include "motion/arrangement.h"

namespace App::Map {

// Clouds between the regions. They come along behind the finger, hide how one region becomes the next, and pass.
class MapSky final : public Engine::Component {
public:
  enum Direction { Left, Right };  // Where they are going.

  // A bank of them, and where it lies before and after it has passed. Long screens have ends of their own.
  struct ParalllaxDef {
    Ref<Engine::Object> Transform;
    Vector3 LeftPos, RightPos, LeftPosWide, RightPosWide;
    FIELDS(Transform, LeftPos, RightPos, LeftPosWide, RightPosWide)
  };
  std::vector<ParalllaxDef> Parallaxes;
  FIELDS(Parallaxes)

  Direction Dir = Left;
  float Position01 = 0;  // From 0 to 1, where they are on their way; at a half they cover the whole map.

  void SetPosition(Direction direction, float amount01);
  Engine::Coroutine ClearSky(float speed);  // So much each frame. Where there are none it ends at once.
  void Created() override { SetPosition(Left, 0); }
};

// Which land this is, and above its name a dot for each of its regions, a golden one for this one.
class PageCounterMapView final : public Engine::Component {
public:
  RequiredRef<Engine::Object> PanelTr;  // Holds the dots. All are like its first.
  RequiredRef<Lib::Vis::HorizontalAligner> Aligner;
  RequiredRef<Engine::Rectangle> Plate;  // Lies behind them.
  RequiredRef<Engine::WorldText> Land;
  float DotWidth = 44;  // Of the plate, for each.
  RequiredRef<Engine::Camera> Camera;
  // How high above the view's lower edge: a share of its height, or so many units. Else it stays where it is.
  bool UseRelativeBottomPosition = true, UseAbsoluteBottomPosition = false;
  float RelativePositionToCameraBottom = 0.5F, AbsolutePositionToCameraBottom = 0;
  FIELDS(PanelTr, Aligner, Plate, Land, DotWidth, Camera, UseRelativeBottomPosition, UseAbsoluteBottomPosition,
         RelativePositionToCameraBottom, AbsolutePositionToCameraBottom)

  void Set(const std::string& land, int currentTier, int maxTiers);  // One region needs no dots.
  void LateFrame() override;
};

}  // namespace App::Map
