// Simulates battles and players, to find out whether cards, levels and missions are balanced.

#include <fmt/core.h>

#include <optional>

#include "base/files.h"
#include "base/numbers.h"
#include "engine/system/program_folder.h"
#include "play.h"

namespace {

// Turns the command line into a call of one of four functions, which do the simulating. The first
// argument picks the command, and the rest are read by position, with a default for each one left
// out. The game data is loaded once, before the command is looked at, and passed on by reference.
// Errors thrown while loading, parsing or simulating end up in one handler, which sets the exit
// status.
constexpr const char* help = R"(Usage: balance cards [BATTLES [LEVEL]]
       balance levels [BATTLES]
       balance missions [BATTLES [FILTER]]
       balance players [PLAYERS [FIRST [BATTLES [DAYS [GROUP]]]]]

Simulates battles and players, to find out whether the game is balanced. Uses the data of the last build. Higher numbers
take longer and give more exact results.

  cards     How often decks with each card win, for bots with six play styles. 50 % means that a card is as good as the
            others. Also lists the deck that wins most for each style. By default, 4000 battles with cards of level 6.
  levels    Lists cards that get weaker with a level, and perks that a card never uses. By default, 30 battles for each
            level of each card.
  missions  How often players win their first attempt at each mission on the map, with the team that they have by then,
            if they tap blindly, play casually or think. Also what happens in these battles, how fast they are decided,
            and how many are won with a weaker or a stronger team. Lists villains that play nothing for more than 9 s,
            and reports how often the needle before the battle is right: of all pairs of missions in a region whose
            victories differ by 8 points or more (on average of tapping and casual players), it has to be closer to the
            green end at the easier one. By default, 40 battles for each mission and way to play. Thinking players fight
            3 for every 10 of the others. If you pass FILTER, only looks at missions whose ID contains it.
  players   How new players get on: on the map, in the arena and in live events. Each group has PLAYERS, who play
            BATTLES a day for DAYS. By default, 8 players, 25 battles and 30 days. FIRST is the number of the first
            player, by default 0. Pass another one to simulate other players. If you pass GROUP, only groups whose name
            contains it play. The "thinking players" take about 25 times as long as each of the others.

The simulated players of `players` collect gifts, play events and upgrade their team by the server's own rules:

  good players         fight well from the first day on, and upgrade their whole team
  thinking players     try out in a copy of the battle what each card would lead to
  clan members         join a clan
  event players        play live events whenever they can
  upgrade 4 cards      upgrade only half of their team
  hide high cards      look for opponents with a team of low cards, and fight with their best
  no upgrades          never upgrade a card
  beginners            react slowly and upgrade little at first, and get better every day
  slow learners        are like beginners who don't get better
  children             only tap, and upgrade whatever they can
  frugal children      only tap, and upgrade two cards a day

The server replays all their battles. The program stops with an error if a replay has another result.

The environment variable JOBS limits the number of threads.

  build/balance missions 40 l01_t02
  JOBS=3 build/balance players 100 0 25 5 children
)";

}  // namespace

int main(int count, char** arguments) {
  // Without arguments, the program behaves as if it had been called with --help.
  std::string command = count > 1 ? arguments[1] : "--help";
  // Help is handled before the data is loaded, so it works even if there has been no build yet.
  if (command == "--help") {
    fmt::print("{}", help);
    return 0;
  }
  // Reads an optional number by its position. For `balance cards 500`, count is 3, so index 2
  // gives 500 and index 3 falls back to 6. To set a later argument, users have to pass all earlier
  // ones too. It throws if the text isn't a number, so call it only inside the try block below. It
  // doesn't check ranges: CompareMissions, for example, rejects fewer than one battle itself.
  auto numberAt = [&](int index, int defaultValue) {
    if (index >= count) return defaultValue;
    std::optional<int> value = ParseInt(arguments[index]);
    if (!value) throw Error(fmt::format("Expected a number, found \"{}\". See balance --help.", arguments[index]));
    return *value;
  };
  try {
    // The path starts at the program's folder, not at the current directory. `data` has to live
    // until the command returns, because the commands only get a reference to it.
    auto data = Db::JSONDataFactory().Create(IOUtils::LoadText(Engine::ProgramFolder() + "/content/Data/gamedb.json"));
    if (command == "cards") {
      CompareCards(*data, /*battles*/ numberAt(2, 4000), /*level*/ numberAt(3, 6));
    } else if (command == "levels") {
      // The only command whose result decides the exit status: false gives 1, the same status as
      // an error, but nothing is printed here.
      return CompareLevels(*data, /*battles*/ numberAt(2, 30)) ? 0 : 1;
    } else if (command == "missions") {
      // An empty filter selects every mission on the map, because each ID contains the empty
      // string.
      CompareMissions(*data, /*battles*/ numberAt(2, 40), /*filter*/ count > 3 ? arguments[3] : "");
    } else if (command == "players") {
      SimulatePlayers(*data, /*players*/ numberAt(2, 8), /*first*/ numberAt(3, 0), /*battlesADay*/ numberAt(4, 25),
                      /*days*/ numberAt(5, 30), /*who*/ count > 6 ? arguments[6] : "");
    } else {
      // Thrown inside the try block, so a mistyped command also ends with a message and status 1.
      throw Error("Unknown command \"" + command + "\". See balance --help.");
    }
    return 0;
  } catch (const std::exception& error) {
    // Errors go to stderr, so they don't mix with results that are redirected to a file.
    fmt::print(stderr, "{}\n", error.what());
    return 1;
  }
}
