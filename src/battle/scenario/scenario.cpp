/*
 * Turns a scenario file into a battle and plays it with timed commands. Load reads the file and
 * merges its world documents, MakeWorld applies Overrides and builds the database, and Configure
 * derives the BattleConfig from both. ScenarioBattle connects these parts: Start creates the
 * entities and executes the first commands, and then each PlayFrame hands a duration to
 * ScenarioCommands::Update, which splits it wherever a command is due. ScenarioCommands works on
 * its own copy of the commands and removes finished ones, so it can play them only once.
 */
#include "battle/scenario/scenario.h"

#include <fmt/format.h>

#include <algorithm>
#include <filesystem>
#include <numeric>

#include "base/files.h"
#include "battle/skills/skill_factory.h"
#include "data/battle_rules.h"
#include "data/chest_records.h"
#include "data/event_records.h"
#include "data/shop_records.h"
#include "data/world_document.h"
#include "engine/system/program_folder.h"

namespace App::Battle {

namespace {

// Loads a world document. `world` is the document itself, the path to a file or folder, or a list of documents and
// paths.
Json LoadWorld(JsonView world, const std::filesystem::path& folder) {
  if (world.IsObject()) return Json(world);
  Json mergedWorld = Json::Object();
  if (world.IsList()) {
    // Lists can be nested. Where documents overlap, the later one changes the values of the
    // earlier ones.
    for (auto [name, entry] : world) mergedWorld.Merge(LoadWorld(entry, folder));
    return mergedWorld;
  }
  if (!world.IsText())
    throw Error(
        fmt::format("Scenario: expected an object, a path or a list as \"world\", found {}.", world.Describe()));
  // If the text is an absolute path, the operator discards `folder`.
  std::string path = folder / world.Text();
  if (!IOUtils::ExistsFolder(path)) return Json::Parse(IOUtils::LoadText(path), path);
  // Files are merged in the order in which they are listed here, which matters if they define the
  // same values.
  for (const std::string& file : IOUtils::GetFilesInFolder(path)) {
    if (file.ends_with(".json")) mergedWorld.Merge(Json::Parse(IOUtils::LoadText(file), file));
  }
  return mergedWorld;
}

void SetHealth(CharacterStats& summoner, int health) {
  if (health == 0) return;  // The scenario doesn't define it.
  summoner.Health = health;
  // The attack stats have a health value of their own, which has to agree with the summoner's.
  if (summoner.AttackStats) summoner.AttackStats->Health = health;
}

// Returns the end of the simulation step that contains `time`. Commands can only be executed between steps.
int EndOfStep(int time) {
  int step = BattleLogic::FRAME_LIMIT_MS;
  // Rounds up to a multiple of the step. If a step took 30 ms, 61 would become 90, while 60 would
  // stay 60.
  return (time + step - 1) / step * step;
}

}  // namespace

Scenario Scenario::Load(const std::string& path) {
  Scenario scenario;
  // This rejects misspelt fields of the scenario itself, but not those inside Overrides, which is
  // read as plain JSON. FindUnknownFields looks for those.
  ReadRecord(scenario, Json::Parse(IOUtils::LoadText(path), path), {.ShouldRejectUnknown = true});
  // The default is stored as a path, so that LoadWorld treats it like a path from the file.
  if (scenario.World.IsNull()) scenario.World = Json(Engine::ProgramFolder() + "/content/Data/gamedb.json");
  scenario.World = LoadWorld(scenario.World, std::filesystem::path(path).parent_path());
  return scenario;
}

std::vector<std::string> Scenario::FindUnknownFields() const {
  // Declared outside the try block, so that problems collected before an exception are kept.
  std::vector<JsonError> problems;
  ReadOptions options = Db::worldReadOptions;
  options.ShouldRejectUnknown = true;
  options.Problems = &problems;
  try {
    Db::WorldDocument unused;
    ReadRecord(unused, Overrides, options);
  } catch (const JsonError&) {  // Ignore missing fields, because Overrides isn't a complete document.
  }
  std::vector<std::string> unknownFields;
  for (JsonError& problem : problems) {
    // In the file, Overrides is called "changes", so the message shows the path that the
    // scenario's author sees.
    problem.PrependPath("changes");
    std::string message = problem.what();
    // Other kinds of problems are told apart only by the text of the message. If that wording
    // changes, this function finds nothing.
    if (message.find("unknown member") != message.npos) unknownFields.push_back(std::move(message));
  }
  return unknownFields;
}

std::unique_ptr<const Db::Data> Scenario::MakeWorld() const {
  // Merges into a copy, so World stays as it was loaded and MakeWorld can be called repeatedly.
  Json world = World;
  world.Merge(Overrides);
  return Db::JSONDataFactory().Create(world.Write());
}

const Db::Mission* Scenario::FindMission(const Db::Data& world) const {
  if (Mission.empty()) return nullptr;
  if (!world.Missions.Contains(Mission))
    throw Error(fmt::format("The scenario's world has no mission \"{}\".", Mission));
  return &world.Missions[Mission];
}

Db::CustomSettings Scenario::SelectSettings(const Db::Data& world) const {
  return world.Utils.SelectBattleSettings("", "", NameOf(Mode), Mission);
}

Usr::Data::UserInfo Scenario::MakePlayer(ScenarioSides side, const Db::Data& world) const {
  const Summoner& summoner = side == ScenarioSides::Left ? Left : Right;
  Usr::Data::UserInfo player;
  player.Key = side == ScenarioSides::Left ? "left" : "right";
  player.LastKnownLevel = summoner.Level;
  // Checks the IDs here so that the error can name the side and the missing entry.
  auto checkExists = [side](const auto& table, const std::string& id, const char* kind) {
    if (!table.Contains(id))
      throw Error(fmt::format("{}: the scenario's world has no {} \"{}\".", NameOf(side), kind, id));
  };
  for (const Card& card : summoner.Cards) {
    checkExists(world.Units, card.Id, "card");
    for (const std::string& perk : card.Perks) checkExists(world.Perks, perk, "perk");
    player.Units.push_back({card.Id, card.Level, card.Perks});
  }
  return player;
}

BattleConfig Scenario::Configure(const Db::Data& world, bool asSecondPlayer) const {
  BattleConfig config(world, SelectSettings(world), Seed, HalfHealthStun);
  Db::Mission defaultMission;
  defaultMission.League = 1;  // Determines the initial energy of an AI.
  const Db::Mission* namedMission = FindMission(world);
  if (!namedMission && Mode == BattleModes::Pve) throw Error("In the mode Pve, a scenario needs a \"mission\".");
  const Db::Mission& mission = namedMission ? *namedMission : defaultMission;
  constexpr int DefaultLength = 17;
  // The scenario's length takes precedence over the mission's, and the default comes last: if both
  // are 0, the lane has a length of 17.
  int length = Length;
  if (length == 0) length = mission.Length;
  if (length == 0) length = DefaultLength;
  Db::MissionEnvSetup environment{.EnvironmentId = mission.EnvironmentId, .EnvMissionId = mission.Id, .Length = length};

  auto left = MakePlayer(ScenarioSides::Left, world);
  auto right = MakePlayer(ScenarioSides::Right, world);
  // In Pve mode the mission defines the enemy, so `right` isn't used, although its cards have been
  // checked above. The health of both sides is set afterwards, to replace what the level or the
  // mission determined.
  if (Mode == BattleModes::Pve) config.InitScriptedBattle(left, &mission, &environment);
  else
    config.InitPvpBattle(Mode, /*arena*/ "", /*user*/ asSecondPlayer ? right : left,
                         /*enemy*/ asSecondPlayer ? left : right, asSecondPlayer, &mission, &environment,
                         /*withEnemyPerks*/ true);
  SetHealth(*config.Player.Stats, Left.Health);
  SetHealth(*config.Enemy.Stats, Right.Health);
  return config;
}

IVisualUnit& NullBattleFactory::GetVisual(int entity) {
  // Only the first call changes the size. The visuals are allocated separately, so references to
  // them remain valid in any case.
  visuals.resize(Lib::ECS::EntityCapacity);
  auto& visual = visuals[size_t(entity)];
  if (!visual) visual = std::make_unique<NullVisual>();
  visual->Id = entity;
  return *visual;
}

// Splits the elapsed time at the commands. With steps of 30 ms, an update of 100 ms from time 0
// and a command at 50, the logic first runs for 60 ms, then the command is executed, and then the
// remaining 40 ms follow.
void ScenarioCommands::Update(int elapsedTimeMs) {
  int endTime = logic.RealTime + elapsedTimeMs;
  while (logic.RealTime < endTime) {
    int nextTime = endTime;  // When the next command is due, or endTime if that is earlier.
    for (const Scenario::Command& command : commands) {
      // Execute goes by PlayTime, but this loop by RealTime. If a command is overdue here but not
      // yet there, it is tried again a millisecond later.
      int dueTime = std::max(EndOfStep(command.Time), logic.RealTime + 1);  // In the future, so that the loop ends.
      nextTime = std::min(nextTime, dueTime);
    }
    logic.Update(nextTime - logic.RealTime);
    Execute();
  }
}

void ScenarioCommands::Execute() {
  size_t i = 0;
  while (i < commands.size()) {
    Scenario::Command& command = commands[i];
    bool isDue = command.Time <= logic.PlayTime;
    if (!isDue) {
      i++;
      continue;
    }
    // A rejected command counts as executed, too, and isn't retried. Because Times is checked only
    // afterwards, a command with Times 0 still runs once.
    Execute(command);
    // With Time 1000, Interval 500 and Times 3, the command is due at 1000, 1500 and 2000.
    command.Time += command.Interval;
    command.Times--;
    // The next command moves to index i, so i must not be incremented after erasing.
    if (command.Times <= 0) commands.erase(commands.begin() + std::ptrdiff_t(i));
    else if (command.Interval > 0) i++;  // Without an interval, the command is repeated immediately.
  }
}

// Commands that contradict the scenario, such as one for a card that the side doesn't have, throw
// an error. Commands that merely come at a bad time are reported through OnCommandRejected, and
// the battle goes on.
void ScenarioCommands::Execute(const Scenario::Command& command) {
  bool isLeft = command.Side == ScenarioSides::Left;
  BattleUiModel& summonerCards = *logic.GetBattleModel(isLeft ? logic.PlayerId : logic.EnemyId);
  auto card = std::ranges::find_if(summonerCards.UnitButtons(), [&](const BattleUiButtonModel* button) {
    return logic.Lookup.Stats[button->Entity]->OriginalId == command.Card;
  });
  if (card == summonerCards.UnitButtons().end())
    throw Error(fmt::format("{} has no card {}, but a command plays it.", NameOf(command.Side), command.Card));
  BattleUiButtonModel* button = command.Skill ? (*card)->SkillButtonModel : *card;
  if (!button) throw Error(fmt::format("The units of card {} have no skill, but a command uses it.", command.Card));
  if (!button->Available()) {
    std::string reason = command.Skill ? "no unit is ready" : GetUnavailableReason(summonerCards, *button);
    return OnCommandRejected(fmt::format("{} can't play {}{} at {}: {}.", NameOf(command.Side),
                                         command.Skill ? "the skill of " : "", command.Card, logic.PlayTime, reason));
  }
  if (command.Position && !logic.Lookup.IsSpell(button->Entity)) {
    throw Error(fmt::format("Card {} can't be aimed, but a command contains a position for it.", command.Card));
  }
  if (command.Position) button->InternalUse(*command.Position);
  else button->Use();
}

// Returns the first reason that applies. The last one is reached by elimination, so if Available
// gets another condition, it needs a check here, or the message will blame the number of units.
std::string ScenarioCommands::GetUnavailableReason(BattleUiModel& summonerCards,
                                                   const BattleUiButtonModel& button) const {
  if (button.Lock) return "its last use hasn't been carried out yet";
  if (button.RemainingUses() == 0) return "it has no uses left";
  if (logic.Lookup.GlobalParams->RandomDecks && !summonerCards.Hand().IsVisible(button.Entity))
    return "it isn't in the hand";
  if (button.ChargeState() < 1) return fmt::format("it is charged to {:.0f} %", 100 * button.ChargeState());
  float energy = summonerCards.Energy().CurrentCharge;
  // Three decimals show how close it was: 2.996 would otherwise look like the 3 that the card
  // costs.
  if (energy < float(button.Cost)) return fmt::format("it costs {} energy, and there is {:.3f}", button.Cost, energy);
  return "the battle has too many units";
}

ScenarioBattle::ScenarioBattle(const Scenario& newScenario, IMatchConnection* match, bool asSecondPlayer)
    : scenario(newScenario) {
  // If the durations added up to 0, time would stand still and Play would never return. An empty
  // list also has the sum 0, so PlayFrame never divides by a size of 0.
  if (std::accumulate(scenario.Frames.begin(), scenario.Frames.end(), 0) <= 0) {
    throw Error("Scenario: \"frames\" needs a value above 0.");
  }
  data = scenario.MakeWorld();
  BattleHost host{.Visuals = factory};
  host.Skills = std::make_unique<Skills::SkillFactory>();
  host.AutoPlay = scenario.Autoplay;
  host.Match = match;
  // These are the keys that MakePlayer gives to the two sides.
  host.UserKey = asSecondPlayer ? "right" : "left";
  Logic = std::make_unique<BattleLogic>(scenario.Configure(*data, asSecondPlayer), std::move(host));
  Commands = std::make_unique<ScenarioCommands>(scenario, *Logic);
  auto recordOutcome = [this](const char* result) {
    // PlayTime is read when the event occurs, so the outcome contains the time at which the battle
    // was decided.
    return [this, result](MissionRecord&) { outcome = fmt::format("{} at {}", result, Logic->PlayTime); };
  };
  Logic->Events.OnVictory.Add(recordOutcome("victory"));
  Logic->Events.OnLoss.Add(recordOutcome("loss"));
  Logic->Events.OnDraw.Add(recordOutcome("draw"));
}

ScenarioBattle::~ScenarioBattle() = default;

void ScenarioBattle::Start() {
  Logic->InitEntities();
  // Commands for time 0 are executed before the first step. They look up cards, so the entities
  // have to exist.
  Commands->Execute();
}

void ScenarioBattle::Play() {
  while (!IsOver()) PlayFrame();
}

void ScenarioBattle::PlayFrame() {
  int duration = scenario.Frames[frameIndex % scenario.Frames.size()];
  frameIndex++;
  // Shortens the last frame, so that the battle stops at the end of the step that contains Until.
  // With steps of 30 ms and Until 100, that is 120, so a frame of 60 ms that starts at 90 is cut
  // to 30.
  int remainingTime = EndOfStep(scenario.Until) - Logic->RealTime;
  Commands->Update(std::min(duration, remainingTime));
}

std::string ScenarioBattle::Outcome() const {
  return outcome.empty() ? fmt::format("undecided at {}", Logic->PlayTime) : outcome;
}

}  // namespace App::Battle
