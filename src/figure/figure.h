#pragma once

#include "engine/core/component.h"
#include "engine/core/reference.h"
#include "engine/draw/sprite_renderer.h"

namespace App::Vis {

// The body that all units and summoners share, made from a line of data: a picture's bust on two short legs. With a
// colour for its body the picture is only its head. Prefabs/Figure has the parts, Animations/Figure moves them.
//
//   {"figure": "ninja"}   {"figure": "wolf", "body": "red", "weapon": "Sprites/Battle/Figure/Axe"}
class Figure final : public Engine::Component {
public:
  Ref<const Engine::Sprite> Picture;
  Ref<const Engine::Sprite> Weapon;  // Swung by a hand of its own; most pictures hold something themselves.
  float Size = 1;
  float Width = 1;                   // Of the legs' distance, for broad or slim ones.
  bool HasLegs = true;               // Without them it hovers.
  Color Body = {0, 0, 0, 0};         // Then the picture is only its head.
  Ref<const Engine::Sprite> BodyShape;
  Color Trousers = Color::FromHex(0x2b2140ff);
  Color Shoes = Color::FromHex(0x6b3f1dff);
  Color Skin = Color::FromHex(0xffc83dff);

  void Created() override { Dress(); }
  void FieldsChanged() override { Dress(); }
  void Dress();  // After a change.

  FIELDS(Picture, Weapon, Size, Width, HasLegs, Body, BodyShape, Trousers, Shoes, Skin, Named("Build", build),
         Named("Bust", bust), Named("Head", head), Named("Legs", legs), Named("Hips", hips), Named("Hand", hand), Named("Held", held))

private:
  Ref<Engine::Object> build;  // All that Size makes larger.
  Ref<Engine::SpriteRenderer> bust, head, hips, hand, held;
  std::vector<Ref<Engine::Object>> legs;
};

}  // namespace App::Vis
