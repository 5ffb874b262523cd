/*
 * Starts the game server from the command line, or prints the help page or a player's recovery
 * code and exits. The arguments are parsed into settings first, and the two printing modes are
 * handled before any server setup. For a normal start, std::cout is then redirected to the log,
 * file permissions are restricted, and the server is created and runs until it stops. Errors
 * thrown along the way end up in main, which prints them and returns 1.
 */
#include <sys/stat.h>

#include <csignal>
#include <filesystem>
#include <iostream>
#include <sstream>

#include "../build_description.h"
#include "base/date.h"
#include "base/logging.h"
#include "engine/crash/crash_report.h"
#include "engine/system/clock.h"
#include "server/game_server.h"
#include "server/players.h"

namespace {

// This text isn't generated from Server::Settings, whereas ParseArguments looks up option names
// there. When a setting is added or renamed, the list has to be updated by hand.
constexpr const char* help =
    R"(The game's server.

It accepts only connections from its own machine. Others reach it through a proxy (see README.md).

The server replays each battle and accepts only results that the replay confirms. A program that plays well or tries out
many battles in advance can still win, but no faster than a person.

Usage: vyx_server --world FILE [OPTION...]

  --world FILE           The game database. The build creates it as build/content/Data/gamedb.json.
  --port 8503            The port. Use 0 for any free one: the server prints its address.
  --data server.db       The database in which the server stores everything. Created if it doesn't exist.

What players get:
  --texts FOLDER         The text tables that the game downloads.
  --pictures FOLDER      The images that the game downloads.
  --packs FILE           Special offers that appear now and then.
  --news FILE            News, such as announcements of live events.
  --codes FILE           Promo codes and their rewards.
  --firstMission ID      New players start with this mission, as if they had won all missions before it.
  --features NAME,-NAME  Switches features on, or off if there is a "-" before the name.
                         "facebook_sync_pvp" enables real-time matches. Use it only for players who know each other:
                         somebody who creates a new account each time can keep all others waiting. The game must be
                         able to sign in with Facebook, which ./play can only do with --services.

Battles:
  --replays log          Accepts the results of all battles, and only logs those that the replay contradicts. Use this
                         for the first weeks after an update, in case the replay is wrong. Without this option, such a
                         result counts only once a week for each player.

Keys:
  --signingKey TEXT      Signs the requests of the game. The game needs the same key.
  --databaseKey TEXT     Signs the game database. The game needs the same key.
  --storeKey KEY         The public key of the store, in Base64, which proves that a purchase has been paid. Without it,
                         purchases with real money are disabled. Purchases that were already paid stay pending in the
                         store until the server has this key.

Lost accounts:
  --recover ID           Prints the recovery code of the player with this ID, and exits. The player enters it under
                         "Options", "Bring back my game". Give it to nobody else.
  --strangers welcome    Lets players start over if the server has no account for them, for example after a backup was
                         restored. Otherwise they are rejected.

Development:
  --tools on             Enables cheats, battles that last only a moment, and http://127.0.0.1:PORT/fault, which
                         simulates faults and moves the clock forward. Without --storeKey, all purchases count as paid.
                         Includes --replays log.
)";

// Writes each log message on a single line with a timestamp. Replaces control characters to prevent log injection,
// because messages may contain text from players.
class LogStreamBuffer : public std::stringbuf {
  // Runs when the stream is flushed, for example by std::endl. Text written without a flush stays
  // in the buffer and becomes part of the next log line.
  int sync() override {
    constexpr size_t maxLength = 1000;
    std::string line = str().substr(0, maxLength);
    // Without this, the next flush would log the same text again.
    str("");
    while (line.ends_with('\n')) line.pop_back();
    // Line breaks within a message become spaces, so "a\nb" is logged as "a b". The character is
    // taken as unsigned because the bytes of non-ASCII UTF-8 letters can be negative as char, and
    // would then count as control characters.
    std::ranges::replace_if(
        line, [](unsigned char character) { return character < ' ' || character == 0x7F; }, ' ');
    // Messages that consist only of line breaks are dropped.
    if (!line.empty()) std::cerr << FormatDate(Engine::Clock::UtcMilliseconds()) << " " << line << std::endl;
    return 0;
  }
};

// Revokes other users' access to the database, because it contains the keys that players sign in with.
void RestrictPermissions(const std::string& databaseFile) {
  // A file requested with mode 0666 is created with 0600.
  umask(077);  // For files that the server creates later.
  using std::filesystem::perms, std::filesystem::perm_options;
  // Passing an error code keeps permissions() from throwing if a file is missing, as on the first
  // start.
  std::error_code ignored;
  // The empty suffix stands for the database file itself. The other two are the files that SQLite
  // keeps next to it in write-ahead mode, and "-wal" can contain recently written records.
  for (const char* suffix : {"", "-wal", "-shm"})
    std::filesystem::permissions(databaseFile + suffix, perms::others_all, perm_options::remove, ignored);
}

// Returns the same token that RecoverAccount compares with the player's input. The ID has to be
// given exactly as stored, because a leading "p" isn't turned into "P" here.
std::string RecoveryCode(const std::string& databaseFile, const std::string& id) {
  if (!std::filesystem::exists(databaseFile))
    throw Error("can't find the database " + databaseFile + ": set its path with --data");
  Server::Store store(databaseFile);
  // Accounts are stored by their secret key, so the public ID has to be translated into that key
  // first.
  auto accountKey = store.Read("public", id);
  auto account = accountKey ? Server::ReadAccount(store, *accountKey) : std::nullopt;
  if (!account) throw Error("there is no player with the ID \"" + id + "\" in " + databaseFile);
  return Server::RecoveryToken(*account);
}

struct Options {
  Server::Settings Settings;
  std::optional<std::string> RecoveredPlayer;  // The ID of the player whose recovery code is requested.
  bool IsHelpRequested = false;
};

// Expects pairs of a name and a value. If an option is repeated, the last value wins.
Options ParseArguments(int count, char** arguments) {
  Options options;
  for (int i = 1; i < count; i += 2) {
    std::string name = arguments[i];
    // Has no value, so it is handled before the pair is checked. Parsing stops here: mistakes
    // after --help aren't reported, but those before it are.
    if (name == "--help") {
      options.IsHelpRequested = true;
      break;
    }
    const Field* setting = name.starts_with("--") ? Fields::Of<Server::Settings>().Find(name.substr(2)) : nullptr;
    // Checked before the value, so that a mistyped last option is reported as unknown and not as
    // lacking a value.
    if (!setting && name != "--recover") throw Error("unknown option \"" + name + "\": see --help");
    // With "vyx_server --port", count is 2 and i is 1, so there is no argument left to read.
    if (i + 1 == count) throw Error("the option " + name + " needs a value: see --help");
    std::string value = arguments[i + 1];
    if (!setting) {  // The option is --recover.
      options.RecoveredPlayer = value;
      continue;
    }
    try {
      // The value is passed as a JSON string even for numbers, such as "8503" for --port. The
      // field's type converts it.
      setting->Type->Read(setting->AddressIn(&options.Settings), Json(value), {});
    } catch (const Error& error) {
      // Adds the option's name, so that the user can tell which value was rejected.
      throw Error(name + ": " + error.what());
    }
  }
  return options;
}

}  // namespace

int main(int count, char** arguments) {
  // Comes first, so that crashes while parsing arguments are covered too.
  Engine::ReportCrashes({.Program = DescribeBuild("vyx_server")});
  try {
    const Options options = ParseArguments(count, arguments);
    const Server::Settings& settings = options.Settings;
    if (options.IsHelpRequested) {
      std::cout << help;
      return 0;
    }
    // Must stay above the redirection of std::cout, or the code would end up in the log. Like
    // --help, it works without --world.
    if (options.RecoveredPlayer) {
      std::cout << RecoveryCode(settings.Data, *options.RecoveredPlayer) << std::endl;
      return 0;
    }
    if (settings.World.empty()) throw Error("the option --world is missing: see --help");
    // Only `output` writes to stdout, because the program that starts the server reads only the first line. Everything
    // written to std::cout goes to the log instead. The log's buffer is never deleted, because messages may be logged
    // until the process ends.
    std::ostream output(std::cout.rdbuf(new LogStreamBuffer));
    Dbg::Logging::SetVerbose("default");
    Dbg::Logging::Get("default").Info(DescribeBuild("vyx_server"));
    // Must run before the server is created, so that files the server creates get the restricted
    // permissions.
    RestrictPermissions(settings.Data);
    Server::GameServer server(settings);
    server.StopOnSignals({SIGINT, SIGTERM});
    // Asks the server for its port, because the setting may be 0 for any free one. std::endl
    // flushes the line at once for the program that waits for it.
    output << "Listening at http://127.0.0.1:" << server.Port() << std::endl;
    server.Run();
    return 0;
  } catch (const std::exception& error) {
    // Written directly to stderr, so it appears without the log's timestamp.
    std::cerr << "vyx_server: " << error.what() << std::endl;
    return 1;
  }
}
