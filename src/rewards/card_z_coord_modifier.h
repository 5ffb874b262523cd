#pragma once

#include <string>
#include <vector>

#include "base/fields.h"
#include "engine/core/component_class.h"

namespace App::Ui {

// Moves parts of a card towards the viewer while it flies out of its chest, so that the hero leans out of the frame.
// Only visible with a perspective camera.
class CardZCoordModifier final : public Engine::Component {
public:
  struct Offset {
    float Z = 0;
    // Paths within the card, or names of parts. Paths can't lead through the card's button, because its name depends on
    // the unit.
    std::vector<std::string> Paths;
    FIELDS(Z, Paths)
  };
  std::vector<Offset> Offsets;
  FIELDS(Offsets)

  void Apply(const Engine::Object& card) const;
  void UnApply(const Engine::Object& card) const;
};

}  // namespace App::Ui
