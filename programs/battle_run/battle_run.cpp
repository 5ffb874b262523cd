// Plays a battle from a file and prints what happened.

#include <fmt/core.h>

#include <algorithm>
#include <chrono>
#include <iostream>
#include <numeric>
#include <utility>
#include <vector>

#include "base/logging.h"
#include "battle/scenario/scenario.h"
#include "battle/scenario/trace.h"

using namespace App::Battle;

namespace {

// Turns the command line into one of two runs of a scenario. The normal run plays one battle to
// its end, with optional trace lines on the way, and then prints its record and outcome. The
// measuring run plays the same scenario seven times and prints only timings. In both, each battle
// is a new ScenarioBattle built from the same constant Scenario. Results go to stdout and
// complaints to stderr, and the exit code is 2 for wrong arguments, 1 for an exception and 0
// otherwise.
constexpr const char* help = R"(Usage: battle_run [--trace | --bench] SCENARIO.json

Plays the battle that a scenario describes, without rendering and as fast as possible. Prints the battle's record as
JSON, one event per line, and then the outcome for the left player with the time in milliseconds: "victory at 16533".
Commands that couldn't be executed are reported on the error output, with the reason.

  --trace   also prints a line for everything that happens, before the record: the time, the event, and the entities
  --bench   only prints how fast the battle was computed, and how long the longest frame took

A scenario:

  {
    "world": "world.json",             // the game database: its content, its file, a folder with its parts, or a list
                                       // of these. Paths are relative to the scenario's folder. By default, that of
                                       // the last build.
    "changes": {"Globals": {"SlowFactor": "0.5"},     // changes to the game database
                "CustomSettings": {"default": {"TimePhases": {"Enabled": true, "MatchDuration": 90}}}},
    "mode": "Validation",              // "Validation": both sides play only the commands below. "Pvp": an AI plays the
                                       // right side. "Pve": the right side is the enemy of the mission.
    "seed": 12345,                     // for random numbers
    "mission": "",                     // required for "Pve". Other modes take the battlefield and rules from it.
    "length": 24,                      // of the lane. 0: that of the mission
    "halfHealthStun": false,           // true: units are stunned when they have lost half of their health
    "autoplay": false,                 // an AI plays the left side
    "left": {
      "level": 1,                      // the summoner's level
      "health": 100,                   // 0: determined by the level
      "cards": [{"id": "Knight1", "level": 3, "perks": ["Quick"]}]
    },
    "right": {"cards": [{"id": "Knight1"}, {"id": "Lightning1"}]},
    "commands": [                      // executed at their time in milliseconds, if the card is available
      {"time": 0, "side": "left", "card": "Knight1"},
      {"time": 5000, "side": "right", "card": "Lightning1", "position": 2.5},
      {"time": 9000, "side": "left", "card": "Knight1", "every": 9000, "times": 5}
    ],                                 // Add "skill": true to use the skill of the card's units, if they have one.
    "frames": [16, 17],                // the frame lengths in milliseconds. The list repeats.
    "until": 600000                    // when to stop if nobody has won, in milliseconds
  }

Everything is optional.
)";

using Clock = std::chrono::steady_clock;

// Keeps the fraction of a millisecond, which matters because single frames can be far shorter: 250
// microseconds become 0.25, where a cast to whole milliseconds would give 0.
double Milliseconds(Clock::duration time) { return std::chrono::duration<double, std::milli>(time).count(); }

// Prints how long it takes to compute the frames of the battle. Other programs may slow down some frames, so the battle
// is played several times, and only the fastest time of each frame counts.
void MeasureSpeed(const Scenario& scenario) {
  constexpr int rounds = 7;
  // Holds one entry per frame number. The first round fills it, and later rounds only lower its
  // entries.
  std::vector<double> frameTimes;
  int steps = 0;
  int playTime = 0;
  int livingSum = 0;
  for (int round = 0; round < rounds; round++) {
    // Each round starts over from the same scenario, so that a frame number stands for the same
    // work in every round. The rounds must also have equally many frames, because later ones index
    // into the list that the first one filled.
    ScenarioBattle battle(scenario);
    battle.Start();
    const auto& logic = *battle.Logic;
    const auto& units = battle.Logic->Manager.Select(Lib::ECS::Filter::CreateFilter({logic.Lookup.Health}));
    // Starts again in each round, so that the average below covers the last round only, just like
    // the number of steps.
    livingSum = 0;
    for (size_t frame = 0; !battle.IsOver(); frame++) {
      Clock::time_point start = Clock::now();
      battle.PlayFrame();
      double time = Milliseconds(Clock::now() - start);
      if (round == 0) frameTimes.push_back(time);
      else frameTimes[frame] = std::min(frameTimes[frame], time);
      // Counted after the clock has been read, so that it doesn't add to the frame's time.
      livingSum += units.Count();
    }
    // Copied because the battle is destroyed at the end of the round.
    steps = logic.Frame;
    playTime = logic.PlayTime;
  }
  // Adds up the best time of each frame, so the total can be less than any single round took. If
  // two frames took 2 and 3 ms in one round and 3 and 2 ms in another, the total is 4 ms, not 5.
  double totalTime = std::accumulate(frameTimes.begin(), frameTimes.end(), 0.0);
  auto longestFrame = std::ranges::max_element(frameTimes);
  // Both times are in milliseconds. For example, 1000 steps in 50 ms are 20000 steps per second,
  // and 60000 ms of play in 50 ms are 1200 times real time.
  fmt::print("{} steps in {:.1f} ms: {:.0f} steps per second, {:.0f} times as fast as real time\n", steps, totalTime,
             steps / totalTime * 1000, playTime / totalTime);
  fmt::print("longest frame: {:.4f} ms (number {}); living units and summoners: {:.1f} on average\n", *longestFrame,
             longestFrame - frameTimes.begin() + 1, double(livingSum) / std::max(1, steps));
}

// Prints one event per line, so that two records can be compared.
void PrintRecord(const MissionRecordData& record) {
  // A doubled brace prints a single one. The first event is preceded by a plain line break and
  // each later one by a comma and a line break, so no comma is left at the end, and a record
  // without events is still valid JSON.
  fmt::print("{{\"events\": [");
  const char* separator = "\n";
  for (const MissionRecordEvent& event : record.Events) {
    fmt::print("{}{}", std::exchange(separator, ",\n"), WriteRecord(event, {.IsCamelCase = true}).Write());
  }
  fmt::print("\n],\n\"version\": {}}}\n", record.Version);
}

void Run(const Scenario& scenario, bool shouldTrace) {
  ScenarioBattle battle(scenario);
  auto print = [](const std::string& line) { fmt::print("{}\n", line); };
  // Tracing and the handler for rejected commands are attached before the battle starts, so that
  // they don't miss anything that happens during the start.
  if (shouldTrace) TraceBattle(*battle.Logic, print);
  battle.Commands->OnCommandRejected.Add([](const std::string& reason) { fmt::print(stderr, "{}\n", reason); });
  battle.Start();
  battle.Play();
  PrintRecord(battle.Logic->Recording.Record);
  fmt::print("{}\n", battle.Outcome());
}

}  // namespace

int main(int count, char** arguments) {
  bool shouldTrace = false;
  bool shouldMeasure = false;
  std::string file;
  for (int i = 1; i < count; i++) {
    std::string argument = arguments[i];
    // Takes effect as soon as it is reached, so a wrong argument before it is reported instead.
    if (argument == "--help") {
      fmt::print("{}", help);
      return 0;
    }
    // The options may come before or after the path. Any other argument with a leading dash is
    // refused, as is a second path.
    if (argument == "--trace") shouldTrace = true;
    else if (argument == "--bench") shouldMeasure = true;
    else if (argument.starts_with("-") || !file.empty()) {
      fmt::print(stderr, "Unexpected argument: {}. See battle_run --help.\n", argument);
      return 2;
    } else file = argument;
  }
  if (file.empty()) {
    fmt::print(stderr, "Missing the path of a scenario. See battle_run --help.\n");
    return 2;
  }
  // This only swaps the buffer of std::cout. The record is printed with fmt::print, which writes
  // to the C stream stdout and therefore isn't redirected.
  std::cout.rdbuf(std::cerr.rdbuf());  // Keeps the game's own output out of the record on stdout.
  Dbg::Logging::SetVerbose("skills");
  try {
    Scenario scenario = Scenario::Load(file);
    // These are only reported. The battle is played all the same.
    for (const std::string& change : scenario.FindUnknownFields()) fmt::print(stderr, "{}\n", change);
    // If both options are given, the measurement wins and nothing is traced.
    if (shouldMeasure) MeasureSpeed(scenario);
    else Run(scenario, shouldTrace);
    return 0;
  } catch (const std::exception& error) {
    fmt::print(stderr, "{}\n", error.what());
    return 1;
  }
}
