#pragma once

namespace Engine {

class World;

// AudioSource and AudioClip; and silent time for sounds while no loudspeakers are open.
void RegisterSound(World& world);

}  // namespace Engine
