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

// Shows the player's coins, gems or XP. XP is shown with the amount required for the next level. New rewards fly to
// this bar and are counted as they arrive.
class ResourcesCounterBar final : public Engine::Component {
public:
  std::vector<Ref<Engine::Object>> ResImages;  // Named "coin", "gem" and "xp".
  RequiredRef<Engine::Label> Counter;
  FIELDS(Required(ResImages), Counter)

  void SetValues(int count, std::vector<int> levels, const std::string& resourceType);
  // Makes a reward fly from `startPosition` to this bar. The bar counts up as the reward arrives.
  void Collect(int amount, Vector3 startPosition);
  void Disabled() override;

private:
  void ShowAmount(int amount);

  std::string type;
  int count = 0;
  std::vector<int> levels;  // The XP required for each level, starting with the level that `count` belongs to.
  Ref<Vis::CustomParticlePool> particles;
};

}  // namespace App::Ui
