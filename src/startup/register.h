#pragma once

namespace Engine {
class World;
}

namespace App {

// Registers the game's components, so that scenes and templates can contain them. Engine::Host registers the engine's.
void RegisterGame(Engine::World& world);

}  // namespace App
