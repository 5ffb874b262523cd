#pragma once

#include <tuple>

#include "battle/sim/skill_logic.h"

// How the parts of a perk are put together. A recipe reads like the rule that it makes: when, and then what.
//
//   When(ConditionTimedWaiting{},
//        If(ConditionTimedIsTime{}, SkillTargetSelf{}, SkillInterrupt{})
//            .Else(SkillLog{"not yet"}))
//
// A condition is any small record with `bool Check(SkillContext&) const`, an action one with
// `void Execute(SkillContext&) const`. They hold what the database says of the perk and never change.
namespace App::Battle::Skills {

struct ConditionAlways {
  bool Check(SkillContext&) const { return true; }
};

// Stops at the first that fails: what stands behind it counts nothing and draws no number.
template <class First, class Second>
struct ConditionAnd {
  First Cond1;
  Second Cond2;
  bool Check(SkillContext& context) const { return Cond1.Check(context) && Cond2.Check(context); }
};
template <class First, class Second>
ConditionAnd(First, Second) -> ConditionAnd<First, Second>;

// Stops at the first that passes.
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

// Actions, one after the other. They are an action themselves.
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

// Whom the actions of a perk are about: the one whom a selector chose, else each of the several.
template <class Action>
void ForEachTarget(SkillContext& context, Action action) {
  if (context.EffectTarget != -1) return action(context.EffectTarget);
  for (int i = 0; i < context.EffectTargets.Size(); i++) action(context.EffectTargets[i]);
}

// What one entry of a perk comes to.
class PerkTrigger : public SkillTrigger {
public:
  using SkillTrigger::SkillTrigger;
  virtual void Act(SkillContext& context) const = 0;  // Whatever its condition: something else has decided.
};
using Trigger = std::shared_ptr<const PerkTrigger>;

template <class Condition, class Action>
class ComposedTrigger : public PerkTrigger {
public:
  ComposedTrigger(bool source, Condition condition, Action action)
      : PerkTrigger(source), condition(std::move(condition)), action(std::move(action)) {}
  bool Execute(SkillContext& context) const override {
    bool isTime = condition.Check(context);
    if (isTime) action.Execute(context);
    return isTime;
  }
  void Act(SkillContext& context) const override { action.Execute(context); }

private:
  Condition condition;
  Action action;
};

// For a perk whose unit is the event's source,
template <class Condition, class... Actions>
Trigger When(Condition condition, Actions... actions) {
  return std::make_shared<ComposedTrigger<Condition, Steps<Actions...>>>(true, condition, Do(std::move(actions)...));
}

// and for one whose unit is its target.
template <class Condition, class... Actions>
Trigger WhenTarget(Condition condition, Actions... actions) {
  return std::make_shared<ComposedTrigger<Condition, Steps<Actions...>>>(false, condition, Do(std::move(actions)...));
}

}  // namespace App::Battle::Skills
