#pragma once

#include <array>
#include <cstdint>
#include <memory>
#include <string>
#include <vector>

#include "base/fields.h"

namespace App::Battle::Skills {

struct SkillContext;

// When a unit's perks have their say. What the raiser offers and reads back stands in SkillLogic::Raise's answer.
enum class SkillEvents {
  None,
  OnMinionCreating,
  OnMinionDying,  // Value: the health that it keeps. Interrupted, it doesn't die.
  OnMinionStunned,
  OnMinionThinking,  // Interrupted, it takes no decision in this step.
  OnAuraPulse,
  OnAttacking,           // Interrupted, the attack doesn't start.
  OnHitting,             // Interrupted, the hit does no damage.
  OnApplyingDamage,      // Value: the damage. Interrupted, there is none.
  OnSearchingForTarget,  // Target: whom it goes for.
  OnMinionPushing,       // Interrupted, it doesn't start walking.
  OnApplyingStatus
};
ENUM_NAMES(SkillEvents, None, OnMinionCreating, OnMinionDying, OnMinionStunned, OnMinionThinking, OnAuraPulse,
           OnAttacking, OnHitting, OnApplyingDamage, OnSearchingForTarget, OnMinionPushing, OnApplyingStatus)
constexpr int SkillEventCount = 12;

// What one entry of a perk does when its event comes. Shared by all units that carry the perk: what a unit has to
// remember stands in its own skill slot.
class SkillTrigger {
public:
  explicit SkillTrigger(bool source) : Source(source) {}
  virtual ~SkillTrigger() = default;
  virtual bool Execute(SkillContext& context) const = 0;  // Whether there was something to do.
  const bool Source;                                      // Runs for the event's source; else for its target.
};

// All that one kind of unit does on skill events, by the event and in the order of its perks.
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

  int RequiredSkillSpace = 0;  // How many slots a unit needs.

private:
  static uint32_t Bit(SkillEvents event) { return 1U << int(event); }
  uint32_t events = 0;
  std::vector<std::string> perks;
  std::array<std::vector<SlotTrigger>, SkillEventCount> triggers;
};

}  // namespace App::Battle::Skills
