#pragma once

#include "engine/core/collider.h"
#include "engine/core/object.h"

namespace App::Vis {

// A flat map that is also shown on a globe: each SpriteMagnetMinus on the map has a copy with the same name on the
// CircleMagnetPlus.
class MagnetPlane final : public Engine::Component {
public:
  float MaxX = 0, MaxZ = 0;  // Half the width and half the height of the map.
  FIELDS(MaxX, MaxZ)
};

// An object on the map. Can't be moved beyond the map's edges.
class SpriteMagnetMinus final : public Engine::Component {
public:
  void Frame() override;
};

// The globe.
class CircleMagnetPlus final : public Engine::Component {
public:
  Ref<Engine::CircleCollider> Sphere;  // Defines the size of the globe.
  Ref<MagnetPlane> Plane;
  FIELDS(Sphere, Plane)
  void Frame() override;

private:
  void PlaceOnGlobe(Engine::Object& copy, const Engine::Object& magnet) const;
};

}  // namespace App::Vis
