#include <csignal>
#include <iostream>

#include "base/logging.h"
#include "server/game_server.h"

namespace {

constexpr const char* help = R"(The local game server: everything that the game asks for, on this machine only.

  vyx_server --world FILE [--port 8503] [--data server.db] [--texts FOLDER] [--pictures FOLDER] [--packs FILE] [--news FILE]
             [--signingKey TEXT] [--databaseKey TEXT] [--storeKey KEY] [--features NAME,NAME]
             [--tools on]

What it knows of the players outlives it, however it ends. It believes only what can be true.
With the public key of a store, purchases must carry that store's signature. --features switches features on, and -NAME off.
--tools on is for those who build and test the game: http://127.0.0.1:PORT/fault makes it misbehave and lets hours pass,
cheats work, and battles may be over in a moment, as in headless runs. Without it such victories count for nothing.
)";

Server::GameServer* running = nullptr;

}  // namespace

int main(int count, char** words) {
  try {
    Server::Settings settings;
    for (int i = 1; i < count; i += 2) {
      std::string name = words[i];
      const Field* setting = name.starts_with("--") ? Fields::Of<Server::Settings>().Find(name.substr(2)) : nullptr;
      if (!setting || i + 1 == count) {
        std::cout << help;
        return name == "--help" ? 0 : 2;
      }
      setting->Type->Read(setting->In(&settings), Json(words[i + 1]), {});
    }
    if (settings.World.empty()) {
      std::cout << help;
      return 2;
    }
    std::ostream answer(std::cout.rdbuf(std::cerr.rdbuf()));  // Whoever starts it reads its first line, and no other.
    Dbg::Logging::SayEverything("default");
    Server::GameServer server(settings);
    running = &server;
    for (int signal : {SIGINT, SIGTERM}) std::signal(signal, [](int) { running->Stop(); });
    answer << "Listening at http://127.0.0.1:" << server.Port() << std::endl;
    server.Run();
    return 0;
  } catch (const std::exception& error) {
    std::cerr << "vyx_server: " << error.what() << std::endl;
    return 1;
  }
}
