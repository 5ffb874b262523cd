#pragma once

namespace Engine {
class World;
}

namespace App {

void RegisterGame(Engine::World& world);  // All that scenes and templates of the game can name.

}  // namespace App
