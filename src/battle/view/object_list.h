#pragma once

#include <string>
#include <vector>

#include "engine/core/reference.h"
#include "framework/behaviour_god.h"

namespace App::Vis::Library {

// Shows one template from a list, for example one of several trees. BattleEnv picks it at random. Currently, no
// environment contains such a list.
class ObjectList final : public Core::BehaviourGod {
public:
  std::string Name;
  std::vector<Ref<Engine::Object>> Objects;  // The templates to choose from.
  int SortingOrderOffset = 0;                // Added to the sorting order of the shown object.
  Ref<Engine::Object> ActiveInstance;
  FIELDS(Name, Objects, SortingOrderOffset)

  void Instantiate(int index);  // Replaces the previous object.
  void InstantiateRandom();
  void Created() override;  // Removes the children, which are only a preview for editing.
};

// Tags for tools that search for templates. Currently, nothing reads them.
class Prefab final : public Engine::Component {
public:
  std::vector<std::string> Tags;
  FIELDS(Tags)
};

}  // namespace App::Vis::Library
