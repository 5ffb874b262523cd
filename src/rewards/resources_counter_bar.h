#pragma once

#include <string>
#include <vector>

#include "base/fields.h"
#include "engine/canvas/label.h"
#include "engine/core/component_class.h"

namespace App::Vis {
class CustomParticlePool;
}

namespace App::Ui {

// Shows an amount of coins, gems or XP, and how much XP a level requires. New rewards fly here and are counted as they
// arrive.
class ResourcesCounterBar final : public Engine::Component {
public:
  std::vector<Ref<Engine::Object>> ResImages;  // Named "coin", "gem" and "xp".
  RequiredRef<Engine::Label> Counter;
  FIELDS(Required(ResImages), Counter)

  void SetValues(int count, std::vector<int> levels, const std::string& resourceType);
  void Collect(int amount, Vector3 from);  // Lets a reward fly here and counts it up.
  void Disabled() override;

private:
  void Show(int count);

  std::string type;
  int count = 0;
  std::vector<int> levels;  // The XP that each level requires, starting with the level that `count` belongs to.
  Ref<Vis::CustomParticlePool> particles;
};

}  // namespace App::Ui
