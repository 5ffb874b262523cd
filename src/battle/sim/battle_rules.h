/*
 * Gathers the parts that run a battle in a single struct, which BattleLogic owns. They reach each
 * other through the shared lookup, and the scheduler runs the processors among them. C++
 * constructs members in the order of their declaration, so a member that is passed to another
 * one's constructor, such as Decision to Animation, has to be declared above it.
 */
#pragma once

#include <array>
#include <memory>
#include <vector>

#include "battle/sim/battle_logic.h"
#include "battle/sim/death_recorder.h"
#include "battle/sim/energy_tweaker.h"
#include "battle/sim/entity_factory.h"
#include "battle/sim/hits.h"
#include "battle/sim/manual_skill_charger.h"
#include "battle/sim/manual_targeting.h"
#include "battle/sim/processors/attacking.h"
#include "battle/sim/processors/auras.h"
#include "battle/sim/processors/cards.h"
#include "battle/sim/processors/decision.h"
#include "battle/sim/processors/effect_progress.h"
#include "battle/sim/processors/moving.h"
#include "battle/sim/processors/projectiles.h"
#include "battle/sim/processors/statuses.h"
#include "battle/sim/processors/target_memory.h"
#include "battle/sim/processors/time_phases.h"
#include "battle/sim/skill_logic.h"
#include "battle/sim/status_manager.h"
#include "battle/sim/sync_pvp.h"

namespace App::Battle {

// All processors and services of a battle. Don't reorder the members: many of them subscribe to events in their
// constructors, so their order determines which of them handles an event first.
struct BattleLogic::Rules {
  Rules(BattleLogic& logic, BattleHost& host);

  // Passed to the scheduler with each processor. When the battle ends, OnGameOver removes
  // everything tagged WhileUndecided, and the rest keeps running.
  enum Tags { Always = 1, WhileUndecided = 2 };
  // Takes ownership of the controller and schedules it for the whole battle, even after the
  // outcome is decided. The returned reference stays valid as long as this object exists, which is
  // why BattleLogic can keep a pointer to the autoplay AI.
  template <class Processor>
  Processor& AddController(std::unique_ptr<Processor> controller, int fixedTimeStep) {
    // Taken before the move below, which leaves `controller` null.
    Processor& added = *controller;
    Scheduler.AddProcessor(added, fixedTimeStep, Always);
    controllers.push_back(std::move(controller));
    return added;
  }

  // Must remain the first member: its initializer calls ConnectServices, which fills the lookup
  // before the other members' constructors use it.
  ComponentLookup& lookup;
  Lib::ECS::ProcessorScheduler Scheduler;
  Skills::SkillLogic Skills{lookup};
  Battle::StatusManager StatusManager{lookup};
  Battle::DamageApplicator DamageApplicator{lookup};
  Battle::HealApplicator HealApplicator{lookup};
  Battle::HitCalculator HitCalculator{lookup};
  EntityFactory Factory;
  Battle::DeathRecorder DeathRecorder;
  ManualTargetingTracker TargetingTracker;
  UnitManualSkillCharger SkillCharger{lookup};

  Processors::CooldownProcessor Cooldown{lookup};
  Processors::IdlingProcessor Idling{lookup};
  Processors::ChargingProcessor Charging{lookup};
  Processors::StunnedProcessor Stunned{lookup};
  Processors::TargetMemoryProcessor TargetMemory{lookup};
  Processors::MovingProcessor Moving{lookup};
  Processors::DecisionProcessor Decision{lookup};
  Processors::AttackingProcessor Attacking{lookup};
  Processors::EffectProgressProcessor Effects{lookup};
  Processors::VisualPositionProcessor VisualPosition{lookup};
  Processors::ProjectileProcessor Projectiles{lookup};
  Processors::AnimationProcessor Animation{lookup, Decision};
  // Filled by ScheduleProcessors, with one processor for each timed status.
  std::vector<std::unique_ptr<Processors::DurationStatusEffectProcessor>> TimedStatuses;
  Processors::KnockbackProcessor Knockback{lookup};
  Processors::StatusDamageProcessor PoisonDamage;
  Processors::StatusDamageProcessor FrostDamage;
  Processors::StatusDamageProcessor DecayDamage;
  Processors::TimePhaseProcessor TimePhases{lookup};
  Processors::AuraProcessor Auras{lookup};

  EnergyTweaker Energy{lookup};
  EventReporter Events{lookup, Energy, TimePhases};
  MissionRecord Recording;
  Processors::CardProcessor Cards{lookup};
  // Null except in Sync mode, where InitEntities creates it. Callers check it to find out whether
  // there is a server to inform.
  std::unique_ptr<Processors::SyncPvpProcessor> Match;

private:
  ComponentLookup& ConnectServices(BattleLogic& logic);
  void ScheduleProcessors();
  // Declared last, so the controllers are destroyed first, while the services above still exist.
  std::vector<std::unique_ptr<Lib::ECS::BaseProcessor>> controllers;
};

}  // namespace App::Battle
