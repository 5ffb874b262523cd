#pragma once

namespace Engine {

class World;

// The components of this folder, and how pictures, textures, materials and fonts are loaded:
//   sprites    by their name in content/pictures, or as a picture file of their own
//   textures   picture files; {"Width": 256, "Height": 256} in a .json is a render target,
//              {"Screen": 0.5} one of half the screen's size
//   materials  {"Blend": "Add", "Values": {"_EffectAmount": 1}, "Color": "red"}
//   fonts      {"Files": ["fonts/LilitaOne", ...], "Then": "Fonts/Text", "Look": {"Outline": 0.16}}
void RegisterDraw(World& world);

}  // namespace Engine
