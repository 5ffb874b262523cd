#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "engine/core/reference.h"
#include "engine/draw/sprite_renderer.h"

namespace App::Vis {

// The skin colours that a player can choose. The first one is the default.
class SkinColorsDef final : public Engine::Component {
public:
  struct SkinColors {
    std::string Name;
    ::Color Color;
    FIELDS(Name, Color)
  };
  std::vector<SkinColors> Colors;
  FIELDS(Colors)
};

// Applies a skin colour to a summoner's body parts.
class SkinColor final : public Engine::Component {
public:
  Ref<SkinColorsDef> Colors;
  std::vector<Ref<Engine::SpriteRenderer>> BodyParts;
  FIELDS(Colors, BodyParts)

  SkinColorsDef::SkinColors CurrentColor;
  void SetSkinColor(std::string_view id);  // Uses the default if there is no such colour.
  void Refresh();                          // Call this after changing CurrentColor.

  void Created() override;
};

}  // namespace App::Vis
