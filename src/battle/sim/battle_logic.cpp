#include "battle/sim/battle_logic.h"

#include <algorithm>

#include "battle/sim/ai/ai_state_machine.h"
#include "battle/sim/ai/weighted_ai_gen1.h"
#include "battle/sim/ai/weighted_ai_gen2.h"
#include "battle/sim/battle_rules.h"
#include "data/battle_rules.h"
#include "data/data.h"
#include "data/globals.h"

namespace App::Battle {

namespace {

constexpr int AIDecisionInterval = 250;  // Milliseconds.

}  // namespace

BattleLogic::BattleLogic(BattleConfig config, BattleHost newHost)
    : Config(std::move(config)),
      host(std::move(newHost)),
      rules(std::make_unique<Rules>(*this, host)),
      Events(rules->Events),
      Recording(rules->Recording) {
  // Subscribe first, so that the battle has already stopped when the other listeners are called.
  Events.OnVictory.Add<&BattleLogic::OnGameOver>(this);
  Events.OnLoss.Add<&BattleLogic::OnGameOver>(this);
  Events.OnDraw.Add<&BattleLogic::OnGameOver>(this);
}

BattleLogic::~BattleLogic() = default;

void BattleLogic::InitEntities() {
  int halfLength = Config.Level.Distance / 2;  // The middle of the lane is at position 0.
  rules->Moving.UnitBoundary = halfLength;
  PlayerId = rules->Factory.CreateCharacter(Config.Player.Stats, float(-halfLength), CombatSide::Player);
  AddCards(Config.Player.Team, PlayerId);
  EnemyId = rules->Factory.CreateCharacter(Config.Enemy.Stats, float(halfLength), CombatSide::Enemy);
  // The player's cards have already been created, so the new order only matters to an AI that reads the team later. But
  // the shuffle also advances the random number generator: without it, the rest of the battle would be different.
  if (Config.GlobalParams->RandomDecks) BattleRandomUtis::Shuffle(Config.Player.Team, Rng);
  AddCards(Config.Enemy.Team, EnemyId);

  if (BattleMode == BattleModes::Sync) {
    if (!host.Match) throw BattleConfigException("A real-time match needs a connection to the battle server.");
    rules->Match = std::make_unique<Processors::SyncPvpProcessor>(Lookup, *host.Match);
    Lookup.Match = rules->Match.get();
  }
  for (auto& [summoner, cards] : Players) models[summoner] = std::make_unique<BattleUiModel>(Lookup, cards, summoner);
  Recording.FlippedSides = FlippedSides;
  Recording.BattleId = Config.BattleId;
  Recording.InitWithEntities();  // Subscribes to the models' events, so the models must already exist.

  // Processors run in the order they are added. The controllers have to run before `Cards`, so that the cards that they
  // use are played in the same simulation step.
  rules->Scheduler.AddProcessor(rules->Energy, 0, Rules::Always);
  AddControllers();
  rules->Scheduler.AddProcessor(rules->Cards, 0, Rules::Always);
  CreateMeteorStorm();
  autoPlayAI = &AddWeightedAI(LocalPlayerId());  // Always created, so that SetAutoplay can start it at any time.
  SetAutoplay(host.AutoPlay);
  Recording.Start();
}

// Creates a button entity for each card, and a second one if the card's units have a skill. `summoner` is the entity of
// the summoner who owns the cards.
void BattleLogic::AddCards(const std::vector<std::shared_ptr<UnitStats>>& team, int summoner) {
  PlayerInfo& player = Players[summoner];
  for (const auto& unit : team) {
    CompileSkills(*unit);
    int cardButton = rules->Factory.CreateUnitButton(unit, summoner);
    if (unit->ManualEffect) {
      int skillButton = rules->Factory.CreateUnitSkillButton(unit->ManualEffect, summoner);
      player.UnitSkillIds.emplace_back(cardButton, skillButton);
    }
    player.UnitIds.push_back(cardButton);
  }
}

void BattleLogic::CompileSkills(UnitStats& unit) {
  if (!host.Skills) return;
  for (const auto& summoned : unit.SummonableUnits) CompileSkills(*summoned);
  host.Skills->Compile(Config.Data, unit.Perks);
  unit.Skills = host.Skills->CreateSkillsForUnit(unit.Perks);
}

void BattleLogic::AddControllers() {
  switch (BattleMode) {
    case BattleModes::Pve: {
      const Db::AI::ScriptedAIPattern& pattern = *Config.Enemy.AISetup;
      if (pattern.OverrideWithPvpAI) return AddPvpOpponent();
      const auto& opponentTeam = (FlippedSides ? Config.Player : Config.Enemy).Team;
      rules->AddController(std::make_unique<AISM::AIStateMachine>(Lookup, pattern, Other(), opponentTeam),
                           /*fixedTimeStep*/ 0);
      break;
    }
    case BattleModes::Pvp: AddPvpOpponent(); break;
    case BattleModes::Hotseat:
      if (!host.CreateKioskPlayer) break;
      rules->AddController(host.CreateKioskPlayer(/*player*/ 0, *this, *GetBattleModel(LocalPlayerId())),
                           /*fixedTimeStep*/ 0);
      rules->AddController(host.CreateKioskPlayer(/*player*/ 1, *this, *GetBattleModel(Other())), /*fixedTimeStep*/ 0);
      break;
    case BattleModes::Sync: rules->Scheduler.AddProcessor(*rules->Match, 0, Rules::Always); break;
    case BattleModes::Validation: break;
  }
}

void BattleLogic::AddPvpOpponent() {
  if (Config.GlobalParams->RandomDecks) GetBattleModel(Other())->Hand().TrimForAI();
  AddWeightedAI(Other());
}

AISM::AIModule& BattleLogic::AddWeightedAI(int summoner) {
  std::unique_ptr<AISM::AIModule> ai;
  if (Config.Data.Globals.UseGen2AI) ai = std::make_unique<AISM::WeightedAIGen2>(Lookup, summoner);
  else ai = std::make_unique<AISM::WeightedAIGen1>(Lookup, summoner);
  return rules->AddController(std::move(ai), AIDecisionInterval);
}

void BattleLogic::CreateMeteorStorm() {
  auto storm = std::make_shared<EffectStats>();
  storm->Name = storm->Id = storm->Type = "MeteorStorm";
  storm->ChargeUpTime = Config.StormCountdown;
  storm->LogicOnly = true;
  storm->Power = Config.StormPower;
  int entity = rules->Factory.CreateEffect(CombatSide::Neutral, /*pos*/ 0, std::move(storm));
  // Progress is 0 by default, which would mean that the storm has already begun.
  Lookup.EffectProgress[entity].Progress = Components::EffectProgress::Waiting;
}

void BattleLogic::Update(int elapsedTimeMs) {
  RealTime += elapsedTimeMs;
  while (RealTime >= PlayTime + FRAME_LIMIT_MS) {
    PlayTime += FRAME_LIMIT_MS;
    rules->Scheduler.Run(FRAME_LIMIT_MS);
    Frame++;
    rules->TargetingTracker.Update();  // Plays the cards that have been aimed.
  }
}

BattleUiModel* BattleLogic::GetBattleModel(int summoner) const {
  auto found = models.find(summoner);
  return found == models.end() ? nullptr : found->second.get();
}

void BattleLogic::SetAutoplay(bool enable) { autoPlayAI->Paused = !enable; }

void BattleLogic::PlayerTaunt(const std::string& taunt) {
  if (rules->Match) rules->Match->Taunt(taunt);
}

// Ends a live event battle because the user has quit. If they have already scored, it counts as a victory.
void BattleLogic::QuitEventBattle() {
  if (IsDecided()) return;
  Recording.PlayerQuits();
  const GlobalBattleParams& params = *Config.GlobalParams;
  bool hasDoneDamage = params.DamageCounter->Enabled && Recording.HasTakenDamage(EnemyId);
  bool hasHunterScore = params.HunterCounter->Enabled && rules->DamageApplicator.HunterScore > 0;
  if (hasDoneDamage || hasHunterScore) Events.RaiseOnWin();
  else Events.RaiseOnLoss();
}

void BattleLogic::ManualTargetting(float pos) { rules->TargetingTracker.SelectedPos(FlippedSides ? -pos : pos); }
void BattleLogic::Cancel() { rules->TargetingTracker.Cancel(); }

Event<TimePhases>& BattleLogic::OnTimePhaseChanged() { return rules->TimePhases.OnTimePhaseChanged; }

void BattleLogic::OnGameOver(MissionRecord& record) {
  rules->TargetingTracker.ClearQueue();
  if (rules->Match) rules->Match->FinishBattle(record.IsPlayerVictory(), host.UserKey);
  GameOver = true;
  rules->Scheduler.RemoveByTag(Rules::WhileUndecided);
  // MovingProcessor has just been removed. Stop the walking animations, so that units don't keep walking on the spot.
  auto walkingUnits = Lib::ECS::Filter::CreateFilter({Lookup.Stats, Lookup.Moving}, {Lookup.Stunned});
  for (int unit : Manager.Select(walkingUnits)) Lookup.Visual[unit]->SetAnimationState(AnimationStates::ToIdle);
}

}  // namespace App::Battle
