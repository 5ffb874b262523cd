#pragma once

namespace Engine {

class World;

// Registers AudioSource and AudioClip. Also lets sounds advance while there is no audio device.
void RegisterSound(World& world);

}  // namespace Engine
