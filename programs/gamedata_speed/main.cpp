// Measures how long it takes to read a world document. See `gamedata_speed --help`.

#include <benchmark/benchmark.h>
#include <fmt/core.h>

#include <boost/json/parse.hpp>
#include <boost/json/value.hpp>

#include "base/files.h"
#include "data/data.h"

namespace {

// Each text gets two benchmarks, one that only parses it and one that creates the game's data from
// it; comparing them shows roughly what the work beyond parsing costs. main registers both for the
// document and for the enlarged one from RepeatEntries, and then runs them together. They run
// after RegisterBenchmarks has returned, so they hold copies of the texts.
constexpr const char* help = R"(Usage: gamedata_speed WORLD_DOCUMENT

Measures how long it takes to read a world document such as build/content/Data/gamedb.json, compared with only parsing
its JSON. Repeats this with a document that is twenty times as large.
)";

// Returns the document with the entries of most tables repeated `times` times.
std::string RepeatEntries(const std::string& text, int times) {
  Json original = Json::Parse(text);
  Json enlarged(original);
  for (auto [table, entries] : original) {
    // The keys of these tables are numbers or fixed names, so no entries can be added.
    bool hasFixedKeys =
        table == "Globals" || table == "UnitStatsProgression" || table == "LeagueUnlocks" || table == "AIEnergyCoefs";
    if (!entries.IsObject() || hasFixedKeys) continue;
    Json enlargedTable(entries);
    // The members of these two are tables themselves, so the copies are added one level deeper.
    bool containsTables = table == "Ai" || table == "Env";
    for (auto [key, entry] : entries) {
      if (containsTables && !entry.IsObject()) continue;
      // Starts at 1 because the original counts too: with 20 times, "orc" is followed by "orc_1"
      // to "orc_19".
      for (int i = 1; i < times; i++) {
        if (containsTables) {
          // Reads the table from the enlarged one, because that already holds the copies of
          // earlier rounds. Starting from `entry` would keep only the last copy.
          Json innerTable(enlargedTable[key]);
          for (auto [id, value] : entry) innerTable.Set(fmt::format("{}_{}", id, i), Json(value));
          enlargedTable.Set(key, innerTable);
        } else {
          std::string name = fmt::format("{}_{}", key, i);
          Json copy(entry);
          // Gives the copy an Id that matches its new key.
          if (copy["Id"].IsText()) copy.Set("Id", name);
          enlargedTable.Set(name, copy);
        }
      }
    }
    enlarged.Set(table, enlargedTable);
  }
  return enlarged.Write();
}

void RegisterBenchmarks(const std::string& name, const std::string& text) {
  auto measure = [&](const std::string& description, auto work) {
    benchmark::RegisterBenchmark((name + ", " + std::to_string(text.size() / 1024) + " KB: " + description).c_str(),
                                 [=](benchmark::State& state) {
                                   for (auto _ : state) work(text);
                                 })
        ->Unit(benchmark::kMillisecond);
  };
  // DoNotOptimize keeps the compiler from dropping the parsing, whose result isn't used.
  measure("only parsing the JSON", [](const std::string& text) { benchmark::DoNotOptimize(boost::json::parse(text)); });
  measure("reading the document", [](const std::string& text) { App::Db::JSONDataFactory().Create(text); });
}

}  // namespace

int main(int count, char** arguments) try {
  bool needsHelp = count == 2 && arguments[1] == std::string_view("--help");
  if (count != 2 || needsHelp) {
    fmt::print(needsHelp ? stdout : stderr, "{}", help);
    return needsHelp ? 0 : 2;
  }
  std::string text = IOUtils::LoadText(arguments[1]);
  RegisterBenchmarks("original", text);
  RegisterBenchmarks("twenty times as large", RepeatEntries(text, 20));
  benchmark::RunSpecifiedBenchmarks();
} catch (const std::exception& error) {
  fmt::print(stderr, "{}\n", error.what());
  return 1;
}
