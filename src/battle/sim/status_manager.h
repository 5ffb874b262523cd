#pragma once

#include "battle/sim/component_lookup.h"

namespace App::Battle {

// Adds and removes statuses, taking into account immunities and statuses that end other statuses. All statuses have to
// be changed through this class.
class StatusManager {
public:
  explicit StatusManager(ComponentLookup& lookup);

  void AddStatus(int entity, UnitStatuses status, int duration, int currentTime, float power);
  bool HasStatus(int entity, UnitStatuses status) const {
    return status != UnitStatuses::None && GetList(status).Has(entity);
  }
  // Removes a status. If it is also caused by an aura, it lasts until the entity leaves the aura.
  void RemoveStatus(int entity, UnitStatuses status);
  void ToggleAuraStatus(int entity, UnitStatuses status, bool isInAura);
  void Disable(int entity, int duration);  // Stops the entity and keeps it from acting for `duration` milliseconds.

  bool CanAdd(int entity, UnitStatuses status) const;
  // `status` can't be None.
  Components::StatusComponentList& GetList(UnitStatuses status) const { return *lists[size_t(status)]; }

  static bool IsStatusHostile(UnitStatuses status);
  static bool IsStatusDisabling(UnitStatuses status);

private:
  bool IsResistant(int entity, UnitStatuses status) const;
  bool HasResistancePerk(int entity, UnitStatuses status) const;
  void OnStatusAdded(int entity, UnitStatuses status);
  void RemoveFromList(int entity, UnitStatuses status);
  void RemoveWithAura(int entity, UnitStatuses status);  // Removes a status even if it is caused by an aura.

  ComponentLookup& lookup;
  Components::StatusComponentList* lists[UnitStatusCount];
};

}  // namespace App::Battle
