#pragma once

#include <vector>

#include "engine/draw/sprite_renderer.h"
#include "framework/behaviour_god.h"

namespace Lib::Vis {

// Keeps all that hangs on an object on one layer.
class SortingLayer final : public Core::BehaviourGod {
public:
  void ApplySortingLayer(Engine::SortingLayer layer);  // And onto the render layer of the same name, if there is one.
  void ApplySortingOrderOffset(int offset);
  void Apply() { ApplySortingLayer(layer); }  // Something new hangs on it.

  void Created() override { Apply(); }
  FIELDS(Named("SortingLayerName", layer))

private:
  Engine::SortingLayer layer = Engine::SortingLayer::Default;
};

// Gives a part of a figure its own depth on the path, anywhere in a range: 0 is the far edge, 1 the near one.
class PathPositionOverrider final : public Engine::Component {
public:
  float From = 0;
  float To = 0;
  FIELDS(From, To)
  float Get() const;  // Another one each time.
};

}  // namespace Lib::Vis

namespace App::Vis {

// Its sprites stay in the order in which they were made, whatever others do to it.
class SortingOrderKeeper final : public Engine::Component {
public:
  void Created() override;
  void LateFrame() override;

private:
  std::vector<std::pair<Ref<Engine::SpriteRenderer>, int>> orders;
};

}  // namespace App::Vis
