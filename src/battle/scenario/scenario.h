#pragma once

#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "base/fields.h"
#include "battle/sim/battle_logic.h"
#include "data/data.h"

// Scenarios are battles that are defined in a JSON file. battle_run and tests run them without rendering, and the game
// can show them. `battle_run --help` describes the file format.
namespace App::Battle {

enum class ScenarioSides { Left, Right };
ENUM_NAMES(ScenarioSides, Left, Right)

struct Scenario {
  struct Card {
    std::string Id;
    int Level = 1;
    std::vector<std::string> Perks;
    FIELDS(Required("id", Id), Level, Perks)
  };
  struct Summoner {
    int Level = 1;
    int Health = 0;  // If 0, determined by the level or the mission.
    std::vector<Card> Cards;
    FIELDS(Level, Health, Cards)
  };
  struct Command {
    int Time = 0;
    ScenarioSides Side = ScenarioSides::Left;
    std::string Card;
    bool Skill = false;             // Uses the skill of the card's units instead of playing the card.
    std::optional<float> Position;  // Only for cards that have to be aimed.
    int Interval = 0;               // Milliseconds between repetitions.
    int Times = 1;                  // How many times the command is executed in total.
    FIELDS(Time, Side, Required("card", Card), Skill, Position, Named("Every", Interval), Times)
  };

  // Reads a scenario from a file. Paths in the file are relative to its folder.
  static Scenario Load(const std::string& path);
  // Returns a message for each field in Overrides that doesn't exist in world documents, for example because it is
  // misspelt.
  std::vector<std::string> FindUnknownFields() const;

  std::unique_ptr<const Db::Data> MakeWorld() const;
  const Db::Mission* FindMission(const Db::Data& world) const;  // Returns null if Mission is empty.
  Db::CustomSettings SelectSettings(const Db::Data& world) const;
  Usr::Data::UserInfo MakePlayer(ScenarioSides side, const Db::Data& world) const;
  BattleConfig Configure(const Db::Data& world, bool asSecondPlayer = false) const;

  // A world document (the JSON file of a game database). In a scenario file, this can also be the path to a file or
  // folder, or a list of documents and paths, which Load merges. If it is missing, Load uses the game's own document.
  Json World;
  Json Overrides;  // Merged into World, to change some of its values.
  BattleModes Mode = BattleModes::Validation;
  int Seed = 0;
  std::string Mission;  // Required in Pve mode, where it defines the enemy.
  int Length = 0;       // The length of the lane. If 0, uses the mission's length or the default.
  bool HalfHealthStun = false;
  bool Autoplay = false;  // An AI plays the left side. In Pvp mode, an AI always plays the right side.
  Summoner Left;
  Summoner Right;
  std::vector<Command> Commands;
  std::vector<int> Frames = {33};  // The frame durations in milliseconds. The list is repeated.
  int Until = 600000;              // When to stop if nobody has won, in milliseconds.
  FIELDS(World, Named("Changes", Overrides), Mode, Seed, Mission, Length, HalfHealthStun, Autoplay, Left, Right,
         Commands, Frames, Until)
};

// Creates dummy visuals for battles without rendering.
class NullBattleFactory : public IBattleFactory {
public:
  IVisualUnit& CreateUnit(const UnitStats&, int unitId, CombatSide) override { return GetVisual(unitId); }
  IVisualUnit& CreateProjectile(IVisualUnit&, IVisualUnit&, int projectileId) override {
    return GetVisual(projectileId);
  }
  IVisualUnit& CreateCharacter(const CharacterStats&, int charId) override { return GetVisual(charId); }

private:
  struct NullVisual final : IVisualUnit {
    void SetTeam(CombatSide) override {}
    void SetAnimationState(AnimationStates) override {}
  };
  IVisualUnit& GetVisual(int entity);
  // Indexed by entity. An entity that reuses an ID also reuses the visual.
  std::vector<std::unique_ptr<NullVisual>> visuals;
};

// Executes a scenario's commands: plays cards and uses skills, always between two simulation steps.
class ScenarioCommands {
public:
  ScenarioCommands(const Scenario& scenario, BattleLogic& logic) : logic(logic), commands(scenario.Commands) {}
  void Execute();                  // Executes all commands that are due.
  void Update(int elapsedTimeMs);  // Updates the battle, and executes each command when it is due.

  Event<const std::string&> OnCommandRejected;  // The argument says who couldn't play which card, and why.

private:
  void Execute(const Scenario::Command& command);
  std::string GetUnavailableReason(BattleUiModel& summonerCards, const BattleUiButtonModel& button) const;

  BattleLogic& logic;
  std::vector<Scenario::Command> commands;  // Finished commands are removed.
};

// Runs a scenario's battle. First subscribe to Logic->Events, then call Start and Play.
class ScenarioBattle {
public:
  // In a real-time match, `match` is the local player's connection, and `asSecondPlayer` has to be true for the player
  // on the right.
  explicit ScenarioBattle(const Scenario& scenario, IMatchConnection* match = nullptr, bool asSecondPlayer = false);
  ~ScenarioBattle();

  void Start();
  void Play();       // Runs the battle until IsOver returns true.
  void PlayFrame();  // Runs the next frame, including the commands that are due in it.
  bool IsOver() const { return Logic->GameOver || Logic->PlayTime >= scenario.Until; }
  std::string Outcome() const;  // For example "victory at 16533" or "undecided at 600006", in milliseconds.

  std::unique_ptr<BattleLogic> Logic;
  std::unique_ptr<ScenarioCommands> Commands;

private:
  const Scenario scenario;
  std::unique_ptr<const Db::Data> data;
  NullBattleFactory factory;
  size_t frameIndex = 0;
  std::string outcome;  // Empty until the battle has ended.
};

}  // namespace App::Battle
