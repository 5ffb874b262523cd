#pragma once

#include <tuple>

#include "battle/sim/skill_logic.h"

// The building blocks of perks. A perk's code reads like the rule it implements: a condition, followed by actions.
//
//   When(ConditionTimedWaiting{},
//        If(ConditionTimedIsTime{}, SkillTargetSelf{}, SkillInterrupt{})
//            .Else(SkillLog{"not yet"}))
//
// A condition is any struct with `bool Check(SkillContext&) const`, an action any struct with
// `void Execute(SkillContext&) const`. They are immutable and contain values from the game database.
namespace App::Battle::Skills {

struct ConditionAlways {
  bool Check(SkillContext&) const { return true; }
};

// Met if both conditions are met. Short-circuits like `&&`. The order matters, because some conditions count their
// checks or draw random numbers.
template <class First, class Second>
struct ConditionAnd {
  First Cond1;
  Second Cond2;
  bool Check(SkillContext& context) const { return Cond1.Check(context) && Cond2.Check(context); }
};
template <class First, class Second>
ConditionAnd(First, Second) -> ConditionAnd<First, Second>;

// Met if at least one condition is met. Short-circuits like `||`.
template <class First, class Second>
struct ConditionOr {
  First Cond1;
  Second Cond2;
  bool Check(SkillContext& context) const { return Cond1.Check(context) || Cond2.Check(context); }
};
template <class First, class Second>
ConditionOr(First, Second) -> ConditionOr<First, Second>;

template <class Condition>
struct ConditionNot {
  Condition Cond;
  bool Check(SkillContext& context) const { return !Cond.Check(context); }
};
template <class Condition>
ConditionNot(Condition) -> ConditionNot<Condition>;

// An action that runs several others in order.
template <class... Actions>
struct Steps {
  std::tuple<Actions...> Sub;
  void Execute(SkillContext& context) const {
    std::apply([&](const Actions&... action) { (action.Execute(context), ...); }, Sub);
  }
};
template <class... Actions>
Steps<Actions...> Do(Actions... actions) {
  return {{std::move(actions)...}};
}

template <class Condition, class Then, class Otherwise = Steps<>>
struct SkillIf {
  Condition Cond;
  Then True;
  Otherwise False = {};

  template <class... Actions>
  SkillIf<Condition, Then, Steps<Actions...>> Else(Actions... actions) const {
    return {Cond, True, Do(std::move(actions)...)};
  }
  void Execute(SkillContext& context) const {
    if (Cond.Check(context)) True.Execute(context);
    else False.Execute(context);
  }
};
template <class Condition, class... Actions>
SkillIf<Condition, Steps<Actions...>> If(Condition condition, Actions... actions) {
  return {std::move(condition), Do(std::move(actions)...)};
}

template <class Condition, class... Actions>
auto Unless(Condition condition, Actions... actions) {
  return If(ConditionNot{std::move(condition)}, std::move(actions)...);
}

// Calls `action` for EffectTarget if it is set, and otherwise for each of the EffectTargets.
template <class Action>
void ForEachTarget(SkillContext& context, Action action) {
  if (context.EffectTarget != -1) return action(context.EffectTarget);
  for (int i = 0; i < context.EffectTargets.Size(); i++) action(context.EffectTargets[i]);
}

// A perk entry from the game database, compiled into a condition and actions.
class PerkTrigger : public SkillTrigger {
public:
  using SkillTrigger::SkillTrigger;
  virtual void Act(SkillContext& context) const = 0;  // Runs the actions without checking the condition.
};
using Trigger = std::shared_ptr<const PerkTrigger>;

template <class Condition, class Action>
class ComposedTrigger : public PerkTrigger {
public:
  ComposedTrigger(bool mustBeSource, Condition condition, Action action)
      : PerkTrigger(mustBeSource), condition(std::move(condition)), action(std::move(action)) {}
  bool Execute(SkillContext& context) const override {
    bool isMet = condition.Check(context);
    if (isMet) action.Execute(context);
    return isMet;
  }
  void Act(SkillContext& context) const override { action.Execute(context); }

private:
  Condition condition;
  Action action;
};

// Creates a trigger for a perk whose unit is the source of the event.
template <class Condition, class... Actions>
Trigger When(Condition condition, Actions... actions) {
  return std::make_shared<ComposedTrigger<Condition, Steps<Actions...>>>(true, condition, Do(std::move(actions)...));
}

// Creates a trigger for a perk whose unit is the target of the event.
template <class Condition, class... Actions>
Trigger WhenTarget(Condition condition, Actions... actions) {
  return std::make_shared<ComposedTrigger<Condition, Steps<Actions...>>>(false, condition, Do(std::move(actions)...));
}

}  // namespace App::Battle::Skills
