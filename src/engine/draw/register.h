#pragma once

namespace Engine {

class World;

// Registers the components of this folder, and how to load images, textures, materials and fonts:
//   sprites    by the name of an image that the build has drawn, or from an image file
//   textures   image files; a .json with {"Width": 256, "Height": 256} is a render target,
//              one with {"Screen": 0.5} is a render target of half the screen's size
//   materials  {"Blend": "Add", "Values": {"_EffectAmount": 1}, "Color": "red"}
//   fonts      {"Files": ["fonts/LilitaOne", ...], "Then": "Fonts/Text", "Look": {"Outline": 0.16}}
void RegisterDraw(World& world);

}  // namespace Engine
