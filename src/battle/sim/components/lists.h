#pragma once

#include <algorithm>

#include "battle/sim/arithmetic.h"
#include "battle/sim/components/records.h"
#include "battle/sim/ecs/component_list.h"

// Component lists with additional operations for a particular type of component.
namespace App::Battle::Components {

using Lib::ECS::ComponentList;
using Lib::ECS::SmallComponentList;

// A component list for timers. Each component is the remaining time in milliseconds.
class TimerComponentList : public ComponentList<int> {
public:
  using ComponentList::ComponentList;
  void AddOrUpdate(int entity, int time) {  // Never shortens a running timer.
    if (Has(entity)) (*this)[entity] = std::max((*this)[entity], time);
    else AddComponent(entity, time);
  }
  void CountDown(int entity, int elapsed) {
    int remaining = SaturatingAdd((*this)[entity], -int64_t{elapsed});
    if (remaining < 1) RemoveComponent(entity);
    else (*this)[entity] = remaining;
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

  // IncChargeByTime and IncChargeByAmount raise OnChargedUp when the charge becomes full. They do nothing if it is
  // already full.
  void IncChargeByTime(int entity, int timeMs, float speedUp) {
    Charging& charge = (*this)[entity];
    if (IsFull(charge)) return;
    charge.CurrentSpeedMs = charge.ChargeSpeedMs * speedUp * charge.AccelerateBonus;
    Fill(entity, charge.ChargeSpeedMs * float(timeMs) * speedUp * charge.AccelerateBonus);
  }
  void IncChargeByAmount(int entity, float amount) {
    if (!IsFull((*this)[entity])) Fill(entity, amount);
  }
  void ReduceChargeByAmount(int entity, float amount) {  // The charge never falls below 0.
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

// The entities that have a particular status. Each status has its own list, which only StatusManager may change.
class StatusComponentList : public SmallComponentList<StatusInfo> {
public:
  StatusComponentList(Lib::ECS::EntityManager& manager, std::string_view name) : SmallComponentList(manager, name) {}
  float Factor = 0;  // How much the status changes an entity's speed. Only set for Slow, Berserk and Haste.
};

class AuraComponentList : public SmallComponentList<std::vector<AuraInfo>> {
public:
  using SmallComponentList::SmallComponentList;
  void AddAura(int entity, const AuraInfo& aura) {  // Raises OnAuraAdded instead of OnAdded.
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
  Event<int, int> OnAuraAdded;  // Entity, index of the aura.
};

// Stores the state of the units' perks between simulation steps. Each perk of a unit has a slot. Timed perks also use
// their slot as a timer, which goes through the phases Undecided, Waiting and Triggering.
class ActiveSkillComponentList : public ComponentList<Skill> {
public:
  using ComponentList::ComponentList;
  using Phases = PersistentSkillSpace::Phases;

  void InitSkillSpace(int entity, int count) {
    Skill& skill = (*this)[entity];  // Reuses the memory that was allocated for the last entity with this ID.
    skill.Product = nullptr;
    skill.SkillSpaces.assign(size_t(std::max(count, 0)), {});
    MarkAdded(entity);
  }

  PersistentSkillSpace& Slot(int entity, int slot) { return (*this)[entity].SkillSpaces.at(size_t(slot)); }

  void ScheduleReady(int entity, int slot, int time) { Schedule(entity, slot, Phases::Waiting, time); }
  void ScheduleTrigger(int entity, int slot, int time) { Schedule(entity, slot, Phases::Triggering, time); }
  // Resets the phase and its time, but keeps the counter and the values.
  void Reset(int entity, int slot) { Schedule(entity, slot, Phases::Undecided, 0); }
  void ResetAllTriggers(int entity) {
    for (PersistentSkillSpace& slot : (*this)[entity].SkillSpaces) {
      slot.Phase = Phases::Undecided;
      slot.NextTime = 0;
    }
  }

  bool IsTime(int entity, int slot, int time) const {  // Returns false if the entity doesn't have this slot.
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
