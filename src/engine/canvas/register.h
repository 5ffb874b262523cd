#pragma once

namespace Engine {

class World;

// Adds the canvas with its widgets to a world, before the world gets its Stage: layouts come before drawing.
void RegisterCanvas(World& world);

}  // namespace Engine
