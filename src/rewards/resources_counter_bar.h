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

// How much there is of coins, gems or experience, and what a level takes. What was won flies here, and is counted as it
// lands.
class ResourcesCounterBar final : public Engine::Component {
public:
  std::vector<Ref<Engine::Object>> ResImages;  // By their names: "coin", "gem", "xp".
  RequiredRef<Engine::Label> Counter;
  FIELDS(Required(ResImages), Counter)

  void SetValues(int count, std::vector<int> levels, const std::string& resourceType);
  void Collect(int amount, Vector3 from);  // On top of these values.
  void Disabled() override;

private:
  void Show(int count);

  std::string type;
  int count = 0;
  std::vector<int> levels;  // What each takes, beginning with the one that `count` lies in.
  Ref<Vis::CustomParticlePool> flying;
};

}  // namespace App::Ui
