/*
 * Turns battle events into lines of text and hands them to the caller's print function.
 * TraceBattle subscribes one small functor to the events of the reporter and of the skill logic.
 * When an event is raised, overload resolution picks a text form for each argument by its type,
 * and the parts are joined into one line. The handlers carry copies of the functor, so they keep
 * working after TraceBattle has returned, but they all refer to the same BattleLogic.
 */
#include "battle/scenario/trace.h"

#include <fmt/format.h>

#include "battle/sim/processors/time_phases.h"
#include "battle/sim/skill_logic.h"

namespace App::Battle {

namespace {

class Tracer {
public:
  Tracer(BattleLogic& logic, std::function<void(const std::string&)> print) : logic(logic), print(std::move(print)) {}

  // Subscribes to an event and prints its name and arguments whenever it is raised.
  template <class... Args>
  void operator()(const char* name, Event<Args...>& event) {
    // Copies the tracer because the one in TraceBattle is a local variable. The name is kept as a
    // bare pointer, so it must be a string literal or live as long as the subscription.
    event.Add([tracer = *this, name](Args... args) {
      std::string line = fmt::format("{:>6} {}", tracer.logic.PlayTime, name);
      ((line += " " + tracer.Describe(args)), ...);
      tracer.print(line);
    });
  }

  // Takes entity IDs rather than pointers and looks up their descriptions when the perk acts.
  void PrintPerk(const std::string& perk, Skills::SkillEvents event, int unit, int other) const {
    print(fmt::format("{:>6} PerkActed {} {} of {}, on {}", logic.PlayTime, perk, NameOf(event),
                      logic.Lookup.GetDescOfEntity(unit), logic.Lookup.GetDescOfEntity(other)));
  }

private:
  std::string Describe(IVisualUnit* unit) const { return unit ? logic.Lookup.GetDescOfEntity(unit->Id) : "nobody"; }
  std::string Describe(const std::string& text) const { return text; }
  std::string Describe(int number) const { return std::to_string(number); }
  // Without this overload, a bool would be promoted to int and printed as 1 or 0.
  std::string Describe(bool value) const { return value ? "yes" : "no"; }
  // Gives the shortest exact form: 0.5 stays "0.5", where std::to_string would return "0.500000".
  std::string Describe(float number) const { return fmt::format("{}", number); }
  std::string Describe(const EffectStats& effect) const { return effect.Id; }
  std::string Describe(const Components::EffectProgress& progress) const { return std::to_string(progress.Progress); }
  // Leaves just the separating space in the record's place.
  std::string Describe(MissionRecord&) const { return ""; }
  // An empty list gives a bare "on", and a null entry appears as "nobody".
  std::string Describe(std::span<IVisualUnit* const> units) const {
    std::string text = "on";
    for (IVisualUnit* unit : units) text += " " + Describe(unit);
    return text;
  }
  std::string Describe(const Skills::SkillContext& context) const {
    return fmt::format("{} by {}, on {}: {}{}", NameOf(context.SkillEvent),
                       logic.Lookup.GetDescOfEntity(context.Source), logic.Lookup.GetDescOfEntity(context.Target),
                       context.Value, context.Interrupting ? ", interrupted" : "") +
           // The time that perks use. Unlike PlayTime, it can be in the middle of a simulation step.
           fmt::format(" (at {})", context.RunContext->TotalTime);
  }
  // An exact match for enums, so that even unscoped ones print their name instead of converting to
  // int.
  template <class Enum>
  requires std::is_enum_v<Enum> std::string Describe(Enum value)
  const { return std::string(NameOf(value)); }

  BattleLogic& logic;
  // Copied with the tracer, so state that the callable holds by value isn't shared between
  // subscriptions.
  std::function<void(const std::string&)> print;
};

}  // namespace

void TraceBattle(BattleLogic& logic, std::function<void(const std::string&)> print) {
  EventReporter& events = logic.Events;
  Tracer trace(logic, std::move(print));
// TRACE(Hit) becomes trace("Hit", events.OnHit), which keeps the printed name and the event in
// step.
#define TRACE(name) trace(#name, events.On##name)
  TRACE(Victory);
  TRACE(Loss);
  TRACE(Draw);
  TRACE(Disconnected);
  TRACE(Canceled);
  TRACE(UnitCreated);
  TRACE(CharacterCreated);
  TRACE(ProjectileCreated);
  TRACE(EntityDestroyed);
  TRACE(UnitDying);
  TRACE(UnitOutOfBounds);
  TRACE(TeamSwitched);
  TRACE(UnitAttacking);
  TRACE(Hit);
  TRACE(SplashHit);
  TRACE(UnitDamaged);
  TRACE(UnitCriticallyDamaged);
  TRACE(UnitHealed);
  TRACE(EnergyForDamage);
  TRACE(UnitKilledUnit);
  TRACE(DamageCounterChange);
  TRACE(HunterCounterChange);
  TRACE(ScoreIncreased);
  TRACE(CrownsChanged);
  TRACE(EffectStarted);
  TRACE(EffectEnded);
  TRACE(EffectProgressed);
  TRACE(PositionalEffectStarted);
  TRACE(PositionalEffectMoved);
  TRACE(PositionalEffectEnded);
  TRACE(UnitCast);
  TRACE(ManualTargettingEffectStarted);
  TRACE(ManualTargettingEffectStopped);
  TRACE(StatusApplied);
  TRACE(StatusRemoved);
  TRACE(AuraAdded);
  TRACE(AuraRemoved);
  TRACE(PerkButtonAdded);
  TRACE(PerkButtonRemoved);
  TRACE(PlayerEnergyFull);
  TRACE(PlayerOverchargeOn);
  TRACE(PlayerOverchargeOff);
  TRACE(PlayerNonLinearEnergyStageChange);
  TRACE(PlayerSkillUsed);
  TRACE(EnemySkillUsed);
  TRACE(AIStateMachineChanged);
  TRACE(Taunt);
#undef TRACE
  trace("TimePhase", logic.OnTimePhaseChanged());
  trace("Perk", logic.Lookup.SkillLogic->OnEvaluated);
  // The generic subscription would print both units as plain numbers, because they arrive as int.
  logic.Lookup.SkillLogic->OnPerkActed.Add([trace](const std::string& perk, Skills::SkillEvents event, int unit,
                                                   int other) { trace.PrintPerk(perk, event, unit, other); });
}

}  // namespace App::Battle
