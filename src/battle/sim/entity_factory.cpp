/*
 * Builds the entities of a battle by taking an ID from the manager and attaching components to it:
 * summoners, cards, skill buttons, units, projectiles and effects. Summoners, units and
 * projectiles also get a visual, while cards and effects have none here. Positions in the
 * components are simulation coordinates. Visuals use view coordinates, which are mirrored if
 * FlippedSides is set, so each position must be converted exactly once on its way from one to the
 * other.
 */
#include "battle/sim/entity_factory.h"

#include "battle/sim/battle_logic.h"
#include "battle/sim/skill_logic.h"

namespace App::Battle {

using Skills::SkillEvents;

namespace {

constexpr int SpawnCooldown = 800;  // Milliseconds.
constexpr float SpawnDistance = 0.1F;
constexpr float TankSpawnDistance = 0.11F;  // Puts tanks in front of other units that are summoned at the same time.
constexpr float LoopingExtraRange = 3;      // How far a projectile flies beyond its range before it returns.
constexpr int BuilderHealth = 1073741823;   // Practically unlimited.

}  // namespace

int EntityFactory::CreateCharacter(std::shared_ptr<CharacterStats> stats, float position, CombatSide side) {
  int entity = lookup.Manager.CreateEntity();
  lookup.Position.AddComponent(entity, position);
  lookup.Team.AddComponent(entity, side);
  lookup.Health.AddComponent(entity, stats->Health);
  lookup.Time.AddComponent(entity, {});
  // SpeedUp is set for a summoner's energy in Pvp only, but for cards and skill buttons in every
  // mode except Pve.
  lookup.Charging.AddComponent(entity, {.ChargeSpeedMs = stats->EnergyRechargeSpeed,
                                        .CurrentCharge = float(stats->InitialEnergy),
                                        .MaxCharge = stats->MaxEnergy,
                                        .SpeedUp = lookup.Logic->BattleMode == BattleModes::Pvp});
  // Optional, so code that handles summoners can't rely on the Stats component.
  if (stats->AttackStats) lookup.Stats.AddComponent(entity, stats->AttackStats);
  // EnergyTweaker selects entities by this component and then reads their Charging, which has
  // therefore been added before.
  lookup.Character.AddComponent(entity, stats);
  AddVisual(entity, visuals.CreateCharacter(*stats, entity), side, AdjustPos(position));
  lookup.Animation.AddComponent(entity, {});
  return entity;
}

// A card has no position, health or visual. It starts fully charged: with a cooldown of 5000 ms,
// its charge is 5000 of 5000.
int EntityFactory::CreateUnitButton(std::shared_ptr<UnitStats> stats, int owner) {
  int entity = lookup.Manager.CreateEntity();
  lookup.Stats.AddComponent(entity, stats);
  lookup.Team.AddComponent(entity, lookup.Team[owner]);
  // A card's charge is measured in milliseconds.
  lookup.Charging.AddComponent(entity, {.ChargeSpeedMs = 1,
                                        .CurrentCharge = float(stats->SummonCooldown),
                                        .MaxCharge = stats->SummonCooldown,
                                        .SpeedUp = lookup.Logic->BattleMode != BattleModes::Pve});
  if (stats->EffectStats) lookup.EffectStats.AddComponent(entity, stats->EffectStats);
  return entity;
}

int EntityFactory::CreateUnitSkillButton(std::shared_ptr<EffectStats> effect, int owner) {
  int entity = lookup.Manager.CreateEntity();
  lookup.Team.AddComponent(entity, lookup.Team[owner]);
  // Wraps the effect in new unit stats, so that the button has the same kinds of components as a
  // card.
  auto stats = std::make_shared<UnitStats>();
  stats->Id = effect->Id;
  stats->Name = effect->Name;
  stats->Range = effect->Range;
  stats->EffectOnly = true;
  stats->SummonCooldown = effect->Cooldown;
  stats->ManualEffect = effect;
  stats->Placeable = effect->Positional;
  stats->AIWeightModifier = 1;
  stats->AIHint = 1;
  lookup.Stats.AddComponent(entity, std::move(stats));
  lookup.Charging.AddComponent(entity, {.MaxCharge = effect->Cooldown,  // Only charges while the card has living units.
                                        .SpeedUp = lookup.Logic->BattleMode != BattleModes::Pve});
  // The effect is moved only after its last use. Moving it earlier would leave a null pointer for
  // the line that reads its Cooldown.
  lookup.EffectStats.AddComponent(entity, std::move(effect));
  return entity;
}

int EntityFactory::CreateUnit(int owner, std::shared_ptr<UnitStats> stats, float posOffset, bool skipSkills) {
  // On this path the returned ID is the builder's, posOffset and skipSkills have no influence, and
  // OnMinionCreating isn't raised.
  if (stats->BuilderRange > 0) return CreateBuilderUnit(owner, stats);  // The builder creates the unit later.
  CombatSide side = lookup.Team[owner];
  // With an offset of 0, a tank appears 0.11 from its owner and any other unit 0.1.
  float distance = posOffset + (stats->UnitType == UnitTypes::Tank ? TankSpawnDistance : SpawnDistance);
  int entity = CreateUnitWithoutVisual(side, stats, lookup.Position[owner] + distance * Forward(side));
  // Raised when the unit has its simulation components but no visual yet, so handlers must not
  // read its Visual.
  if (!skipSkills) lookup.SkillLogic->Raise(SkillEvents::OnMinionCreating, entity, /*target*/ -1, clock);
  // The visual starts where the owner is seen, not at the unit's own simulated position.
  AddUnitVisual(entity, *stats, side, GetVisualPosition(owner), stats->Level);
  return entity;
}

// Takes an absolute simulation position, and uses the owner only for its side. Unlike CreateUnit,
// it creates the unit directly even if BuilderRange is set, and raises no OnMinionCreating.
int EntityFactory::SpawnUnitAt(int owner, std::shared_ptr<UnitStats> stats, float pos) {
  CombatSide side = lookup.Team[owner];
  int entity = CreateUnitWithoutVisual(side, stats, pos);
  AddUnitVisual(entity, *stats, side, AdjustPos(pos), stats->Level);
  return entity;
}

// Holds the steps that CreateUnit and SpawnUnitAt share. The caller has to finish the unit with
// AddUnitVisual, which also adds the Animation component.
int EntityFactory::CreateUnitWithoutVisual(CombatSide side, const std::shared_ptr<UnitStats>& stats, float pos) {
  int entity = lookup.Manager.CreateEntity();
  lookup.Position.AddComponent(entity, pos);
  lookup.Health.AddComponent(entity, stats->Health);
  lookup.Team.AddComponent(entity, side);
  lookup.Stats.AddComponent(entity, stats);
  lookup.Cooldown.AddComponent(entity, SpawnCooldown);
  lookup.Time.AddComponent(entity, {.Movement = stats->TimeCoefMovement, .Attack = stats->TimeCoefAttack});
  lookup.ActiveSkill.InitSkillSpace(entity, stats->Skills.RequiredSkillSpace);
  // This aura has no range and therefore no effect. The real aura is added by the unit's perk.
  if (stats->Aura != AuraTypes::None) lookup.Aura.AddComponent(entity, {{.AuraType = stats->Aura}});
  return entity;
}

int EntityFactory::CreateBuilderUnit(int owner, const std::shared_ptr<UnitStats>& product) {
  int entity = lookup.Manager.CreateEntity();
  CombatSide side = lookup.Team[owner];
  const std::shared_ptr<UnitStats>& stats = GetBuilderStats(*product);
  lookup.Position.AddComponent(entity, lookup.Position[owner] + SpawnDistance * Forward(side));
  lookup.Health.AddComponent(entity, stats->Health);
  lookup.Team.AddComponent(entity, side);
  lookup.Stats.AddComponent(entity, stats);
  // Carries the stats of the unit to be built, because the builder's own Stats component describes
  // only the builder.
  lookup.ActiveSkill.AddComponent(entity, {.Product = product});
  lookup.Cooldown.AddComponent(entity, SpawnCooldown);
  lookup.Time.AddComponent(entity, {});
  // The level comes from the product, since the cached builder stats don't set one.
  AddUnitVisual(entity, *stats, side, GetVisualPosition(owner), product->Level);
  return entity;
}

const std::shared_ptr<UnitStats>& EntityFactory::GetBuilderStats(const UnitStats& product) {
  // A reference to the cache entry, so the assignment below fills the cache. The first product
  // with an ID determines the range for all later ones, so products that share an ID need the same
  // BuilderRange.
  std::shared_ptr<UnitStats>& stats = builders.GetOrAdd(product.Id);
  if (stats) return stats;
  stats = std::make_shared<UnitStats>();
  stats->Name = stats->Id = "Builder";
  stats->Speed = 0.0045F;
  stats->Range = product.BuilderRange;
  stats->AttackTiming = 100;  // Milliseconds from creating the unit until the builder flees.
  stats->AttackCooldown = 10000;
  stats->Stars = 1;
  stats->Perks = {"#Unmovable"};
  if (product.Id == "Mine1") stats->Perks.push_back("#MaxBuildRange");
  stats->Health = BuilderHealth;
  return stats;
}

int EntityFactory::CreateProjectile(int source, int target) {
  int entity = lookup.Manager.CreateEntity();
  const std::shared_ptr<UnitStats>& stats = lookup.Stats[source];
  float start = lookup.Position[source];
  float destination = lookup.Position[target];
  // If both are at the same position, the projectile flies in the negative direction.
  float direction = start < destination ? 1 : -1;
  if (stats->ProjectilePenetrating) {
    // A penetrating projectile flies its full range instead of stopping at the target. From 2
    // towards a target at 4 with a range of 5, it ends at 7, or at 10 if it loops.
    float distance = stats->ProjectileLooping ? stats->Range + LoopingExtraRange : stats->Range;
    destination = start + direction * distance;
  }
  lookup.Position.AddComponent(entity, start);
  lookup.Moving.AddComponent(entity, {.Speed = direction * stats->ProjectileSpeed, .Destination = destination});
  lookup.Projectile.AddComponent(entity, {.TargetPos = destination,
                                          .Previous = start,
                                          .Source = source,
                                          .SourcePos = start,
                                          .Penetrating = stats->ProjectilePenetrating});
  lookup.Target.AddComponent(entity, target);
  lookup.Team.AddComponent(entity, lookup.Team[source]);
  // Shares ownership of the attacker's stats, so the projectile keeps them even if the attacker's
  // ID is reused during the flight.
  lookup.Stats.AddComponent(entity, stats);
  lookup.Time.AddComponent(entity, {});
  lookup.ActiveSkill.InitSkillSpace(entity, stats->Skills.RequiredSkillSpace);
  // Both the source and the target need a visual here. The attacker's visual position is already
  // in view coordinates, so it is passed on without AdjustPos.
  IVisualUnit& attacker = *lookup.Visual[source];
  AddVisual(entity, visuals.CreateProjectile(attacker, *lookup.Visual[target], entity), lookup.Team[source],
            attacker.Position);
  return entity;
}

int EntityFactory::CreateEffect(int source, int target, std::shared_ptr<EffectStats> stats) {
  int entity = lookup.Manager.CreateEntity();
  lookup.Team.AddComponent(entity, lookup.Team[source]);
  // Without a target, the component is left out instead of storing -1, so filters that include
  // Target don't select this effect.
  if (target != -1) lookup.Target.AddComponent(entity, target);
  lookup.Position.AddComponent(entity, lookup.Position[source]);
  StartEffect(entity, std::move(stats));
  return entity;
}

int EntityFactory::CreateEffect(CombatSide side, float pos, std::shared_ptr<EffectStats> stats) {
  int entity = lookup.Manager.CreateEntity();
  lookup.Team.AddComponent(entity, side);
  lookup.Position.AddComponent(entity, pos);
  stats->Positional = true;
  StartEffect(entity, std::move(stats));
  return entity;
}

// The last steps of both CreateEffect overloads, which add the team and position first.
// EffectProgress comes at the end, when the other components are in place.
void EntityFactory::StartEffect(int entity, std::shared_ptr<EffectStats> stats) {
  lookup.EffectStats.AddComponent(entity, std::move(stats));
  lookup.Time.AddComponent(entity, {});
  lookup.EffectProgress.AddComponent(entity, {.StartTime = clock.TotalTime});
}

// The level is a separate parameter because a builder shows the level of its product.
void EntityFactory::AddUnitVisual(int entity, const UnitStats& stats, CombatSide side, float position, int level) {
  IVisualUnit& visual = visuals.CreateUnit(stats, entity, side);
  visual.Level = level;
  AddVisual(entity, visual, side, position);
  lookup.Animation.AddComponent(entity, {});
}

void EntityFactory::AddVisual(int entity, IVisualUnit& visual, CombatSide side, float position) {
  // Only the side is flipped here. The position must already be in view coordinates.
  visual.SetTeam(lookup.Logic->FlippedSides ? FlipSide(side) : side);
  visual.Position = position;
  // Stores a pointer, not a copy, so the visual has to exist for as long as this component is
  // used.
  lookup.Visual.AddComponent(entity, &visual);
}

// Mirrors around 0: with flipped sides, 3 becomes -3. A second call would undo the first.
float EntityFactory::AdjustPos(float pos) const { return lookup.Logic->FlippedSides ? -pos : pos; }

// A perk can summon units while its own unit is still being created and has no visual yet. In that case, this function
// uses the owner's position in the simulation.
float EntityFactory::GetVisualPosition(int owner) const {
  // The visual's position is already mirrored, so only the simulated one goes through AdjustPos.
  return lookup.Visual.Has(owner) ? lookup.Visual[owner]->Position : AdjustPos(lookup.Position[owner]);
}

}  // namespace App::Battle
