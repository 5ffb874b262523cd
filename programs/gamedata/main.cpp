// Queries, checks and builds world documents.

#include <fmt/core.h>
#include <fmt/ranges.h>

#include <algorithm>
#include <filesystem>
#include <iostream>
#include <map>

#include "base/digest.h"
#include "base/files.h"
#include "base/numbers.h"
#include "base/text.h"
#include "data/battle_rules.h"
#include "data/chest_records.h"
#include "data/custom_settings.h"
#include "data/data.h"
#include "data/event_records.h"
#include "data/globals.h"
#include "data/user.h"
#include "data/world_check.h"
#include "join.h"

using namespace App;

namespace {

// Run checks the command and dispatches it in two groups. build, texts and check work on plain
// JSON files and return early; the others turn FILE into a Db::Data with JSONDataFactory and print
// parts of it. Both build and texts merge a folder with ReadJoinedJson and write the result with
// SaveOutput. Errors travel as exceptions up to main, which prints the message and returns 1, the
// same exit code that check uses when it finds problems.
constexpr const char* help = R"(Usage: gamedata COMMAND ARGUMENT...

Shows, checks and builds the game database. FILE is a world document, such as build/content/Data/gamedb.json.

Show details:
  gamedata overview FILE                version, signature, number of cards, missions and others, leagues, levels
  gamedata unit FILE ID [LEVEL...]      a card's values at these levels, or at all levels
  gamedata mission FILE [ID]            a mission, or all missions
  gamedata chest FILE ID                how many cards of each rarity a chest contains
  gamedata setting FILE NAME            a balance setting, as the game reads it
  gamedata rules FILE [NAME [MISSION]]  the rules of a battle. NAME is a live event, an arena or a mode such as "Pve".

Check:
  gamedata check FILE [FOLDER...] [SOUNDS.json]
                                        lists all errors in the document, in the texts of each language (one FOLDER per
                                        language), and in the music of the missions

Build:
  gamedata build FOLDER FILE            merges all .json files in FOLDER and its subfolders into a world document
  gamedata texts FOLDER FILE [FALLBACK] merges all .json files in FOLDER and its subfolders into a text table. Each
                                        file contains {"STR_ID": "text", ...}. Texts that aren't translated yet are
                                        taken from the folder FALLBACK.

The environment variable GAMEDATA_KEY is the key that verifies the document's signature, if it isn't the game's own.
)";

// The pieces of the signature are joined in their stored order without a separator, so "a1" and
// "b2" give "a1b2". Player levels are stored from index 0 but shown from 1.
void PrintOverview(const Db::Data& data) {
  std::string signature;  // Stored in the game database in two-character pieces.
  for (const std::string& token : data.Tokens) signature += token;
  fmt::print("version {}\nsignature {}\n", data.Version, signature);
  fmt::print("{} cards, {} spells, {} perks, {} missions, {} quests, {} events, {} player levels\n", data.Units.Size(),
             data.Spells.Size(), data.Perks.Size(), data.Missions.Size(), data.Quests.Size(), data.LiveOpsEvents.Size(),
             data.UserLevels.size());
  for (const auto& [arena, leagues] : data.Leagues) {
    fmt::print("trophies for the leagues of {}:", arena);
    for (const Db::LeagueDefinition& league : leagues) fmt::print(" {}", league.Start);
    fmt::print("\n");
  }
  for (size_t i = 0; i < data.UserLevels.size(); i++) {
    const Db::UserLevelDefinition& level = data.UserLevels[i];
    fmt::print("player level {}: health {}, attack {}, {} XP to the next level\n", i + 1, level.Health, level.Attack,
               level.XPNeeded);
  }
}

// `levels` is a copy, because an empty list is filled here with all levels of the card's rarity.
// The length of the rarity's Evo list decides how many there are: 12 entries give the levels 1 to
// 12.
void PrintUnit(const Db::Data& data, const std::string& id, std::vector<int> levels) {
  const Db::UnitDefinition& unit = data.Units[id];
  fmt::print("{}: {} {}, keywords {}\n", id, unit.Rarity, unit.UnitType, fmt::join(unit.Keywords, ", "));
  fmt::print("attack timing {}, cooldown {}, duration {}, movement speed {}, range {}, splash {}\n", unit.AttackSpeed,
             unit.AttackCooldown, unit.AttackDuration, unit.MovementSpeed, unit.Range, unit.SplashRange);
  if (levels.empty()) {
    for (size_t i = 1; i <= data.UnitStats.Progressions[unit.Rarity].Evo.size(); i++) levels.push_back(int(i));
  }
  for (int level : levels) {
    const Db::DBUtils& utils = data.Utils;
    fmt::print(
        "level {}: {} stars, attack {}, health {}, energy {}, power {}, upgrade {} coins and {} copies, perks {}\n",
        level, utils.GetStarsFromLevel(level, unit.Rarity), utils.ScaleAttack(unit, level),
        utils.ScaleHealth(unit, level), utils.ScaleCost(unit, level), utils.CalculateUnitPower(id, level),
        utils.GetLevelUpPrice(level, unit.Rarity), utils.GetLevelUpCount(level, unit.Rarity),
        fmt::join(utils.GetUnlockedPerkIds(unit, level), ", "));
  }
  // Speciality serves as a spell ID. If no spell has this ID, Find returns null and the spell
  // lines are left out. The power is scaled from the card, the other three values from the spell.
  if (const Db::SpellDefinition* spell = data.Spells.Find(unit.Speciality)) {
    for (int level : levels) {
      fmt::print("spell {} at level {}: power {}, area {}, duration {} s, cooldown {} s\n", spell->Id, level,
                 data.Utils.ScaleSkillAttack(unit, level), data.Utils.ScaleSpellAoE(*spell, level),
                 data.Utils.ScaleSpellTime(*spell, level), data.Utils.ScaleSpellCooldown(*spell, level));
    }
  }
}

void PrintMission(const Db::Data& data, const Db::Mission& mission) {
  fmt::print("{}: {} number {}, league {}, region {}, order {}, lane length {}, battlefield {}", mission.Id,
             NameOf(mission.MissionType), data.Utils.GetMissionNumber(mission.Id), mission.League, mission.Tier,
             mission.Order, mission.Length, mission.EnvironmentId);
  if (const Db::EnemyDefinition* enemy = mission.EnemyTeam) {
    fmt::print(", enemy {} of level {} with {} health and {} cards of power {}", enemy->Name, enemy->Level,
               enemy->Health, enemy->Units.size(), data.Utils.CalculateTeamPower(enemy->Units));
  }
  fmt::print("\n");
}

void PrintChest(const Db::Data& data, const std::string& id) {
  for (const auto& [rarity, hint] : data.Utils.GetChestHints(id)) {
    // A guaranteed count replaces the chance: with Guaranteed 2, the line says "2 guaranteed" even
    // if Chance isn't 0. "possible" means a chance without a guarantee.
    std::string count = hint.Chance ? "possible" : "none";
    if (hint.Guaranteed) count = fmt::format("{} guaranteed", hint.Guaranteed);
    fmt::print("{}: {}\n", rarity, count);
  }
}

// Prints the value of the setting `wantedName`, as parsed by the game.
struct SettingPrinter {
  std::string wantedName;
  bool isFound = false;

  template <class T>
  void operator()(std::string_view name, T& value) {
    if (name != wantedName) return;
    isFound = true;
    // This has to be `if constexpr`, because the function is compiled separately for each field
    // type, and value.Level wouldn't compile for a plain number.
    if constexpr (std::is_same_v<T, Db::Requirement>) {
      fmt::print("level {}, missions {}\n", value.Level, fmt::join(value.Missions, ", "));
    } else {
      fmt::print("{}\n", value);
    }
  }
  // A NamedField brings the name to compare with `wantedName`; the name in the first argument is
  // ignored.
  template <class T>
  void operator()(std::string_view, NamedField<T> named) {
    (*this)(named.name, named.member);
  }
};

void PrintSetting(const Db::Data& data, const std::string& name) {
  Db::Globals settings = data.Globals;  // A copy, because VisitFields isn't const.
  SettingPrinter printer{name};
  settings.VisitFields(printer);
  // The rest is for names that matched no field. NAN is the default, so a name that isn't stored
  // as a number gives "nan" as `number`, and GetStr replaces it if the setting is a string.
  if (printer.isFound) return;
  // Settings without a field are either numbers or strings. GetStr returns `number` if the setting isn't a string.
  std::string number = fmt::format("{}", settings.GetFloat(name, NAN));
  fmt::print("{}\n", settings.GetStr(name, number));
}

void SaveOutput(const std::string& text, const std::string& file) {
  // absolute() is needed for a bare name such as "gamedb.json": its parent path would be empty,
  // but the absolute path has the current folder as its parent.
  IOUtils::CreateFolder(std::filesystem::absolute(file).parent_path());
  IOUtils::Save(text, file);
}

// Builds a world document from the files in a folder. If the document has no version, uses a hash of its contents as
// the version. Clients and servers compare their versions to find out whether they have the same document.
int Build(const std::string& folder, const std::string& file) {
  Json world = ReadJoinedJson(folder);
  // The hash is taken before Version is set, so it depends only on the other contents, and
  // building the same document again gives the same 12 characters. A version that the source files
  // define is kept.
  if (world["Version"].IsNull()) world.Set("Version", MD5::Md5Sum(world.Write()).substr(0, 12));
  SaveOutput(world.Write(), file);
  return 0;
}

// Builds a text table: for each text, a line with its ID and a line with the text itself. Line breaks within a text are
// escaped as \n.
int BuildTexts(const std::string& folder, const std::string& file, const std::string& fallbackFolder) {
  Json texts = fallbackFolder.empty() ? Json::Object() : ReadJoinedJson(fallbackFolder),
       translated = ReadJoinedJson(folder);
  // Translations are laid over the fallback texts: with {"A": "Yes", "B": "No"} as the fallback
  // and {"A": "Ja"} translated, A becomes "Ja" and B stays "No". IDs that only the translation has
  // are added.
  for (auto [id, text] : translated) texts.Set(id, Json(text));
  std::string table;
  for (auto [id, text] : texts) {
    table.append(id).append("\n");
    for (char c : text.Text()) table += c == '\n' ? "\\n" : std::string(1, c);
    table += "\n";
  }
  SaveOutput(table, file);
  return 0;
}

// Checks that each mission has the music of its battlefield, or the boss music if its enemy is a boss.
void CheckMusic(JsonView world, JsonView sounds, std::vector<std::string>& problems) {
  std::map<std::string_view, std::string> musicOfMission;
  for (auto [unusedKey, music] : sounds["SoundDef"]["Music"]) {
    musicOfMission[music["Name"].RawText()] = std::filesystem::path(music["ClipName"].RawText()).filename();
  }
  for (auto [mission, setup] : world["Env"]["MissionEnvironments"]) {
    std::string battlefield = setup["Environment"].Text();
    // Without an underscore, rfind returns npos, adding 1 wraps around to 0, and the whole name is
    // used.
    std::string expected = battlefield.substr(battlefield.rfind('_') + 1);  // "forest" for "Env_01_a_forest".
    // The enemy is found in two steps: the mission's PatternId, then the definition with that ID.
    // Missions without a text there, or whose Boss isn't true, keep the battlefield's music.
    JsonView enemyId = world["Ai"]["Missions"][mission]["PatternId"];
    if (enemyId.IsText()) {
      JsonView isBoss = world["Ai"]["Definitions"][enemyId.RawText()]["EnemyTeam"]["Boss"];
      if (isBoss.IsBool() && isBoss.Bool()) expected = "boss";
    }
    // A mission without a music entry gets an empty string here, so it is reported with the music
    // "" instead of being skipped.
    if (musicOfMission[mission] == expected) continue;
    problems.push_back(fmt::format("{} in {}: expected the music \"{}\", found \"{}\"", mission, battlefield, expected,
                                   musicOfMission[mission]));
  }
}

// Checks the world document in the first argument. Each further argument is a folder with the texts of a language, or
// the file with the sound definitions.
int CheckGameData(const std::vector<std::string>& arguments) {
  std::string world = IOUtils::LoadText(arguments[0]);
  Db::TextTables languages;
  Json sounds;
  for (size_t i = 1; i < arguments.size(); i++) {
    if (arguments[i].ends_with(".json")) {
      sounds = Json::Parse(IOUtils::LoadText(arguments[i]), arguments[i]);
      continue;
    }
    // The language is named after its folder: "texts/de" gives "de". A slash at the end would give
    // an empty name.
    auto& texts = languages[std::filesystem::path(arguments[i]).filename()];
    for (auto [id, text] : ReadJoinedJson(arguments[i])) texts.emplace(id, text.Text());
  }
  auto problems = Db::CheckWorld(world, languages);
  // Without a file of sounds, the music isn't checked. The parsed world is a temporary that lives
  // until CheckMusic returns, and the messages are strings of their own.
  if (!sounds.IsNull()) CheckMusic(Json::Parse(world, arguments[0]), sounds, problems);
  for (const std::string& problem : problems) fmt::print("{}\n", problem);
  return problems.empty() ? 0 : 1;
}

int Run(const std::string& command, const std::vector<std::string>& arguments) {
  constexpr std::string_view commands[] = {"overview", "unit",  "mission", "chest", "setting",
                                           "rules",    "check", "build",   "texts"};
  // Comes before the argument checks, so that a mistyped command is reported as such even without
  // arguments.
  if (std::ranges::find(commands, command) == std::end(commands))
    throw Error("Unknown command \"" + command + "\". See gamedata --help.");
  // Index 0 is the first argument after the command. Required arguments are read through this; for
  // optional ones, arguments.size() is checked first.
  auto argument = [&](size_t index) {
    if (index >= arguments.size()) throw Error("Missing argument for gamedata " + command + ". See gamedata --help.");
    return arguments[index];
  };
  argument(0);  // All commands need at least one argument.
  // These three must return before the factory is used: for build and texts, argument 0 is a
  // folder, not a document.
  if (command == "build") return Build(argument(0), argument(1));
  if (command == "texts") return BuildTexts(argument(0), argument(1), arguments.size() > 2 ? arguments[2] : "");
  if (command == "check") return CheckGameData(arguments);

  Db::JSONDataFactory factory;
  if (const char* key = std::getenv("GAMEDATA_KEY")) factory.Id = key;  // Used to verify the document's signature.
  auto data = factory.Create(IOUtils::LoadText(argument(0)));

  if (command == "overview") {
    PrintOverview(*data);
  } else if (command == "unit") {
    // Levels begin at index 2, after FILE and ID. Without them the list stays empty, which
    // PrintUnit takes as all levels.
    std::vector<int> levels;
    for (size_t index = 2; index < arguments.size(); index++) {
      auto level = ParseInt(arguments[index]);
      if (!level) throw Error("Expected a level, found \"" + arguments[index] + "\"");
      levels.push_back(*level);
    }
    PrintUnit(*data, argument(1), levels);
  } else if (command == "mission" && arguments.size() > 1) {
    PrintMission(*data, data->Missions[arguments[1]]);
  } else if (command == "mission") {
    for (const auto& [id, mission] : data->Missions) PrintMission(*data, mission);
  } else if (command == "chest") {
    PrintChest(*data, argument(1));
  } else if (command == "setting") {
    PrintSetting(*data, argument(1));
  } else if (command == "rules") {
    // SelectBattleSettings accepts the name of any set of rules as an event ID, for example the name of a mode.
    std::string name = arguments.size() > 1 ? arguments[1] : "Pve";
    std::string mission = arguments.size() > 2 ? arguments[2] : "";
    fmt::print("{}\n", WriteRecord(data->Utils.SelectBattleSettings(name, "", "", mission)).WriteIndented());
  }
  return 0;
}

}  // namespace

int main(int count, char** arguments) {
  if (count < 2) {
    std::cerr << help;
    return 1;
  }
  if (arguments[1] == std::string_view("--help")) {
    std::cout << help;
    return 0;
  }
  try {
    // Skips the program name and the command. With only a command, the range is empty and Run
    // reports the missing argument.
    return Run(arguments[1], std::vector<std::string>(arguments + 2, arguments + count));
  } catch (std::exception& error) {
    std::cerr << error.what() << "\n";
    return 1;
  }
}
