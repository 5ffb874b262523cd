#include "options.h"

#include <fmt/format.h>

#include <cstdio>
#include <string_view>

#ifdef NDEBUG
constexpr bool HasFakes = false;  // Release builds only support the real store.
#else
constexpr bool HasFakes = true;
#endif

static constexpr const char* Help = R"(The game.

  vyx [--scene NAME | --battle FILE | --kiosk] [OPTION...]
  vyx --check    Reads all templates, scenes and animations, and tells what is wrong with them and which texts are missing.

What it shows
  --scene NAME         Begins with this scene: "Gallery/Kit".
  --battle FILE        Shows a battle that battle_run would play, without a server.
  --kiosk              Lets two people play at one keyboard.
  --size 1280x720
  --system NAME        Lets this device be a phone: "Android 14".

With whom it plays
  --server ADDRESS     The game's server, with its --signingKey TEXT and --databaseKey TEXT.
  --supportMail TEXT   Where players' letters to it go: "help@game.example".
  --data FOLDER        What this device knows of the player. Another player or another server needs a folder of their own.
  --services FILE      Plays advertisers, social networks and the like by this file (services/fake_services.h); else there are none.

For those who build and test it
  --tools              Brings what people test and tune the game with (src/tools).
  --script FILE        Plays like a person, takes pictures, and ends with an error when something isn't as the script says.
  --headless           Runs without a window, each frame 1/30 s after the last.
  --blind              Paints nothing and takes no pictures then, which is ten times as fast.
  --live               Takes as long as it says then, so that two programs can play a match.
  --frames N           Ends after so many frames.
  --screenshot FILE    Takes a picture of the last one.
  --events             Prints all that the screens tell each other.
  --times              Prints how long each step of the start takes, and in the end what took long to load.

Scripts know the commands of engine/host/script.h, and these:
  windows              All open windows, with their layer and order.
  open WINDOW          Opens one with a sample of what it shows.
  places               What of the lobby isn't where it belongs: its strip, its bar, figures of other pages.
  link vyx://openshop  Follows a link into the game, as from a letter or another app.
  events               What the screens have told each other since it was last asked, as "type param".
  asked                What the game has asked the server for since then, an action a line, and after which click.
  log                  What has been written to the log since then.
  versus MISSION       Opens the way into a mission: "l01_t01_pve01". Or into a fight in the "arena", or "map MISSION".
  match                Waits for an opponent in real time.
  battle               How the fight stands. "battle pause", "resume", "speed 0.5", "autoplay" and "win" lead it.
  region 2 1           Shows that league's first region on the map, whether it is open or not.
  effect NAME          Shows an effect in the scene Gallery/Effects, on a "unit", a "place" or between "two".
  cheat WinGame        What testers' codes do.
  scenario FILE        Lets the game play itself by a test scenario (tools/test_scenario.h).
  server FAULT         Lets the local server misbehave: "server delay 3 4000 buy_coins" (server/fault_injector.cpp).
  asleep 9             Puts the phone away for nine hours, "asleep 9 s" for nine seconds.
  date -4              Sets the phone's clock four seconds back.
  listen, heard, loudness    What sounds (listener.h).
  play FILE            Plays another script in between.
)";

std::optional<int> Options::Read(int count, char** words) {
  auto refuse = [](std::string_view word, std::string_view why) {
    fmt::print(stderr, "vyx: \"{}\" {}; --help tells all.\n", word, why);
    return 2;
  };
  for (int i = 1; i < count; i++) {
    std::string_view word = words[i];
    if (word == "--help") {
      std::fputs(Help, stdout);
      return 0;
    }
    const Field* option = word.starts_with("--") ? Fields::Of<Options>().Find(word.substr(2)) : nullptr;
    if (!option || (option->Name == "Services" && !HasFakes)) return refuse(word, "is not an option");
    if (option->Type == &TypeOf<bool>()) {
      *static_cast<bool*>(option->AddressIn(this)) = true;
      continue;
    }
    if (++i == count) return refuse(word, "needs a value");
    try {
      option->Type->Read(option->AddressIn(this), Json(words[i]), {});
    } catch (const Error& error) {
      return refuse(word, error.what());
    }
  }
  if (!Server.empty() && !Server.starts_with("http://") && !Server.starts_with("https://"))
    return refuse(Server, "needs http:// or https:// before it");
  while (Server.ends_with('/')) Server.pop_back();
  int end = 0;
  std::sscanf(Size.c_str(), "%dx%d%n", &Width, &Height, &end);
  if (Width < 1 || Height < 1 || end != int(Size.size())) return refuse(Size, "is no size like 1280x720");
  return {};
}
