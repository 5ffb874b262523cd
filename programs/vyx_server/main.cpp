#include <sys/stat.h>

#include <csignal>
#include <filesystem>
#include <iostream>
#include <sstream>

#include "../build_description.h"
#include "base/date.h"
#include "base/logging.h"
#include "engine/system/clock.h"
#include "server/game_server.h"
#include "server/players.h"

namespace {

constexpr const char* help =
    R"(The game's server. It listens on this machine only; others reach it through a proxy (README.md). Ladders are for people who
trust each other: it believes games that say they have won.

  vyx_server --world FILE [OPTION...]

  --world FILE           The game database, as the build makes it: build/content/Data/gamedb.json.
  --port 8503            0 takes any that is free; the first line that it prints tells which.
  --data server.db       What it knows of the players. It outlives the server, however that ends.
  --texts FOLDER         The texts that players download,
  --pictures FOLDER      and the pictures.
  --packs FILE           What is offered to players now and then.
  --news FILE            What they are told.
  --codes FILE           What they can type in for a present.
  --signingKey TEXT      Signs what the game sends,
  --databaseKey TEXT     and the game database. The game needs the same.
  --storeKey KEY         The public key of the store, in Base64, by which it knows what was really bought. Without it nothing
                         can be bought for money: whatever was paid stays with the store until the server has its key.
  --features NAME,-NAME  Switches features on, and off. "facebook_sync_pvp" brings matches in real time, which are for people
                         who know each other: who comes as somebody new each time can keep all others waiting. They need games
                         that can sign in with Facebook, which ./play can't without --services.
  --firstMission ID      With which new players begin: all before it is won.
  --recover ID           Only prints the secret code for "Bring back my game", by which player ID gets back to their game,
                         and ends. Give it to nobody else.
  --strangers welcome    Who comes with a key that it doesn't know begins anew. Else they are turned away.
  --tools on             For those who build and test the game: http://127.0.0.1:PORT/fault makes it misbehave and lets hours
                         pass, cheats work, and battles may be over in a moment, as in headless runs. Without it such victories
                         count for nothing.
)";

// Writes each log message with its time and on a single line, because it may contain text that players have written.
class LogStreamBuffer : public std::stringbuf {
  int sync() override {
    constexpr size_t maxLength = 1000;
    std::string line = str().substr(0, maxLength);
    str("");
    while (line.ends_with('\n')) line.pop_back();
    std::ranges::replace_if(
        line, [](unsigned char character) { return character < ' ' || character == 0x7F; }, ' ');
    if (!line.empty()) std::cerr << FormatDate(Engine::Clock::UtcMilliseconds()) << " " << line << std::endl;
    return 0;
  }
};

// Removes the access of other users, because the database contains the keys with which players sign in.
void RestrictPermissions(const std::string& data) {
  umask(077);
  using std::filesystem::perms, std::filesystem::perm_options;
  std::error_code ignored;
  for (const char* part : {"", "-wal", "-shm"})
    std::filesystem::permissions(data + part, perms::others_all, perm_options::remove, ignored);
}

std::string RecoveryCode(const std::string& data, const std::string& id) {
  if (!std::filesystem::exists(data)) throw Error("there is no " + data + "; --data names the file");
  Server::Store store(data);
  auto key = store.Read("public", id);
  auto player = key ? Server::ReadAccount(store, *key) : std::nullopt;
  if (!player) throw Error("there is no player \"" + id + "\" in " + data);
  return Server::RecoveryToken(*player);
}

struct Options {
  Server::Settings Settings;
  std::optional<std::string> RecoveredPlayer;  // The id of the player whose recovery code is requested.
  bool IsHelpRequested = false;
};

Options ParseArguments(int count, char** arguments) {
  Options options;
  for (int i = 1; i < count; i += 2) {
    std::string name = arguments[i];
    if (name == "--help") {
      options.IsHelpRequested = true;
      break;
    }
    const Field* setting = name.starts_with("--") ? Fields::Of<Server::Settings>().Find(name.substr(2)) : nullptr;
    if (!setting && name != "--recover") throw Error("\"" + name + "\" is not an option; --help tells all");
    if (i + 1 == count) throw Error("\"" + name + "\" needs a value; --help tells all");
    std::string value = arguments[i + 1];
    if (!setting) {
      options.RecoveredPlayer = value;
      continue;
    }
    try {
      setting->Type->Read(setting->AddressIn(&options.Settings), Json(value), {});
    } catch (const Error& error) {
      throw Error(name + ": " + error.what());
    }
  }
  return options;
}

}  // namespace

int main(int count, char** arguments) {
  try {
    const Options options = ParseArguments(count, arguments);
    const Server::Settings& settings = options.Settings;
    if (options.IsHelpRequested) {
      std::cout << help;
      return 0;
    }
    if (options.RecoveredPlayer) {
      std::cout << RecoveryCode(settings.Data, *options.RecoveredPlayer) << std::endl;
      return 0;
    }
    if (settings.World.empty()) throw Error("it needs a --world; --help tells all");
    // The program that starts the server reads only the first line of stdout, which goes through `output`. Everything
    // else is written to the log, whose buffer is never deleted because there may be messages until the very end.
    std::ostream output(std::cout.rdbuf(new LogStreamBuffer));
    Dbg::Logging::SetVerbose("default");
    Dbg::Logging::Get("default").Info(DescribeBuild("vyx_server"));
    RestrictPermissions(settings.Data);
    Server::GameServer server(settings);
    server.StopOnSignals({SIGINT, SIGTERM});
    output << "Listening at http://127.0.0.1:" << server.Port() << std::endl;
    server.Run();
    return 0;
  } catch (const std::exception& error) {
    std::cerr << "vyx_server: " << error.what() << std::endl;
    return 1;
  }
}
