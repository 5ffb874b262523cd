/*
 * Decides whether an entity may get a status, records it in that status's component list, and
 * applies its side effects on movement, attacks and other statuses. Timed statuses come in through
 * AddStatus and aura statuses through ToggleAuraStatus; both ask CanAdd first and end in
 * OnStatusAdded. One list entry serves both causes: a nonzero Duration is the end time of the
 * timed cause, and Aura is true while an aura holds the status. The entry is removed once neither
 * cause is left, so removing one cause must leave the other intact.
 */
#include "battle/sim/status_manager.h"

#include <algorithm>

#include "battle/sim/battle_params.h"
#include "battle/sim/skill_logic.h"

namespace App::Battle {

using enum UnitStatuses;

namespace {

// Returns the perk that protects against the status, or an empty string.
const std::string& GetResistancePerk(UnitStatuses status) {
  // Static, because the function returns references to these strings.
  static const std::string none, slow = "Slow_resistance", dazed = "Stun_resistance", poison = "Poison_resistance";
  switch (status) {
    case Slow: return slow;
    case Dazed: return dazed;
    case Poison: return poison;
    default: return none;
  }
}

}  // namespace

// The order must match the values of UnitStatuses, because GetList uses the status as an index.
// The null at index 0 stands for None, which HasStatus rejects before it calls GetList.
StatusManager::StatusManager(ComponentLookup& lookup)
    : lookup(lookup),
      lists{nullptr,
            &lookup.StatusSlow,
            &lookup.StatusFear,
            &lookup.StatusBerserk,
            &lookup.StatusEnraged,
            &lookup.StatusDazed,
            &lookup.StatusHaste,
            &lookup.StatusInvulnerable,
            &lookup.StatusPoison,
            &lookup.StatusPoisonImmunity,
            &lookup.StatusChicken,
            &lookup.StatusUnstoppable,
            &lookup.StatusZombie,
            &lookup.StatusMindControl,
            &lookup.StatusStealth,
            &lookup.StatusFrozen,
            &lookup.StatusDecay} {}

// Hostile statuses are the ones that resistances and Invulnerable can block. CanAdd lets the
// others through for ordinary units without these checks.
bool StatusManager::IsStatusHostile(UnitStatuses status) {
  switch (status) {
    case Slow:
    case Fear:
    case Dazed:
    case Poison:
    case Chicken:
    case MindControl:
    case Frozen:
    case Decay: return true;
    default: return false;
  }
}

// AddStatus passes the duration of these statuses to Disable. Fear isn't among them: OnStatusAdded
// stops the unit without a cooldown, so that it can run away.
bool StatusManager::IsStatusDisabling(UnitStatuses status) {
  return status == Dazed || status == Chicken || status == Frozen;
}

// The kind of entity is decided first: a character accepts nothing but Invulnerable and a
// structure nothing but Decay, whatever their resistances are.
bool StatusManager::CanAdd(int entity, UnitStatuses status) const {
  if (status == UnitStatuses::None || lookup.IsProjectile(entity)) return false;
  if (lookup.IsCharacter(entity)) return status == Invulnerable;
  if (lookup.IsUnit(entity) && lookup.Stats[entity]->Structure) return status == Decay;
  if (!IsStatusHostile(status)) return true;
  if (IsResistant(entity, status)) return false;
  return !HasStatus(entity, Invulnerable);
}

bool StatusManager::HasResistancePerk(int entity, UnitStatuses status) const {
  return lookup.IsUnit(entity) && lookup.Stats[entity]->HasPerk(GetResistancePerk(status));
}

bool StatusManager::IsResistant(int entity, UnitStatuses status) const {
  // The strength of Unstoppable matters here: with a Power of 0.5 it blocks Slow but lets Dazed
  // and Frozen through, and from 1 on it blocks all three.
  auto resistsStuns = [&] { return HasStatus(entity, Unstoppable) && lookup.StatusUnstoppable[entity].Power >= 1; };
  switch (status) {
    case Slow: return HasStatus(entity, Unstoppable) || HasResistancePerk(entity, Slow);
    case Dazed: return resistsStuns() || HasResistancePerk(entity, Dazed);
    case Frozen: return resistsStuns();
    case Poison: return HasStatus(entity, PoisonImmunity) || HasResistancePerk(entity, Poison);
    // Chicken outranks Fear, and Fear outranks MindControl. OnStatusAdded follows the same ranking
    // when it removes the weaker statuses, so change both together.
    case Fear: return HasStatus(entity, Chicken);
    case MindControl: return HasStatus(entity, Fear) || HasStatus(entity, Chicken);
    default: return false;
  }
}

void StatusManager::AddStatus(int entity, UnitStatuses status, int duration, int currentTime, float power) {
  if (!CanAdd(entity, status)) {
    // The perk is reported even if something else, such as Unstoppable, would have blocked the
    // status too.
    if (HasResistancePerk(entity, status))
      lookup.SkillLogic->OnPerkActed(GetResistancePerk(status), Skills::SkillEvents::OnApplyingStatus, entity, -1);
    return;
  }
  Components::StatusComponentList& list = GetList(status);
  // If the entity already has the status, its power can increase, but its end time only changes if the status was
  // previously caused by an aura alone.
  if (list.Has(entity)) {
    Components::StatusInfo& info = list[entity];
    // Example: a status that ends at 5000 is added again at 4000 for 3000 ms. It still ends at
    // 5000. If an aura alone had caused it, it would now end at 7000.
    if (info.Aura && info.Duration == 0) info.Duration = SaturatingAdd(currentTime, duration);
    info.Power = std::max(info.Power, power);
  } else {
    list.AddComponent(entity, {.Duration = SaturatingAdd(currentTime, duration), .Power = power});
  }
  if (IsStatusDisabling(status)) Disable(entity, duration);
  OnStatusAdded(entity, status);
}

// Must run after the entry is in its list, because the Unstoppable case reads the Power from
// there. It also runs when a status that is already present is added again.
void StatusManager::OnStatusAdded(int entity, UnitStatuses status) {
  switch (status) {
    case Fear: {
      RemoveStatus(entity, MindControl);
      // Has to come before Moving.AddComponent, because Disable removes the Moving component. The
      // duration of 0 avoids a cooldown.
      Disable(entity, /*duration*/ 0);
      constexpr float beyondTheLane = 100;
      float backward = -Forward(lookup.Team[entity]);
      // Both values carry the sign of the direction: if Forward is 1 and the speed is 0.5, they
      // are -0.5 and -100.
      lookup.Moving.AddComponent(entity, {lookup.Stats[entity]->Speed * backward, beyondTheLane * backward});
      lookup.Animation.StartStateTransition(entity, AnimationStates::ToRunning);
      break;
    }
    case Dazed:
      if (lookup.Health.Has(entity) && lookup.GlobalParams->UseStunAnimationForDazed) {
        lookup.Animation.StartStateTransition(entity, AnimationStates::ToStunned);
      }
      break;
    case Chicken:
      RemoveStatus(entity, Fear);
      RemoveStatus(entity, MindControl);
      break;
    case Unstoppable:
      // RemoveStatus alone isn't enough, since it would leave a slowdown that an aura holds.
      RemoveWithAura(entity, Slow);
      if (lookup.StatusUnstoppable[entity].Power >= 1) RemoveWithAura(entity, Dazed);
      break;
    default: break;
  }
}

// RemoveStatus clears the timed cause. If an aura kept the entry alive, ToggleAuraStatus then
// finds a Duration of 0 and removes it.
void StatusManager::RemoveWithAura(int entity, UnitStatuses status) {
  RemoveStatus(entity, status);
  ToggleAuraStatus(entity, status, /*isInAura*/ false);
}

void StatusManager::RemoveStatus(int entity, UnitStatuses status) {
  if (!HasStatus(entity, status)) return;
  Components::StatusInfo& info = GetList(status)[entity];
  info.Duration = 0;
  if (!info.Aura) RemoveFromList(entity, status);  // Otherwise, the status lasts until the unit leaves the aura.
}

// `status` can't be None, because GetList runs before CanAdd could reject it. Leaving an aura that
// didn't cause an entry does nothing.
void StatusManager::ToggleAuraStatus(int entity, UnitStatuses status, bool isInAura) {
  Components::StatusComponentList& list = GetList(status);
  if (isInAura) {
    if (!CanAdd(entity, status)) return;
    if (list.Has(entity)) list[entity].Aura = true;
    else list.AddComponent(entity, {.Aura = true});
    OnStatusAdded(entity, status);
  } else if (list.Has(entity)) {
    if (list[entity].Duration != 0) list[entity].Aura = false;  // The status lasts until its own time is up.
    else RemoveFromList(entity, status);
  }
}

// Entries must be removed through here rather than directly from the list, or a frightened unit
// would keep running after its fear ends.
void StatusManager::RemoveFromList(int entity, UnitStatuses status) {
  GetList(status).RemoveComponent(entity);
  if (status == Fear) Disable(entity, 0);  // The unit stops running away.
}

void StatusManager::Disable(int entity, int duration) {
  if (duration > 0) lookup.Cooldown.AddComponent(entity, duration);
  // If the unit has just been stopped by something else, such as a hurricane, its walking animation is still playing.
  bool isWalking = lookup.Moving.Has(entity) || lookup.Animation[entity].CurrentState == AnimationStates::ToRunning;
  // An entity with the Stunned component keeps its movement and animation, but still loses its
  // attack and target below.
  if (isWalking && !lookup.Stunned.Has(entity)) {
    lookup.Moving.RemoveComponent(entity);
    lookup.Animation.StartStateTransition(entity, AnimationStates::ToIdle);
  }
  if (lookup.Attacking.Has(entity)) lookup.Attacking.RemoveComponent(entity);
  if (lookup.Target.Has(entity)) lookup.Target.RemoveComponent(entity);
  if (lookup.ActiveSkill.Has(entity)) lookup.ActiveSkill.ResetAllTriggers(entity);
}

}  // namespace App::Battle
