#pragma once

#include <array>
#include <cstdint>
#include <memory>
#include <string>
#include <vector>

#include "base/fields.h"

namespace App::Battle::Skills {

struct SkillContext;

// The events that perks can react to. Each comment says what a perk can change through Value, Target or Interrupting.
enum class SkillEvents {
  None,
  OnMinionCreating,
  OnMinionDying,  // Value: the unit's remaining health. If interrupted, it doesn't die.
  OnMinionStunned,
  OnMinionThinking,  // If interrupted, the unit makes no decision in this simulation step.
  OnAuraPulse,
  OnAttacking,           // If interrupted, the attack doesn't start.
  OnHitting,             // If interrupted, the hit does no damage.
  OnApplyingDamage,      // Value: the damage. If interrupted, no damage is done.
  OnSearchingForTarget,  // Target: the unit's new target.
  OnMinionPushing,       // If interrupted, the unit doesn't start walking.
  OnApplyingStatus       // Perks can't react to this event. It only reports that a perk has prevented a status.
};
ENUM_NAMES(SkillEvents, None, OnMinionCreating, OnMinionDying, OnMinionStunned, OnMinionThinking, OnAuraPulse,
           OnAttacking, OnHitting, OnApplyingDamage, OnSearchingForTarget, OnMinionPushing, OnApplyingStatus)
constexpr int SkillEventCount = 12;

// Executes one entry of a perk when its event is raised. Shared by all units with the perk, so it is stateless: each
// unit's state is stored in its own skill slot.
class SkillTrigger {
public:
  explicit SkillTrigger(bool source) : Source(source) {}
  virtual ~SkillTrigger() = default;
  virtual bool Execute(SkillContext& context) const = 0;  // Returns false if the perk had nothing to do.
  const bool Source;  // True if the perk's unit has to be the event's source, false if it has to be the target.
};

// The triggers for one kind of unit, grouped by event. Each group is in the same order as the unit's perks.
class SkillTable {
public:
  struct SlotTrigger {
    int SlotId = 0;
    std::shared_ptr<const SkillTrigger> Trigger;
  };

  int GetNewSlotId(std::string perk) {
    perks.push_back(std::move(perk));
    return RequiredSkillSpace++;
  }
  void Add(int slotId, SkillEvents event, std::shared_ptr<const SkillTrigger> trigger) {
    events |= Bit(event);
    triggers[size_t(event)].push_back({slotId, std::move(trigger)});
  }

  bool HasListener(SkillEvents event) const { return (events & Bit(event)) != 0; }
  const std::vector<SlotTrigger>& At(SkillEvents event) const { return triggers[size_t(event)]; }

  const std::string& PerkAt(int slotId) const { return perks[size_t(slotId)]; }

  int RequiredSkillSpace = 0;  // The number of slots that each unit needs.

private:
  static uint32_t Bit(SkillEvents event) { return 1U << int(event); }
  uint32_t events = 0;
  std::vector<std::string> perks;
  std::array<std::vector<SlotTrigger>, SkillEventCount> triggers;
};

}  // namespace App::Battle::Skills
