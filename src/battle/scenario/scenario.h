#pragma once

#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "base/fields.h"
#include "battle/sim/battle_logic.h"
#include "data/data.h"

// Battles told by a file, played without a picture: for the runner, for tests, and for whoever wants to see what a rule
// does. `battle_run --help` describes the file.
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
    int Health = 0;  // 0: by the level.
    std::vector<Card> Cards;
    FIELDS(Level, Health, Cards)
  };
  struct Command {
    int Time = 0;
    ScenarioSides Side = ScenarioSides::Left;
    std::string Card;
    bool Skill = false;             // The skill of the card's units instead of the card.
    std::optional<float> Position;  // Aims the card.
    int Interval = 0;               // Again after so many milliseconds.
    int Times = 1;                  // How often in all.
    FIELDS(Time, Side, Required("card", Card), Skill, Position, Named("Every", Interval), Times)
  };

  // Names in it are looked for beside the file.
  static Scenario Load(const std::string& path);
  std::vector<std::string> FindUnknownFields() const;  // Changes that change nothing, and where.

  std::unique_ptr<const Db::Data> MakeWorld() const;
  const Db::Mission* FindMission(const Db::Data& world) const;  // None when it names none.
  Db::CustomSettings SelectSettings(const Db::Data& world) const;
  Usr::Data::UserInfo MakePlayer(ScenarioSides side, const Db::Data& world) const;
  BattleConfig Configure(const Db::Data& world, bool asSecondPlayer = false) const;

  Json World;      // A world document, the file or folder that it is in, or a list of them,
  Json Overrides;  // and what is different in it.
  BattleModes Mode = BattleModes::Validation;
  int Seed = 0;
  std::string Mission;  // Of Pve, or none: the enemy is the right side.
  int Length = 0;       // Of the lane; 0 is the mission's, or the usual one.
  bool HalfHealthStun = false;
  bool Autoplay = false;  // An AI plays the left side; in Pvp one plays the right side anyway.
  Summoner Left;
  Summoner Right;
  std::vector<Command> Commands;
  std::vector<int> Frames = {33};  // Milliseconds, again and again.
  int Until = 600000;              // When to stop if nobody has won.
  FIELDS(World, Named("Changes", Overrides), Mode, Seed, Mission, Length, HalfHealthStun, Autoplay, Left, Right,
         Commands, Frames, Until)
};

// Pictures that nobody sees.
class NullBattleFactory : public IBattleFactory {
public:
  IVisualUnit& CreateUnit(const UnitStats&, int unitId, CombatSide) override { return Make(unitId); }
  IVisualUnit& CreateProjectile(IVisualUnit&, IVisualUnit&, int projectileId) override { return Make(projectileId); }
  IVisualUnit& CreateCharacter(const CharacterStats&, int charId) override { return Make(charId); }

private:
  struct NullVisual final : IVisualUnit {
    void SetTeam(CombatSide) override {}
    void SetAnimationState(AnimationStates) override {}
  };
  IVisualUnit& Make(int entity);
  std::vector<std::unique_ptr<NullVisual>> visuals;  // By entity: a number's next owner takes over.
};

// Plays the cards that a scenario names, between the steps of its battle.
class ScenarioCommands {
public:
  ScenarioCommands(const Scenario& scenario, BattleLogic& logic) : logic(logic), commands(scenario.Commands) {}
  void Execute();                  // Those whose time has come.
  void Update(int elapsedTimeMs);  // The battle's, with all that come up in it.

  Event<const std::string&> OnCommandRejected;  // Who couldn't play which card, and why.

private:
  void Execute(const Scenario::Command& command);
  std::string GetUnavailableReason(BattleUiModel& model, const BattleUiButtonModel& button) const;

  BattleLogic& logic;
  std::vector<Scenario::Command> commands;  // Still to come.
};

// One battle of a scenario. Listen to Logic.Events, call Start, then Play.
class ScenarioBattle {
public:
  // Of a real-time match, `match` is this player's line to the server, and the right player sees it as the second.
  explicit ScenarioBattle(const Scenario& scenario, IMatchConnection* match = nullptr, bool asSecondPlayer = false);
  ~ScenarioBattle();

  void Start();
  void Play();       // To the end.
  void PlayFrame();  // The next frame, with the commands that come up in it.
  bool IsOver() const { return Logic->GameOver || Logic->PlayTime >= scenario.Until; }
  std::string Outcome() const;  // "victory at 16533", "undecided at 600006"

  std::unique_ptr<BattleLogic> Logic;
  std::unique_ptr<ScenarioCommands> Commands;

private:
  const Scenario scenario;
  std::unique_ptr<const Db::Data> data;
  NullBattleFactory factory;
  size_t frame = 0;
  std::string outcome;  // Once there is one.
};

}  // namespace App::Battle
