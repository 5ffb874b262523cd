#pragma once

#include <vector>

#include "engine/draw/sprite_renderer.h"
#include "framework/behaviour_god.h"

namespace Lib::Vis {

// Puts the renderers of an object and its children on one sorting layer. Skips canvases, as well as renderers on the
// layer AboveUnits.
class SortingLayer final : public Core::BehaviourGod {
public:
  // Changes the sorting layer, and also the render layer if there is one with the same name.
  void ApplySortingLayer(Engine::SortingLayer layer);
  void ApplySortingOrderOffset(int offset);
  void Apply() { ApplySortingLayer(layer); }  // Call this after adding children.

  void Created() override { Apply(); }
  FIELDS(Named("SortingLayerName", layer))

private:
  Engine::SortingLayer layer = Engine::SortingLayer::Default;
};

// Gives a part of a unit its own random depth on the lane, between From and To. 0 is the far edge of the lane, 1 the
// near one.
class PathPositionOverrider final : public Engine::Component {
public:
  float From = 0;
  float To = 0;
  FIELDS(From, To)
  float Get() const;  // Returns a new random value on each call.
};

}  // namespace Lib::Vis

namespace App::Vis {

// Keeps the original sorting orders of all sprites that are active at the start, even if other code changes them.
class SortingOrderKeeper final : public Engine::Component {
public:
  void Created() override;
  void LateFrame() override;

private:
  std::vector<std::pair<Ref<Engine::SpriteRenderer>, int>> orders;
};

}  // namespace App::Vis
