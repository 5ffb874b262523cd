#pragma once

#include <string>
#include <vector>

#include "engine/core/component.h"
#include "engine/core/reference.h"
#include "engine/draw/camera.h"

namespace App::Vis {

// Adds depth to a scenery layer by moving some of its objects relative to the layer when the camera moves. Only works
// in layers that have their own camera. Currently unused.
class EnvObject final : public Engine::Component {
public:
  struct Layer {
    std::string Name;
    std::vector<Ref<Engine::Object>> Objects;
    float Speed = 0;  // The movement relative to the layer, as a fraction of the camera's movement.
    FIELDS(Name, Objects, Speed)
  };
  std::vector<Layer> Layers;
  FIELDS(Layers)

  void Shift(float distance);
};

// A scenery layer, which scrolls at its own speed when the battle camera moves. Its content is in the child object
// "Root". The camera that renders the layer depends on the layer's settings:
// - If Camera is set, this camera is used. It is a child of the battle camera, and lets the layer zoom at its own
//   speed.
// - Otherwise, a layer behind the lane is rendered by the main camera, and a layer in front of the lane by the camera
//   of another layer.
class ParallaxLayer final : public Engine::Component {
public:
  enum class Alignment { None, Top, Bottom };  // The edge of the view that the layer follows.
  // The Bg layers are behind the lane, with Bg5 the furthest back. The Fg layers are in front of the lane. Fg0 moves
  // down when the camera zooms in.
  enum class OrderType { Bg0, Bg1, Bg2, Bg3, Bg4, Bg5, Fg0, Fg1 };

  Alignment Align = Alignment::None;
  // The layer follows the edge, but never moves below this Y coordinate. Ignored if Align is None.
  float Lowest = -100;
  OrderType Order = OrderType::Bg0;
  float Speed = 1;  // With 1, the layer is fixed in the world. With 0, it moves along with the camera.
  // How much the layer's camera zooms, relative to the main one. If negative, Speed is used. Fg0 ignores this and zooms
  // like the main camera.
  float ZoomSpeed = -1;
  Ref<Engine::Camera> Camera;
  std::vector<Ref<EnvObject>> MicroParalaxObjects;
  FIELDS(Align, Lowest, Order, Speed, ZoomSpeed, Camera)

  const Ref<Engine::Object>& Container() const { return container; }
  float ZoomFactor() const;

  // Assigns the layer's objects to the render layer that matches Order, unless the main camera renders them.
  void Created() override;
  void DeclareRequirements(Engine::TemplateRequirements& needs) const override;

private:
  Ref<Engine::Object> container;
};
ENUM_NAMES(ParallaxLayer::Alignment, None, Top, Bottom)
ENUM_NAMES(ParallaxLayer::OrderType, Bg0, Bg1, Bg2, Bg3, Bg4, Bg5, Fg0, Fg1)

}  // namespace App::Vis
