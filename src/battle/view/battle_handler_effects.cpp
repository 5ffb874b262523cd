// The part of BattleHandler that shows spells, skills and statuses.
#include <algorithm>
#include <array>

#include "battle/sim/battle_logic.h"
#include "battle/sim/battle_ui_model.h"
#include "battle/sim/manual_targeting.h"
#include "battle/view/battle_handler.h"
#include "battle/view/battle_visual.h"
#include "battle/view/session_scheduler.h"
#include "battle/view/sound_handler.h"
#include "battle/view/touch.h"
#include "figure/prototype.h"
#include "figure/visual.h"
#include "ui/event.h"

namespace App::Vis {

using Battle::AuraTypes;
using Battle::UnitStatuses;

namespace {

// The effect shown for a skill. `Name` is the skill's name in the simulation's OnUnitCast event.
struct CastVisual {
  std::string_view Name;
  std::string Effect;             // Shown on the caster, unless IsOnTargets is set.
  bool IsOnTargets = false;       // Shows the effect on each target instead.
  std::string TargetEffect = {};  // If set, an additional effect on each target, started before the main one.
  // Passed as stopOnVisualDamage for the effect on the caster. Rows with IsOnTargets don't read
  // it, because StartBodyEffect always passes true.
  bool EndsWithCaster = true;
  // Sends the UI event EffectStarted if the caster is on the player's side. Currently, nothing handles this event.
  bool ShouldNotifyUi = false;
};
// OnUnitCast takes the first row whose Name matches, so a second row with the same name would
// never be used. Several names may share one effect, as CastFreeze and CastAoEFreeze do.
const CastVisual castVisuals[] = {
    {"CastHeal", "CastHeal"},
    {"CastBerserk", "CastBerserk"},
    {"CastChicken", "CastChicken"},
    {"CastRessurection", "CastResurrection", false, "CastReceiverResurrection"},
    {"CastUsePotion", "CastAlchemist"},
    {"CastAlchemistSuicide", "CastAlchemistSuicide"},
    {"CastBomb", "CastBomb2"},
    {"TNT", "TNT_Explosion"},
    {"CastPoison", "CastPoison"},
    {"CastSlow", "CastSlow"},
    {"CastWaveOfIce", "CastWaveOfIce"},
    {"CastTeleportEnd", "TeleportStartEnd", true},
    {"CastInvulnerable", "CastInvulnerability"},
    {"CastArrowShower", "CastArrowShower"},
    {"CastFreeze", "CasterFreeze"},
    {"CastAoEFreeze", "CasterFreeze"},
    {"Execute", "Executed", true},
    {"CastEnergyPump", "CastEnergyPump", false, "", true, true},
    {"CastEnergyBackfire", "CastEnergyBackfire", false, "", true, true},
    {"CastUserSkillPump", "CastUserSkillPump", false, "", true, true},
    {"CastUserSkillBackfire", "CastUserSkillBackfire", false, "", true, true},
    {"CastAoEMindControl", "CastAoEMindControl"},
    {"CastAoEPoison", "CastAoEPoison", false, "", false},
    {"CastAoEKnockback", "CastAoEKnockback"},
    {"CastAoEBurn", "CastAoEBurn"},
    {"CastAoESlow", "CastAoESlow"},
    {"StatusHitFear", "CastFear"},
    {"CastAoEFear", "CastFear"},
    {"Zombie", "CastZombie", false, "CastReceiverZombification"},
    {"CastCurse", "CastReceiverZombification", true},
    {"CastStomp", "CastStomp"},
    {"CastWhirl", "CastWhirl"},
};

// The effect shown on a body while it has a status.
struct StatusVisual {
  // Not unique in the table. Each row with the status is started and ended, so Frozen shows two
  // effects at once.
  UnitStatuses Status;
  std::string Effect;
  // The part of the effect's ID that comes before the unit's ID. The default copies Effect, so
  // Effect has to be declared first. For unit 7, the Slow row gives "Slowed7", while the Haste row
  // shows "CastHaste" under the ID "Haste7".
  std::string Id = Effect;
};
const StatusVisual statusVisuals[] = {
    {UnitStatuses::Slow, "Slowed"},
    {UnitStatuses::Fear, "Fear"},
    {UnitStatuses::Berserk, "Berserk"},
    {UnitStatuses::Enraged, "Enraged"},
    {UnitStatuses::Dazed, "Stunned"},
    {UnitStatuses::Haste, "CastHaste", "Haste"},
    {UnitStatuses::Invulnerable, "Invulnerable"},
    {UnitStatuses::Poison, "Poison"},
    {UnitStatuses::PoisonImmunity, "PoisonImmunity"},
    {UnitStatuses::Chicken, "Polymorph"},
    {UnitStatuses::MindControl, "FlipEffect"},
    {UnitStatuses::MindControl, "MindControl"},
    {UnitStatuses::Frozen, "Stunned"},
    {UnitStatuses::Frozen, "CastFreeze"},
    {UnitStatuses::Decay, "Decay"},
    {UnitStatuses::Stealth, "Stealth"},
};

// Spells that don't need an effect, because the units or objects that they create are visible. Most other spells use
// the effect named after their type.
constexpr std::array spawningSpells = {"SummonUnit", "Barrel", "MeteorStorm", "MeteorSwarm"};

// The key that links the start, movement and end of one positional effect: for ID 12 it is
// "PosEff12". All three handlers have to build it here, or the later ones won't find the effect.
std::string PositionalEffectId(int id) { return "PosEff" + std::to_string(id); }

// The result is both the effect to start and the first part of its ID. An empty name means that
// the aura isn't shown.
std::string AuraEffectName(AuraTypes aura, UnitStatuses status) {
  // OnAuraRemoved builds the same name from the aura type to end the effect, so both places have
  // to change together.
  if (aura != AuraTypes::StatusAura) return std::string(NameOf(aura));
  switch (status) {
    case UnitStatuses::Slow: return "ChillingAura";
    case UnitStatuses::Enraged: return "EnragedAura";
    case UnitStatuses::Haste: return "HasteAura";
    case UnitStatuses::None: return "";
    default: return "Cast" + std::string(NameOf(status));
  }
}

}  // namespace

// Adds the effects that handlers start by a literal name to those from the two tables. An effect
// used by several rows, such as "Stunned", appears more than once. A new effect started outside
// the tables has to be added to the literal list.
std::vector<std::string> BattleHandler::EffectNames() {
  std::vector<std::string> names = {"FireAura",   "HealingAura",     "ChillingAura",        "EnragedAura",
                                    "HasteAura",  "HurricaneEffect", "MeteorEffectChainer", "HurryUp",
                                    "PoisonPool", "CastMindControl", "CastWaveOfFlowers",   "DragonAoeImpact",
                                    "Outburst",   "RunnerStopped"};
  for (const StatusVisual& visual : statusVisuals) names.push_back(visual.Effect);
  for (const CastVisual& visual : castVisuals) {
    names.push_back(visual.Effect);
    if (!visual.TargetEffect.empty()) names.push_back(visual.TargetEffect);
  }
  return names;
}

// Appends the unit's ID, so that the same effect can run on several units and be ended on one of
// them. The unit must not be null; callers check this first.
void BattleHandler::StartBodyEffect(Unit unit, const std::string& effect, const std::string& id) {
  battle.Effects->StartStatusEffect(unit, effect, id + std::to_string(unit->Id), /*stopOnVisualDamage*/ true);
}
// Takes the `id` given to StartBodyEffect, not the effect's name: Haste is ended with "Haste",
// although its effect is "CastHaste".
void BattleHandler::EndBodyEffect(Unit unit, const std::string& id) {
  battle.Effects->Cancel(id + std::to_string(unit->Id));
}

void BattleHandler::ShowPerkEffects(Unit unit, std::string_view event, Unit other) {
  const Battle::BattleLogic* logic = battle.Context.Session->BattleLogic();
  if (!logic) return;  // BattlePreviewSession has no simulation.
  const auto& lookup = logic->Lookup;
  // Events also concern summoners and projectiles, so the ID is checked before it is used to look
  // up the unit's perks.
  if (unit && lookup.IsUnit(unit->Id))
    battle.Effects->StartPerkEffects(unit, lookup.Stats[unit->Id]->Perks, event, other);
}

// Unlike ShowPerkEffects, this handles only the perk that acted, not all perks of the unit, and it
// doesn't need the simulation's lookup.
void BattleHandler::OnPerkActed(const std::string& perk, Battle::Skills::SkillEvents event, Unit unit, Unit other) {
  if (!unit) return;
  std::string_view eventName = event == Battle::Skills::SkillEvents::None ? "acts" : NameOf(event);
  // Wraps the single perk in a span of length 1, because StartPerkEffects expects a list.
  battle.Effects->StartPerkEffects(unit, {&perk, 1}, eventName, other);
}

void BattleHandler::OnUnitCast(const std::string& name, Unit caster, std::span<Battle::IVisualUnit* const> targets) {
  if (!caster) return;
  if (Body(caster).Type == VisType::Projectile) {
    // For a projectile, only the explosion is shown, on the first unit that it hits.
    if (name == "SplashAoE" && !targets.empty() && targets[0]) {
      // The ID contains the projectile's ID rather than the target's, so two projectiles that
      // explode on the same unit get different IDs.
      battle.Effects->StartStatusEffect(targets[0], "DragonAoeImpact", "DragonAoeImpact" + std::to_string(caster->Id),
                                        /*stopOnVisualDamage*/ false);
    }
    // Leaves for every skill of a projectile, so the table below applies only to other casters.
    return;
  }
  // Mind control shows two effects on the caster. A row of castVisuals can't express this, because
  // its second effect goes to the targets.
  if (name == "CastMindControl") {
    StartBodyEffect(caster, "CastMindControl", "");
    return StartBodyEffect(caster, "CastWaveOfFlowers", "");
  }
  const CastVisual* visual = std::ranges::find(castVisuals, name, &CastVisual::Name);
  // A skill without a row is simply not shown. Its name has to match exactly.
  if (visual == std::end(castVisuals)) return;
  if (!visual->TargetEffect.empty()) {
    // One call covers all targets, under a single ID made from the caster's ID.
    battle.Effects->StartUnitCastEffect(visual->TargetEffect, caster, targets,
                                        visual->TargetEffect + std::to_string(caster->Id));
  }
  if (visual->IsOnTargets) {
    // Each target gets its own effect, identified by the target's ID. Single entries can be null
    // and are skipped.
    for (Unit target : targets) {
      if (target) StartBodyEffect(target, visual->Effect);
    }
    return;
  }
  // Doesn't use StartBodyEffect, which would always stop the effect on visual damage.
  // CastAoEPoison sets EndsWithCaster to false to prevent that.
  battle.Effects->StartStatusEffect(caster, visual->Effect, visual->Effect + std::to_string(caster->Id),
                                    visual->EndsWithCaster);
  if (visual->ShouldNotifyUi && Body(caster).Side == Battle::CombatSide::Player)
    Lib::Ui::Evt::Event{Lib::Ui::Evt::Types::EffectStarted}.Send();
}

void BattleHandler::OnEffectStarted(Unit source, Unit target, Stats stats) {
  battle.Effects->StartCastEffect(source, target, stats, /*position*/ 0);
}

// Shows a warning before a meteor storm begins.
void BattleHandler::OnEffectProgress(Unit, Unit, Stats stats, const Battle::Components::EffectProgress& progress) {
  // Progress is reported for other effects and phases too. Only the waiting phase of the storm
  // itself leads to the warning.
  if (stats.Name != "MeteorStorm" || progress.Progress != Battle::Components::EffectProgress::Waiting) return;
  battle.Effects->StartWorldPositionEffect({}, "HurryUp", /*randomYOnPath*/ true, "");
  SoundHandler::PlayFanfare("Audio/Sfx/Battle/HurryUp");
}

void BattleHandler::OnPositionalEffectStarted(int id, float logicPosition, Stats stats) {
  // The simulation's position is converted once, here, using the team of the effect's entity. A
  // delayed zone therefore starts at the position calculated now.
  float position =
      battle.GetVisiblePosition(logicPosition, stats, battle.Context.Session->BattleLogic()->Lookup.Team[id]);
  // Captures everything by value, because a damage zone calls this after the handler has returned.
  // By then the battle may be gone, which the Ref detects.
  auto startEffect = [battle = Ref<BattleVisual>(&battle), position, range = stats.Range](const std::string& name,
                                                                                          const std::string& effectId) {
    Ref<IEffect> effect =
        battle ? battle->Effects->StartWorldPositionEffect({position, 0, 0}, name, /*randomYOnPath*/ true, effectId)
               : nullptr;
    if (effect) effect->SetRange(range);
  };
  if (stats.Name == "MeteorStormStrike") return startEffect("MeteorEffectChainer", "");
  // Needs the ID, so that OnPositionalEffectMoved can move the hurricane and
  // OnPositionalEffectEnded can cancel it.
  if (stats.Type == "Hurricane") return startEffect("HurricaneEffect", PositionalEffectId(id));
  bool needsNoEffect = std::ranges::find(spawningSpells, stats.Type) != spawningSpells.end();
  if (needsNoEffect) return;
  if (stats.Type != "DamageZone") return battle.Effects->StartAimedPositionalCastEffect(position, stats);
  // The zone is shown when the damage begins.
  auto startZone = [startEffect, name = stats.Name, id] { startEffect(name, PositionalEffectId(id)); };
  // Delay is in milliseconds and the scheduler takes seconds: 1500 becomes 1.5. Without the cast
  // to float, the integer division would give 1.
  battle.Context.Session->BattleScheduler().Schedule(startZone, float(stats.Delay) / 1000);
}

void BattleHandler::OnPositionalEffectMoved(int id, float position, Stats) {
  // Finds nothing if the effect was started without this ID, or if a delayed zone hasn't appeared
  // yet.
  if (Ref<IEffect> effect = battle.Effects->GetEffect(PositionalEffectId(id))) effect->SetPositionX(position);
}

void BattleHandler::OnPositionalEffectEnded(int id, Stats) {
  if (Ref<IEffect> effect = battle.Effects->GetEffect(PositionalEffectId(id))) battle.Effects->Cancel(effect);
}

void BattleHandler::OnAuraAdded(Unit unit, AuraTypes aura, UnitStatuses status, float range) {
  std::string name = AuraEffectName(aura, status);
  if (!unit || name.empty()) return;
  // Calls StartStatusEffect directly, because StartBodyEffect doesn't return the effect, which is
  // needed below for looping and range. The ID has the same form, so EndBodyEffect can find it.
  Ref<IEffect> auraEffect =
      battle.Effects->StartStatusEffect(unit, name, name + std::to_string(unit->Id), /*stopOnVisualDamage*/ true);
  if (!auraEffect) return;
  auraEffect->SetLooped(true);
  auraEffect->SetRange(range);
}

void BattleHandler::OnAuraRemoved(Unit unit, AuraTypes aura, UnitStatuses status) {
  if (!unit) return;
  if (aura != AuraTypes::StatusAura) return EndBodyEffect(unit, std::string(NameOf(aura)));
  if (status != UnitStatuses::None) StartBodyEffect(unit, "Cast" + std::string(NameOf(status)));
}

// Ignores the value and the duration. The effects last until OnStatusRemoved, which has to undo
// whatever is set here.
void BattleHandler::OnStatusApplied(Unit unit, UnitStatuses status, float, int) {
  if (!unit) return;
  Visual& body = Body(unit);
  if (status == UnitStatuses::Fear) {
    body.OnFearApplied();
    if (body.Prototype->Id() == "Builder") return;  // Builders always flee, so their fear isn't shown.
  }
  // Doesn't stop at the first match, because a status can have several rows: freezing unit 7
  // starts "Stunned7" and "CastFreeze7".
  for (const StatusVisual& visual : statusVisuals) {
    if (visual.Status == status) StartBodyEffect(unit, visual.Effect, visual.Id);
  }
  // Stops the idle motion of a frozen body. OnStatusRemoved sets the multiplier back to 1, not to
  // an earlier value.
  if (status == UnitStatuses::Frozen) body.SetIdleSpeedMultiplier(0);
  if (status == UnitStatuses::Poison) body.SetSick(true);
}

void BattleHandler::OnStatusRemoved(Unit unit, UnitStatuses status) {
  if (!unit) return;
  Visual& body = Body(unit);
  if (status == UnitStatuses::Fear) body.OnFearRemoved();
  for (const StatusVisual& visual : statusVisuals) {
    if (visual.Status == status) EndBodyEffect(unit, visual.Id);
  }
  if (status == UnitStatuses::Frozen) body.SetIdleSpeedMultiplier(1);
  if (status == UnitStatuses::Poison) body.SetSick(false);
}

// The perk's ID isn't needed, because the body is only told that a manual perk is available.
void BattleHandler::OnPerkButtonAdded(Unit unit, const std::string&) {
  if (unit) Body(unit).ActivateManualPerk();
}
void BattleHandler::OnPerkButtonRemoved(Unit unit) {
  if (unit) Body(unit).DeactivateManualPerk();
}

// Called when a spell has to be aimed. The next touch on the field selects its position.
void BattleHandler::OnTargettingStarted(int buttonEntityId) {
  Battle::BattleLogic& logic = *battle.Context.Session->BattleLogic();
  battle.Effects->StartFadeOutEffect("FadeScreenEffect");
  // Only the horizontal position counts: Aim converts it for the simulation. The action captures
  // the simulation by reference, so OnTargettingFinished has to clear it before the simulation
  // goes away.
  battle.Picker->BattleFieldTouchAction = [this, &logic](Vector2 position) {
    logic.ManualTargetting(battle.Aim(position.x));
    battle.UiGame->SetSpellCancelInactive();
  };
  battle.UiGame->ShowSpellCancel(buttonEntityId, [&logic] { logic.Cancel(); });
}

// Called when a spell has been aimed. In Hotseat mode, both players can aim at the same time, so another spell may
// still have to be aimed.
void BattleHandler::OnTargettingTriggered(int /*buttonEntityId*/) {
  Battle::BattleLogic& logic = *battle.Context.Session->BattleLogic();
  const Battle::BattleUiButtonModel* nextSpell = logic.Lookup.TargetingTracker->Next();
  // With nothing left to aim, the cleanup is left to OnTargettingFinished. Otherwise, the touch
  // action and the darkened screen stay in place for the next spell.
  if (!nextSpell) return;
  // Replaces the cancel button, which belongs to the spell just aimed, with one for the next
  // spell's entity.
  battle.UiGame->HideSpellCancel();
  battle.UiGame->ShowSpellCancel(nextSpell->Entity, [&logic] { logic.Cancel(); });
}

// Undoes all that OnTargettingStarted set up. Besides the simulation's event, EndBattle calls this
// if the battle is decided while the cancel button still exists.
void BattleHandler::OnTargettingFinished() {
  battle.Picker->BattleFieldTouchAction = {};
  battle.Effects->Cancel("FadeScreenEffect");
  battle.UiGame->HideSpellCancel();
}

}  // namespace App::Vis
