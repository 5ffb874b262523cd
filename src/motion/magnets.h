#pragma once

#include "engine/core/collider.h"
#include "engine/core/object.h"

namespace App::Vis {

// A flat map. What is put on it is seen on a globe, too: each SpriteMagnetMinus below it has a copy of the same name on
// the CircleMagnetPlus.
class MagnetPlane final : public Engine::Component {
public:
  float MaxX = 0, MaxZ = 0;  // How far it reaches to the sides, and up and down.
  FIELDS(MaxX, MaxZ)
};

// A thing on the map. It can't leave it.
class SpriteMagnetMinus final : public Engine::Component {
public:
  void Frame() override;
};

// The globe.
class CircleMagnetPlus final : public Engine::Component {
public:
  Ref<Engine::CircleCollider> Sphere;  // As large as this.
  Ref<MagnetPlane> Plane;
  FIELDS(Sphere, Plane)
  void Frame() override;

private:
  void PlaceOnGlobe(Engine::Object& copy, const Engine::Object& magnet) const;
};

}  // namespace App::Vis
