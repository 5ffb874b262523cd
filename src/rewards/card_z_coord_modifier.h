#pragma once

#include <string>
#include <vector>

#include "base/fields.h"
#include "engine/core/component_class.h"

namespace App::Ui {

// Lifts parts of a card towards the one who looks, while it flies out of its chest: whoever is on it leans out of the
// frame. It takes a camera with perspective to see it.
class CardZCoordModifier final : public Engine::Component {
public:
  struct Offset {
    float Z = 0;
    std::vector<std::string> Paths;  // Within a card, or names of parts, since a card's button is called by its unit.
    FIELDS(Z, Paths)
  };
  std::vector<Offset> Offsets;
  FIELDS(Offsets)

  void Apply(const Engine::Object& card) const;
  void UnApply(const Engine::Object& card) const;
};

}  // namespace App::Ui
