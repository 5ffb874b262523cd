#pragma once

#include <algorithm>

#include "battle/sim/arithmetic.h"
#include "battle/sim/components/records.h"
#include "battle/sim/ecs/component_list.h"

// The component lists that know more than how to keep a value.
namespace App::Battle::Components {

using Lib::ECS::ComponentList;
using Lib::ECS::SmallComponentList;

// Time left, in milliseconds.
class TimerComponentList : public ComponentList<int> {
public:
  using ComponentList::ComponentList;
  void AddOrUpdate(int entity, int time) {  // Never shortens a running one.
    if (Has(entity)) (*this)[entity] = std::max((*this)[entity], time);
    else AddComponent(entity, time);
  }
  void CountDown(int entity, int time) {
    int left = SaturatingAdd((*this)[entity], -int64_t{time});
    if (left < 1) RemoveComponent(entity);
    else (*this)[entity] = left;
  }
};

class AnimationComponentList : public ComponentList<Animation> {
public:
  using ComponentList::ComponentList;
  void StartStateTransition(int entity, AnimationStates state) {
    (*this)[entity] = {.ChangedState = state, .CurrentState = state};
    OnChanged(entity, state);
  }
  Event<int, AnimationStates> OnChanged;
};

class ChargingComponentList : public ComponentList<Charging> {
public:
  using ComponentList::ComponentList;

  // Both raise OnChargedUp when they fill the charge, and do nothing to a full one.
  void IncChargeByTime(int entity, int timeMs, float speedUp) {
    const Charging& charge = (*this)[entity];
    if (IsFull(charge)) return;
    Fill(entity, charge.ChargeSpeedMs * float(timeMs) * speedUp * charge.AccelerateBonus);
  }
  void IncChargeByAmount(int entity, float amount) {
    if (!IsFull((*this)[entity])) Fill(entity, amount);
  }
  void ReduceChargeByAmount(int entity, float amount) {  // Not below 0.
    Charging& charge = (*this)[entity];
    charge.CurrentCharge = std::max(charge.CurrentCharge - amount, 0.0F);
  }
  void SetMaxCharge(int entity, int amount) {
    Charging& charge = (*this)[entity];
    charge.MaxCharge = amount;
    charge.CurrentCharge = std::min(charge.CurrentCharge, float(amount));
  }
  static bool IsFull(const Charging& charge) { return charge.CurrentCharge >= float(charge.MaxCharge); }

  Event<int> OnChargedUp;

private:
  void Fill(int entity, float amount) {
    Charging& charge = (*this)[entity];
    charge.CurrentCharge = std::min(charge.CurrentCharge + amount, float(charge.MaxCharge));
    if (IsFull(charge)) OnChargedUp(entity);
  }
};

class TimeComponentList : public ComponentList<Times> {
public:
  using ComponentList::ComponentList;
  void IncreaseMovementBy(int entity, float coef) { Change(entity, coef, 0); }
  void IncreaseAttackBy(int entity, float coef) { Change(entity, 0, coef); }
  void IncreaseAllBy(int entity, float coef) { Change(entity, coef, coef); }
  Event<int, Times> OnChanged;

private:
  void Change(int entity, float movement, float attack) {
    Times& times = (*this)[entity];
    times.Attack += attack;
    times.Movement += movement;
    OnChanged(entity, times);
  }
};

// Having the component is having the status. Add, extend and remove through the StatusManager only.
class StatusComponentList : public SmallComponentList<StatusInfo> {
public:
  StatusComponentList(Lib::ECS::EntityManager& manager, std::string_view name) : SmallComponentList(manager, name) {}
  float Factor = 0;  // What Slow, Berserk and Haste change an entity's time by.
};

class AuraComponentList : public SmallComponentList<std::vector<AuraInfo>> {
public:
  using SmallComponentList::SmallComponentList;
  void AddAura(int entity, const AuraInfo& aura) {  // Raises OnAuraAdded, not OnAdded.
    if (!Has(entity)) {
      Store(entity, {});
      SetBit(entity);
    }
    (*this)[entity].push_back(aura);
    OnAuraAdded(entity, int((*this)[entity].size()) - 1);
  }
  bool HasAura(int entity, AuraTypes type, UnitStatuses status) const {
    return Has(entity) && std::ranges::any_of((*this)[entity], [&](const AuraInfo& aura) {
             return aura.AuraType == type && aura.Status == status;
           });
  }
  Event<int, int> OnAuraAdded;  // Which of the entity's auras.
};

// What units remember for their perks: a slot for each, in which it decides, waits until a time and then acts.
class ActiveSkillComponentList : public ComponentList<Skill> {
public:
  using ComponentList::ComponentList;
  using Phases = PersistentSkillSpace::Phases;

  void InitSkillSpace(int entity, int count) {
    Skill& skill = (*this)[entity];  // Kept from the number's last owner, so that its memory serves again.
    skill.Product = nullptr;
    skill.SkillSpaces.assign(size_t(std::max(count, 0)), {});
    Added(entity);
  }

  PersistentSkillSpace& Slot(int entity, int slot) { return (*this)[entity].SkillSpaces.at(size_t(slot)); }

  void ScheduleReady(int entity, int slot, int time) { Schedule(entity, slot, Phases::Waiting, time); }
  void ScheduleTrigger(int entity, int slot, int time) { Schedule(entity, slot, Phases::Triggering, time); }
  void Reset(int entity, int slot) { Schedule(entity, slot, Phases::Undecided, 0); }  // Counter and values stay.
  void ResetAllTriggers(int entity) {
    for (PersistentSkillSpace& slot : (*this)[entity].SkillSpaces) {
      slot.Phase = Phases::Undecided;
      slot.NextTime = 0;
    }
  }

  bool IsTime(int entity, int slot, int time) const {  // Never for a slot that the entity doesn't have.
    const auto& slots = (*this)[entity].SkillSpaces;
    return size_t(slot) < slots.size() && time >= slots[size_t(slot)].NextTime;
  }
  bool IsAnySlotTriggering(int entity) const {
    return std::ranges::any_of((*this)[entity].SkillSpaces,
                               [](const PersistentSkillSpace& slot) { return slot.Phase == Phases::Triggering; });
  }

private:
  void Schedule(int entity, int slot, Phases phase, int time) {
    PersistentSkillSpace& space = Slot(entity, slot);
    space.Phase = phase;
    space.NextTime = time;
  }
};

}  // namespace App::Battle::Components
