/*
 * Turns the command line into the fields of Options. The names and types of the options come from
 * the reflected fields, so a new field becomes an option without any change to the parser, but its
 * description has to be added to the help text by hand. The loop first stores all values, and the
 * address and the size are checked afterwards, when it no longer matters in which order they were
 * given. The result tells the caller whether to exit: it holds an exit code after the help or a
 * mistake, and is empty if the program should go on.
 */
#include "options.h"

#include <fmt/format.h>

#include <cstdio>
#include <string_view>

#ifdef NDEBUG
constexpr bool HasFakes = false;  // Release builds reject --services, which can replace the store with a fake one.
#else
// Other builds accept the option, and main then starts the fake services from the given file.
constexpr bool HasFakes = true;
#endif

// Also printed by `./play --help`.
static constexpr const char* Help = R"(Usage: vyx [--scene NAME | --battle FILE | --kiosk] [OPTION...]
       vyx --check

Starts the game. With --check, only checks its content, and lists errors and missing parts in its templates, texts,
images and data.

What to show:
  --scene NAME         Starts with this scene instead of the intro. "Gallery/Lobby" shows many widgets and windows.
  --battle FILE        Shows a battle from a scenario file, without a server. `build/battle_run --help` explains it.
  --kiosk              Starts the kiosk mode: battles for two players at one keyboard.
  --size WIDTHxHEIGHT  The size of the window. The default is 1280x720.

Player and server:
  --data FOLDER        Where the game saves its data about the player. Each player needs a folder of their own, and so
                       does each server. The default is ~/.local/share/vyx. With --scene, --battle, --kiosk or
                       --script, ./play uses a new player in a temporary folder instead.
  --server ADDRESS     Plays on another server, such as "https://game.example". By default, ./play starts one.
  --signingKey TEXT    The server's key for requests, if it isn't the default.
  --databaseKey TEXT   The server's key for the game database, if it isn't the default.
  --supportMail TEXT   The address to which the game sends players' questions.
  --rewardsPage ADDRESS
                       A web page that lists all rewards of a player. The game appends the player's ID to the address,
                       so end it with "=" or "/". Without this option, the button for this page is hidden.
  --dropChancesPage ADDRESS
                       A web page that lists what chests can contain. The game appends "?" and the player's ID. Without
                       this option, the buttons for this page are hidden.

For developers:
  --tools              Enables the tools for testing and tuning (src/tools). F1 opens a console.
  --services FILE      Replaces the store, ads and other third-party services with fakes that follow this file
                       (src/services/fake_services.h). Without it, the game has no such services.
  --system NAME        Simulates another operating system, such as "Android 14".
  --events             Prints all UI events.
  --times              Prints how long each step of the startup takes, and which files are slow to load.
  --screenshot FILE    Saves an image of the last frame, as PNG or JPEG.
  --frames N           Exits after N frames.
  --script FILE        Runs a script of taps and other input. Fails if something isn't as the script expects.
  --headless           Runs without a window and without sound. The game's time advances by 1/30 s per frame, as fast as
                       possible.
  --blind              With --headless: never renders, which is ten times as fast, and takes no screenshots.
  --live               With --headless: runs in real time, so that two programs can play a match.

Scripts can use the commands in src/engine/host/script.h, and these:
  play FILE            Runs another script, then continues with this one.
  open WINDOW          Opens a window with sample data.
  link vyx://openshop  Opens a deep link, as if it had been tapped in a message or another app.
  versus MISSION       Opens the window before a battle, for a mission such as "l01_t01_pve01". "versus arena" does so
                       for an opponent in the arena.
  match                Searches for an opponent for a real-time match.
  battle               Prints the battle's state. "battle pause", "battle resume", "battle speed 0.5", "battle autoplay"
                       and "battle win" also control it.
  region 2 1           Shows a region of the map, even if it is locked: here the first one of the second league.
  effect NAME          Shows an effect in the scene Gallery/Effects. Add "unit", "place" or "two" to show it on a unit,
                       on the ground or between two units.
  cheat WinGame        Activates a cheat.
  scenario FILE        Runs an automated test scenario (src/tools/test_scenario.h).
  sleep 9              Suspends the game for nine hours. "sleep 9 s" suspends it for nine seconds.
  date -4              Sets the device's clock back by four seconds.
  server FAULT         Simulates a fault of the local server (server/fault_injector.cpp). For example, "server delay 3
                       4000 buy_coins" delays the next three requests of this type by 4000 ms.
  listen [FILE.ogg]    Starts recording the sound. For headless runs.
  loudness TITLE       Prints how loud the recorded sound was since the last call.

These print what has happened since their last call:
  events               UI events, as "TYPE PARAMETER".
  requests             Actions that were sent to the server, and the last click before each.
  sounds               Sounds that were played while recording: the time, the name and the length.
  log                  Log messages.

These print the current state:
  windows              All open windows, with their layer and order.
  lobby                Faults in the lobby, such as a hidden HUD or sprites on hidden pages.

With --tools, scripts can also use the commands in src/tools/register.cpp, such as "capture" and "texts".
)";

std::optional<int> Options::Read(int count, char** arguments) {
  // Returns the exit code 2, so that a caller can print the problem and leave with one return
  // statement. A script can tell it from 1, with which main reports that the game or a check
  // failed.
  auto reject = [](const std::string& problem) {
    fmt::print(stderr, "vyx: {}. See --help.\n", problem);
    return 2;
  };
  // Starts at 1 because the first argument is the program's own name.
  for (int i = 1; i < count; i++) {
    std::string_view argument = arguments[i];
    // Takes effect as soon as the loop reaches it. Mistakes after it are ignored, but an unknown
    // option before it is reported instead of the help.
    if (argument == "--help") {
      std::fputs(Help, stdout);
      // Zero is still a value in the optional, so main exits here, too, and reports success.
      return 0;
    }
    // The names on the command line begin with a small letter and those of the fields with a
    // capital: "--services" finds the field Services. An argument without the two dashes finds
    // nothing and is rejected below, as is a stray value.
    const Field* option = argument.starts_with("--") ? Fields::Of<Options>().Find(argument.substr(2)) : nullptr;
    // Where fakes aren't available, --services gets the same message as a misspelt option.
    if (!option || (option->Name == "Services" && !HasFakes)) return reject(fmt::format("unknown option {}", argument));
    // A flag takes no value, and its presence means true. In "--headless false", the second word
    // would be read as the next option and rejected.
    if (option->Type == &TypeOf<bool>()) {
      *static_cast<bool*>(option->AddressIn(this)) = true;
      continue;
    }
    // Moves on to the value, and the loop's own increment then skips it: for "--frames 5", i goes
    // from the option to "5" and then to the argument after it. The value isn't examined for
    // dashes, so "--scene --tools" asks for a scene called "--tools".
    if (++i == count) return reject(fmt::format("{} needs a value", argument));
    try {
      // The value is passed as a JSON text, whatever the field's type is, and the type converts
      // it. If it can't, it throws an Error, which becomes a message that names the option.
      option->Type->Read(option->AddressIn(this), Json(arguments[i]), {});
    } catch (const Error& error) {
      return reject(fmt::format("invalid value for {}: {}", argument, error.what()));
    }
  }
  if (!Server.empty() && !Server.starts_with("http://") && !Server.starts_with("https://"))
    return reject(fmt::format("--server needs an address that begins with http:// or https://, not {}", Server));
  while (Server.ends_with('/')) Server.pop_back();
  int parsedLength = 0;  // Set by "%n", to reject a size with trailing characters.
  // "1280x720" sets the length to 8, which is the size of the whole text. For "1280x720p" it is
  // also 8, but the text has 9 characters. For "1280" the scan stops before "%n", so the length
  // stays 0 and differs from 4. Both are rejected.
  std::sscanf(Size.c_str(), "%dx%d%n", &Width, &Height, &parsedLength);
  // The limits are needed as well, because "%d" also accepts zero and negative numbers: "0x720" is
  // scanned to its end.
  if (Width < 1 || Height < 1 || parsedLength != int(Size.size()))
    return reject(fmt::format("--size needs a width and a height such as 1280x720, not {}", Size));
  // An empty optional, not the exit code 0: the caller continues with the start.
  return {};
}
