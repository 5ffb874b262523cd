#pragma once

#include "battle/sim/component_lookup.h"

namespace App::Battle {

// The only way to give, strengthen and take statuses. It knows who is immune to what and which statuses end others.
class StatusManager {
public:
  explicit StatusManager(ComponentLookup& lookup);

  void AddStatus(int entity, UnitStatuses status, int duration, int currentTime, float power);
  bool HasStatus(int entity, UnitStatuses status) const {
    return status != UnitStatuses::None && GetList(status).Has(entity);
  }
  void RemoveStatus(int entity, UnitStatuses status);  // One that an aura holds only loses its end.
  void ToggleAuraStatus(int entity, UnitStatuses status, bool state);
  void Disable(int entity, int duration);  // Stops what the entity is doing, and for so long all it might do next.

  bool CanAdd(int entity, UnitStatuses status) const;
  Components::StatusComponentList& GetList(UnitStatuses status) const {
    return *lists[size_t(status)];
  }  // Not of None.

  static bool IsStatusHostile(UnitStatuses status);
  static bool IsStatusDisabling(UnitStatuses status);

private:
  bool IsResistant(int entity, UnitStatuses status) const;
  bool HasResistancePerk(int entity, UnitStatuses status) const;  // By a perk.
  void OnStatusAdded(int entity, UnitStatuses status);
  void Take(int entity, UnitStatuses status);
  void End(int entity, UnitStatuses status);  // For an aura that holds it too.

  ComponentLookup& lookup;
  Components::StatusComponentList* lists[UnitStatusCount];
};

}  // namespace App::Battle
