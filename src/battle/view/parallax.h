#pragma once

#include <string>
#include <vector>

#include "engine/core/component.h"
#include "engine/core/reference.h"
#include "engine/draw/camera.h"

namespace App::Vis {

// Things within a layer of the scenery that slide further than the layer does.
class EnvObject final : public Engine::Component {
public:
  struct Layer {
    std::string Name;
    std::vector<Ref<Engine::Object>> Objects;
    float Speed = 0;  // 0 stays with the layer, 1 goes as far as the camera.
    FIELDS(Name, Objects, Speed)
  };
  std::vector<Layer> Layers;
  FIELDS(Layers)

  void Shift(float distance);
};

// A part of the scenery that slides at its own pace when the battle's camera moves. With a camera of its own, which
// hangs on the battle's, it also grows at its own pace; without one it is seen by the main camera, or in front by
// another layer's. What it shows hangs on its child "Root".
class ParallaxLayer final : public Engine::Component {
public:
  enum class Alignment { None, Top, Bottom };  // It keeps to this edge of the view.
  // Bg5 is the farthest. Fg0 sinks when one looks closer.
  enum class OrderType { Bg0, Bg1, Bg2, Bg3, Bg4, Bg5, Fg0, Fg1 };

  Alignment Align = Alignment::None;
  float Lowest = -100;  // An aligned one stays above this height.
  OrderType Order = OrderType::Bg0;
  float Speed = 1;       // 1 stands in the world, 0 travels with the camera.
  float ZoomSpeed = -1;  // How much of a zoom its camera takes part in. Below 0 it is the Speed.
  Ref<Engine::Camera> Camera;
  std::vector<Ref<EnvObject>> MicroParalaxObjects;
  FIELDS(Align, Lowest, Order, Speed, ZoomSpeed, Camera)

  const Ref<Engine::Object>& Container() const { return container; }
  float ZoomFactor() const;

  void Created() override;  // All that is on it goes to the render layer of its order.
  void DeclareRequirements(Engine::TemplateRequirements& needs) const override;

private:
  Ref<Engine::Object> container;
};
ENUM_NAMES(ParallaxLayer::Alignment, None, Top, Bottom)
ENUM_NAMES(ParallaxLayer::OrderType, Bg0, Bg1, Bg2, Bg3, Bg4, Bg5, Fg0, Fg1)

}  // namespace App::Vis
