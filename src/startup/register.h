#pragma once

namespace Engine {
class World;
}

namespace App {

void RegisterGame(Engine::World& world);  // Registers the classes that the game's scenes and templates can contain.

}  // namespace App
