#include "motion/magnets.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "engine/core/templates.h"

namespace App::Vis {

using Engine::Include;
using Engine::Object;

void SpriteMagnetMinus::Frame() {
  Ref<MagnetPlane> plane = Owner()->FindInParents<MagnetPlane>();
  if (!plane) return;
  Vector3 position = Owner()->LocalPosition();
  // The origin is at the centre of the map.
  Vector3 clampedPosition(std::clamp(position.x, -plane->MaxX, plane->MaxX),
                          std::clamp(position.y, -plane->MaxZ, plane->MaxZ), position.z);
  if (clampedPosition != position) Owner()->SetLocalPosition(clampedPosition);
}

void CircleMagnetPlus::Frame() {
  if (!Plane || !Sphere) return;
  std::vector<Ref<SpriteMagnetMinus>> magnets = Plane->Owner()->FindAllInChildren<SpriteMagnetMinus>(Include::Inactive);
  for (const Ref<SpriteMagnetMinus>& copy : Owner()->FindAllInChildren<SpriteMagnetMinus>(Include::Inactive)) {
    bool isOnMap =
        std::ranges::any_of(magnets, [&](const auto& magnet) { return magnet->Owner()->Name == copy->Owner()->Name; });
    if (!isOnMap) copy->Owner()->DestroyNow();
  }
  for (const Ref<SpriteMagnetMinus>& magnet : magnets) {
    Ref<Object> copy = Owner()->Find(magnet->Owner()->Name);
    if (!copy) {
      copy = Engine::Instantiate(magnet->Owner(), Owner());
      copy->Name = magnet->Owner()->Name;
    }
    PlaceOnGlobe(*copy, *magnet->Owner());
  }
}

// Projects a position on the map onto the globe, with a formula similar to the inverse Mercator projection. The centre
// of the map is far south of the equator. Only objects on the southern half of the globe stand upright on its surface.
void CircleMagnetPlus::PlaceOnGlobe(Object& copy, const Object& magnet) const {
  constexpr float pi = std::numbers::pi_v<float>;
  Vector3 position = magnet.LocalPosition();
  float latitude = 2 * std::atan(std::exp(4 * position.y) - pi / 2);
  float longitude = 4 * position.x;
  float radius = Sphere->Radius;
  copy.SetLocalPosition({radius * std::cos(latitude) * std::cos(longitude), radius * std::sin(latitude),
                         radius * std::cos(latitude) * std::sin(longitude)});
  copy.SetLocalScale(magnet.LocalScale() * 2);

  Vector2 fromCenter = (copy.Position() - Owner()->Position()).xy();
  bool isUpsideDown = copy.LocalPosition().y * copy.Position().y < 0;
  float angle = std::atan2(-fromCenter.x, fromCenter.y) * 180 / pi;  // 0 is straight up.
  // On a globe that is upside down, measure the angle from straight down instead.
  if (isUpsideDown) angle = angle > 0 ? angle - 180 : angle + 180;
  copy.SetLocalRotation(copy.Position().y < 0 ? angle : -angle);
}

}  // namespace App::Vis
