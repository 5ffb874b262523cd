#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "engine/core/reference.h"
#include "engine/draw/sprite_renderer.h"

namespace App::Vis {

// The skins that a player can choose from, the usual one first.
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

// The skin of a summoner: face and hands in one colour.
class SkinColor final : public Engine::Component {
public:
  Ref<SkinColorsDef> Colors;
  std::vector<Ref<Engine::SpriteRenderer>> BodyParts;
  FIELDS(Colors, BodyParts)

  SkinColorsDef::SkinColors CurrentColor;
  void SetSkinColor(std::string_view id);  // An unknown one is the usual one.
  void Refresh();                          // After a change of CurrentColor.

  void Created() override;
};

}  // namespace App::Vis
