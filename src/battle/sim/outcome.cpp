// Determines the outcome of a battle when a summoner dies, or when the time is up.
#include <algorithm>

#include "battle/sim/battle_logic.h"
#include "battle/sim/hits.h"
#include "data/battle_rules.h"
#include "data/custom_settings.h"

namespace App::Battle {

void EventReporter::RaiseOnWin() { OnVictory(lookup.Logic->Recording); }
void EventReporter::RaiseOnLoss() { OnLoss(lookup.Logic->Recording); }
void EventReporter::RaiseOnQuit() { OnQuit(lookup.Logic->Recording); }

// Called when a unit or summoner has died. The death of a summoner decides the battle.
void EventReporter::HealthRemoved(int entity) {
  if (lookup.IsUnit(entity)) {
    if (IVisualUnit* visual = VisualOf(entity)) OnUnitDying(visual);
    return;
  }
  BattleLogic& logic = *lookup.Logic;
  MissionRecord& record = logic.Recording;
  if (logic.IsDecided()) return;
  bool hasLost = entity != logic.Other();  // Other() is the summoner of the user's opponent.
  // In battles that count damage, the user wins despite their summoner's death if they have damaged the opponent.
  if (hasLost && lookup.GlobalParams->DamageCounter->Enabled) hasLost = !record.HasTakenDamage(logic.Other());
  if (hasLost) {
    record.GameLost();
    OnLoss(record);
  } else {
    record.GameWon();
    OnVictory(record);
  }
}

void EventReporter::TimePhaseChanged(TimePhases phase) {
  BattleLogic& logic = *lookup.Logic;
  MissionRecord& record = logic.Recording;
  if (phase != TimePhases::Over || logic.IsDecided()) return;
  bool hasWon = false;
  if (lookup.GlobalParams->BattleEggs) {  // The side with more crowns wins.
    int ownCrowns = lookup.Character[logic.LocalPlayerId()]->Crowns;
    int opponentCrowns = lookup.Character[logic.Other()]->Crowns;
    if (ownCrowns == opponentCrowns) {
      record.GameTimeOut(/*win*/ false);
      return OnDraw(record);
    }
    hasWon = ownCrowns > opponentCrowns;
  } else {
    const GlobalBattleParams& params = *lookup.GlobalParams;
    bool hasDoneDamage = params.DamageCounter->Enabled && record.HasTakenDamage(logic.EnemyId);
    bool hasHunterScore = params.HunterCounter->Enabled && lookup.DamageApplicator->HunterScore > 0;
    hasWon = hasDoneDamage || hasHunterScore;
  }
  record.GameTimeOut(hasWon);
  if (hasWon) OnVictory(record);
  else OnLoss(record);
}

void EventReporter::RecordDamage(int entity, int amount) {
  bool isSummoner = lookup.IsCharacter(entity);
  if (isSummoner && lookup.GlobalParams->BattleEggs) UpdateCrowns(entity);  // BattleEggs enables crowns.
  if (isSummoner || lookup.GlobalParams->DamageCounter->CountUnits) {
    lookup.Logic->Recording.HealthDamage(entity, amount);
  }
}

// Updates the crowns of a damaged summoner's opponent: one for each threshold (CrownHealthRatios) that the damaged
// summoner's health has reached. Damage after the end of the battle doesn't count. So if both summoners die in the same
// simulation step, the crowns show who died first.
void EventReporter::UpdateCrowns(int summoner) {
  if (lookup.Logic->IsDecided()) return;
  float healthShare = float(lookup.Health[summoner]) / float(lookup.Character[summoner]->Health);
  bool isDamaged = healthShare < 1;
  if (!isDamaged) return;
  int opponent = summoner == lookup.Logic->PlayerId ? lookup.Logic->EnemyId : lookup.Logic->PlayerId;
  auto reachedThresholds = std::ranges::count_if(lookup.GlobalParams->TimeLimits.CrownHealthRatios,
                                                 [healthShare](float threshold) { return threshold >= healthShare; });
  auto crowns = int(reachedThresholds);
  lookup.Character[opponent]->Crowns = crowns;
  OnCrownsChanged(lookup.Team[opponent], crowns, lookup.Logic->FlippedSides);
}

}  // namespace App::Battle
