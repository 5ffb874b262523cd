#pragma once

#include <string>
#include <vector>

#include "engine/core/reference.h"
#include "framework/behaviour_god.h"

namespace App::Vis::Library {

// One of several things, by chance or by choice: another tree in the same clearing each time.
class ObjectList final : public Core::BehaviourGod {
public:
  std::string Name;
  std::vector<Ref<Engine::Object>> Objects;  // Templates.
  int SortingOrderOffset = 0;                // For whatever is shown.
  Ref<Engine::Object> ActiveInstance;
  FIELDS(Name, Objects, SortingOrderOffset)

  void Instantiate(int index);  // In place of the one before.
  void InstantiateRandom();
  void Created() override;  // What a template shows meanwhile goes.
};

// Words by which tools find a template.
class Prefab final : public Engine::Component {
public:
  std::vector<std::string> Tags;
  FIELDS(Tags)
};

}  // namespace App::Vis::Library
