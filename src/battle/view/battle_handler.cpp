#include "battle/view/battle_handler.h"

#include "battle/sim/battle_logic.h"
#include "battle/sim/manual_targeting.h"
#include "battle/view/battle_env.h"
#include "battle/view/battle_factory.h"
#include "battle/view/battle_visual.h"
#include "battle/view/sfx_visual_effect_limiter.h"
#include "battle/view/sfx_visual_list.h"
#include "battle/view/sound_handler.h"
#include "battle/view/speech_bubble.h"
#include "data/battle_rules.h"
#include "engine/core/coroutine.h"
#include "engine/core/frame_time.h"
#include "engine/core/world.h"
#include "engine/system/clock.h"
#include "engine/system/settings.h"
#include "figure/defs.h"
#include "figure/paths.h"
#include "figure/prototype.h"
#include "figure/visual.h"
#include "ui/event.h"
#include "ui/game.h"
#include "ui_common/card_memory.h"

namespace App::Vis {

using Lib::Ui::Evt::Types;
namespace Evt = Lib::Ui::Evt;

namespace {

// Brighter than white, so that the whole body becomes brighter and reddish but keeps its own colours.
constexpr Color HitFlash = {1.35f, 0.85f, 0.8f, 1};

}  // namespace

Visual& BattleHandler::Body(Unit unit) { return static_cast<Visual&>(*unit); }

void BattleHandler::Listen(IBattleHud& hud) { hud.UnitUseAction.Add<&BattleHandler::OnUnitUse>(this); }

void BattleHandler::Listen(Battle::EventReporter& events) {
  events.OnPlayerEnergyFull.Add<&BattleHandler::OnPlayerEnergyFull>(this);
  events.OnEntityDestroyed.Add<&BattleHandler::OnEntityDestroyed>(this);
  events.OnUnitCreated.Add<&BattleHandler::OnUnitCreated>(this);
  events.OnUnitAttacking.Add<&BattleHandler::OnUnitAttacking>(this);
  events.OnCharacterCreated.Add<&BattleHandler::OnViewCreated>(this);
  events.OnProjectileCreated.Add<&BattleHandler::OnViewCreated>(this);
  events.OnHit.Add<&BattleHandler::OnHit>(this);
  events.OnSplashHit.Add<&BattleHandler::OnSplashHit>(this);
  events.OnUnitDamaged.Add<&BattleHandler::OnUnitDamaged>(this);
  events.OnUnitDying.Add<&BattleHandler::OnUnitDying>(this);
  events.OnLoss.Add<&BattleHandler::OnBattleLost>(this);
  events.OnVictory.Add<&BattleHandler::OnBattleWon>(this);
  events.OnDraw.Add<&BattleHandler::OnBattleDraw>(this);
  events.OnEffectStarted.Add<&BattleHandler::OnEffectStarted>(this);
  events.OnUnitCriticallyDamaged.Add<&BattleHandler::OnUnitCriticallyDamaged>(this);
  events.OnUnitHealed.Add<&BattleHandler::OnUnitHealed>(this);
  events.OnUnitTimeSpeedChanged.Add<&BattleHandler::OnUnitTimeSpeedChanged>(this);
  events.OnUnitCast.Add<&BattleHandler::OnUnitCast>(this);
  events.OnPerkActed.Add<&BattleHandler::OnPerkActed>(this);
  events.OnAuraAdded.Add<&BattleHandler::OnAuraAdded>(this);
  events.OnAuraRemoved.Add<&BattleHandler::OnAuraRemoved>(this);
  events.OnPositionalEffectStarted.Add<&BattleHandler::OnPositionalEffectStarted>(this);
  events.OnPositionalEffectMoved.Add<&BattleHandler::OnPositionalEffectMoved>(this);
  events.OnPositionalEffectEnded.Add<&BattleHandler::OnPositionalEffectEnded>(this);
  events.OnEffectProgressed.Add<&BattleHandler::OnEffectProgress>(this);
  events.OnPerkButtonAdded.Add<&BattleHandler::OnPerkButtonAdded>(this);
  events.OnPerkButtonRemoved.Add<&BattleHandler::OnPerkButtonRemoved>(this);
  events.OnManualTargettingEffectStarted.Add<&BattleHandler::OnTargettingStarted>(this);
  events.OnManualTargettingEffectStopped.Add<&BattleHandler::OnTargettingFinished>(this);
  events.OnManualTargettingTriggered.Add<&BattleHandler::OnTargettingTriggered>(this);
  events.OnScoreIncreased.Add<&BattleHandler::OnScoreIncreased>(this);
  events.OnCrownsChanged.Add<&BattleHandler::OnCrownsChanged>(this);
  events.OnSpellCasted.Add([](const std::string& card) { Evt::Event{Types::SpellCasted, card}.Send(); });
  events.OnStatusApplied.Add<&BattleHandler::OnStatusApplied>(this);
  events.OnStatusRemoved.Add<&BattleHandler::OnStatusRemoved>(this);
}

void BattleHandler::OnUnitCreated(Unit unit, Unit owner) {
  battle.Manager.Add(Body(unit));
  ShowPerkEffects(unit, "arrival");
  if (!owner) return;
  battle.Effects->StartSummonEffect(unit, owner);
  battle.SoundHandler->OnUnitSummoned(Body(owner));
}

void BattleHandler::OnViewCreated(Unit unit) { battle.Manager.Add(Body(unit)); }
void BattleHandler::OnEntityDestroyed(Unit unit) {
  if (unit) battle.Manager.Remove(Body(unit));
}

// Uses the card or skill that the player has chosen, unless the battle has been decided in the meantime.
// - A spell that still has to be aimed is cancelled, except in Hotseat mode, where it may belong to the other player.
// - A spell that has just been aimed is cast first (targeting.Update), so that the new card can't use up its energy.
void BattleHandler::OnUnitUse(Battle::BattleUiButtonModel& button) {
  const Battle::BattleLogic& logic = *battle.Context.Session->BattleLogic();
  Battle::ManualTargetingTracker& targeting = *logic.Lookup.TargetingTracker;
  if (logic.IsDecided() || !button.Available() || targeting.IsWaiting(button)) return;
  if (targeting.NeedsAim() && battle.Context.Session->BattleMode() != Battle::BattleModes::Hotseat) targeting.Cancel();
  targeting.Update();
  if (button.Available()) button.Use();
}

void BattleHandler::OnPlayerEnergyFull() { Evt::Event{Types::PlayerEnergyFull}.Send(); }

void BattleHandler::OnUnitAttacking(Unit attacker, Unit target) {
  battle.Effects->StartAttackEffect(attacker, target);
  ShowPerkEffects(attacker, "attack", target);
  if (attacker && target) ShowStoppedRunner(Body(attacker), Body(target));
}

// If a unit with a shield wall has just stopped a runner, makes the runner bounce off and the unit shout at it.
void BattleHandler::ShowStoppedRunner(Visual& attacker, Visual& target) {
  const Battle::BattleLogic* logic = battle.Context.Session->BattleLogic();
  if (!logic || !logic->Lookup.IsUnit(attacker.Id) || !logic->Lookup.IsUnit(target.Id)) return;
  bool isRunner = logic->Lookup.Stats[attacker.Id]->HasPerk("Siege1");
  bool wasRunning = attacker.AnimatorTrigger == Defs::Triggers::Move;  // The attack animation hasn't started yet.
  if (!isRunner || !wasRunning || !logic->Lookup.Stats[target.Id]->ProjectileBlocker) return;
  constexpr float throwHeight = 1;
  attacker.Throw(throwHeight, target.Position + target.LaneOffset());
  std::string id = "RunnerStopped" + std::to_string(target.Id);
  bool isShown = bool(battle.Effects->GetEffect(id));  // The target may have stopped several runners at once.
  if (!isShown)
    battle.Effects->StartStatusEffect(&target, "RunnerStopped", id, /*stopOnVisualDamage*/ false, &attacker);
}

void BattleHandler::OnSplashHit(Unit attacker, float position) {
  battle.Effects->StartSplashEffect(attacker, position);
  ShowPerkEffects(attacker, "splash");
}

void BattleHandler::OnHit(Unit attacker, Unit receiver) {
  battle.Effects->StartImpactEffect(attacker, receiver);
  if (!attacker || !receiver) return;
  Body(receiver).OnStruckBy(Body(attacker));
  if (Body(attacker).Type == VisType::Projectile) ShowPerkEffects(receiver, "is shot");
  ShowExtraHitEffect(Body(attacker), Body(receiver));
}

static bool CanStartExtraHitEffect(const EffectLimiter& limiter, const std::string& effect, const Visual& receiver) {
  return limiter.CanStartEffect(SfxVisualEffectLimiter::Category, effect, SfxVisualEffectLimiter::Params{&receiver});
}

// Occasionally shows an extra effect for a hit. The effect depends on the weapon and starts one frame after the usual
// one, unless the body that was hit has been removed by then.
void BattleHandler::ShowExtraHitEffect(Visual& attacker, Visual& receiver) {
  const Prototype::CustomData* weapon = attacker.Prototype->GetCustomData("weaponType");
  if (!weapon || !CanStartExtraHitEffect(battle.Effects->Limiter, /*effect*/ "", receiver)) return;
  auto showEffect = [self = Ref<BattleHandler>(this), weapon = weapon->Value, receiver = Ref<Visual>(&receiver),
                     id = receiver.Id] {
    if (!self || !receiver->IsActive() || receiver->Id != id) return;
    Ref<Engine::Object> effectList = Engine::World::Current().Templates.Load(Paths::SfxEffectListPath);
    std::string effect = effectList ? effectList->Get<SfxVisualList>()->GetRandomEffect(weapon) : "";
    IEffectManager& effects = *self->battle.Effects;
    // Check this again, because another hit in the same frame may already have shown an effect.
    if (effect.empty() || !CanStartExtraHitEffect(effects.Limiter, effect, *receiver)) return;
    effects.StartStatusEffect(receiver.Get(), effect, effect + std::to_string(id), /*stopOnVisualDamage*/ false);
    effects.Limiter.MarkStartedEffect(SfxVisualEffectLimiter::Category, effect);
  };
  Engine::CallLater(&receiver, 0, showEffect);
}

void BattleHandler::OnUnitDamaged(Unit unit, int amount) {
  if (!unit) return;
  constexpr double minInterval = 0.4;  // In seconds. Without a pause, a unit under constant attack would stay reddish.
  auto [lastFlash, isFirst] = lastFlashTimes.try_emplace(unit->Id, Engine::Time.Now);
  if (isFirst || Engine::Time.Now - lastFlash->second > minInterval) {
    lastFlash->second = Engine::Time.Now;
    battle.Effects->StartFlashEffect(unit, HitFlash, /*duration*/ 0.1f);
  }
  Body(unit).OnDamage(amount);
  if (Body(unit).Type == VisType::Character && !Body(unit).IsDead()) battle.SoundHandler->OnSummonerHit();
}

void BattleHandler::OnUnitCriticallyDamaged(Unit unit, int amount) {
  if (!unit) return;
  battle.Effects->StartStatusEffect(unit, "CriticalHit", "CriticalHit" + std::to_string(unit->Id),
                                    /*stopOnVisualDamage*/ false);
  // Suppresses ShowExtraHitEffect for a few seconds.
  battle.Effects->Limiter.MarkStartedEffect(SfxVisualEffectLimiter::Category, "CriticalHit");
  OnUnitDamaged(unit, amount);
}

// Uses a unique ID, so that each heal has its own effect.
void BattleHandler::OnUnitHealed(Unit unit) {
  if (!unit) return;
  std::string id = "Heal" + std::to_string(unit->Id) + std::to_string(Engine::Clock::RealSeconds());
  battle.Effects->StartStatusEffect(unit, "Heal", id, /*stopOnVisualDamage*/ true);
  Body(unit).OnHealed();
}

void BattleHandler::OnUnitDying(Unit unit) {
  if (!unit) return;
  battle.Effects->StartDyingEffect(unit, /*delay*/ 0.6f);
  Body(unit).DisableAllParticleEffects();
}

void BattleHandler::OnUnitTimeSpeedChanged(Unit unit, float speed) {
  if (unit) Body(unit).SetAnimatorSpeed(speed);
}

void BattleHandler::OnScoreIncreased(Unit unit, int points) { battle.Effects->StartScoreEffect(unit, points); }

// When a side earns a crown, its summoner cheers, and the other summoner throws the attackers back. The event is raised
// whenever a summoner is damaged, so it is ignored if there is no new crown.
void BattleHandler::OnCrownsChanged(Battle::CombatSide side, int count, bool flippedSides) {
  if (side == Battle::CombatSide::Neutral || count <= crownCounts[side]) return;
  crownCounts[side] = count;
  if (flippedSides) side = Battle::FlipSide(side);
  for (const Ref<Visual>& body : battle.Manager.VisualEntities()) {
    if (body->Type != VisType::Character) continue;
    if (body->Side == side) body->Cheer();
    else ShowOutburst(*body);
  }
}

// Makes it clear that the summoner is throwing all attackers back. Otherwise, players would mistake this for a bug.
void BattleHandler::ShowOutburst(Visual& summoner) {
  const Battle::ComponentLookup& lookup = battle.Context.Session->BattleLogic()->Lookup;
  bool isAlive = lookup.Health[summoner.Id] > 0;
  if (!isAlive || !lookup.GlobalParams->SummonerDefense->KnockbackEnabled) return;
  // The shout replaces the current taunt.
  if (Ref<BattleSpeechBubble> taunt = summoner.Owner()->FindInChildren<BattleSpeechBubble>()) taunt->Owner()->Destroy();
  summoner.TriggerAnimState(Defs::Triggers::Cast);
  StartBodyEffect(&summoner, "Outburst");
}

void BattleHandler::OnItemLooted(Unit unit, const std::string& item) {
  if (unit) battle.Factory->CreateDropItem(Body(unit), item);
}

void BattleHandler::OnBattleWon(Battle::MissionRecord& record) {
  const Db::Mission* mission = battle.Context.Session->CurrentMission();
  bool isOnMap = mission && mission->League != 0;
  if (isOnMap) Game().DataSaver->Save("LastFinishedMission", mission->Id);  // Lets the map show the progress later.
  EndBattle(ResultStatus::Won, record);
}
void BattleHandler::OnBattleLost(Battle::MissionRecord& record) { EndBattle(ResultStatus::Lost, record); }
void BattleHandler::OnBattleDraw(Battle::MissionRecord& record) { EndBattle(ResultStatus::Draw, record); }

void BattleHandler::EndBattle(ResultStatus status, Battle::MissionRecord& record) {
  IBattleSession& session = *battle.Context.Session;
  auto result = std::make_shared<PostBattleModel>();
  result->BattleRecord = record;
  result->InputBattleParams = session.BattleParams();
  result->PlayerWon = status == ResultStatus::Won;
  Ref<IBattleEnd> endHandler = session.BattleEndHandler();
  if (endHandler) {
    // Everything that the player receives from now on is marked as new.
    if (result->PlayerWon) Ui::Data::UserSnapshot::Save();
    endHandler->Send(result);
  }
  // Stop aiming: the spell can't be cast any more.
  if (battle.UiGame->ExistsSpellCancel()) OnTargettingFinished();
  using enum Battle::MissionRecordEventTypes;
  const auto& events = record.Record.Events;
  bool byFatalHit = !events.empty() && events.back().EventType == PlayerDeath;
  battle.SoundHandler->OnBattleDecided(byFatalHit);
  battle.FinishBattle(status);
  battle.EnableTouch(false);
  Evt::Event{Types::BattleFinished, std::string(NameOf(status))}.Send();
  if (!endHandler) return;  // No other screen follows this battle.

  constexpr float ResultDelay = 3;
  Engine::CallLater(battle.Context.Env, ResultDelay, [endHandler, status, result, battle = Ref<BattleVisual>(&battle)] {
    if (battle && endHandler) endHandler->BattleFinished(status, result);
  });
}

}  // namespace App::Vis
