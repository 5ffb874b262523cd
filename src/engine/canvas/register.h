#pragma once

namespace Engine {

class World;

void RegisterCanvas(World& world);  // Registers the components in this folder and loads the styles.

}  // namespace Engine
