#pragma once

namespace Engine {

class World;

void RegisterCanvas(World& world);  // The components of this folder, and the house style from the game's files.

}  // namespace Engine
