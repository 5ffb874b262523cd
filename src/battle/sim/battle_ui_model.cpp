#include "battle/sim/battle_ui_model.h"

#include <algorithm>

#include "battle/sim/battle_logic.h"
#include "battle/sim/manual_targeting.h"
#include "battle/sim/processors/cards.h"
#include "battle/sim/processors/target_memory.h"
#include "battle/sim/sync_pvp.h"
#include "data/battle_rules.h"

namespace App::Battle {

BattleUiButtonModel::BattleUiButtonModel(BattleUiModel& owner, int entity, BattleUiButtonModel* skill)
    : Entity(entity),
      Cost(owner.lookup.Stats[entity]->Cost),
      ImageName(owner.lookup.Stats[entity]->Id),
      Stars(owner.lookup.Stats[entity]->Stars),
      SkillButtonModel(skill),
      owner(owner) {}

bool BattleUiButtonModel::Available() const { return !Lock && owner.IsUnitAvailable(Entity); }

bool BattleUiButtonModel::IsAvailableSoon() const {
  constexpr float soon = 1000;  // Milliseconds of battle time.
  return !Lock && !owner.lookup.Logic->IsDecided() && owner.IsUnitAvailable(Entity, soon);
}

float BattleUiButtonModel::ChargeState() const {
  const Components::Charging& charge = owner.lookup.Charging[Entity];
  return charge.MaxCharge < 1 ? 1 : charge.CurrentCharge / float(charge.MaxCharge);
}

float BattleUiButtonModel::RemainingRechargeTime() const {
  const Components::Charging& charge = owner.lookup.Charging[Entity];
  float missingCharge = float(charge.MaxCharge) - charge.CurrentCharge;
  // The current speed is 0 until the button recharges for the first time.
  float speed = charge.CurrentSpeedMs > 0 ? charge.CurrentSpeedMs : charge.ChargeSpeedMs;
  return missingCharge > 0 && speed > 0 ? missingCharge / speed : 0;
}

int BattleUiButtonModel::RemainingUses() const {
  return owner.HasLimitedUses() ? owner.lookup.Stats[Entity]->Count : -1;
}

void BattleUiButtonModel::Use() { owner.CastCard(*this); }

void BattleUiButtonModel::InternalUse() {
  Use();
  OnChange();
}

void BattleUiButtonModel::InternalUse(float pos) {
  owner.UseEffect(*this, pos);
  OnChange();
}

BattleUiModel::BattleUiModel(ComponentLookup& lookup, const PlayerInfo& player, int summoner)
    : lookup(lookup), summoner(summoner), cards(CreateButtons(player)), hand(cards) {}

std::vector<BattleUiButtonModel*> BattleUiModel::CreateButtons(const PlayerInfo& player) {
  std::vector<BattleUiButtonModel*> cardButtons;
  for (int card : player.UnitIds) {
    auto cardAndSkill = std::ranges::find(player.UnitSkillIds, card, &std::pair<int, int>::first);
    BattleUiButtonModel* skillButton = nullptr;
    if (cardAndSkill != player.UnitSkillIds.end()) {
      skillButton = &buttons.emplace_back(*this, cardAndSkill->second, nullptr);
    }
    cardButtons.push_back(&buttons.emplace_back(*this, card, skillButton));
  }
  return cardButtons;
}

BattleUiButtonModel* BattleUiModel::Find(int buttonEntity) {
  auto found = std::ranges::find(buttons, buttonEntity, &BattleUiButtonModel::Entity);
  return found == buttons.end() ? nullptr : &*found;
}

// In real-time matches, a card that creates a unit is identified by the unit's ID, and a spell or skill by the ID of
// its effect.
BattleUiButtonModel* BattleUiModel::Find(std::string_view id) {
  auto findById = [&](const std::vector<BattleUiButtonModel*>& candidates) -> BattleUiButtonModel* {
    for (BattleUiButtonModel* button : candidates) {
      if (lookup.Stats[button->Entity]->Id == id) return button;
    }
    for (BattleUiButtonModel* button : candidates) {
      if (lookup.IsSpell(button->Entity) && lookup.EffectStats[button->Entity]->Id == id) return button;
    }
    return nullptr;
  };
  if (BattleUiButtonModel* card = findById(cards)) return card;
  std::vector<BattleUiButtonModel*> skills;
  for (BattleUiButtonModel* card : cards) {
    if (card->SkillButtonModel) skills.push_back(card->SkillButtonModel);
  }
  return findById(skills);
}

const Components::Charging& BattleUiModel::Energy() const { return lookup.Charging[summoner]; }

bool BattleUiModel::HasLimitedUses() const { return lookup.GlobalParams->EnergyPreset->LimitedAmountsEnabled; }

// Returns true if the button will be available after the given time, assuming that nothing is used until then and that
// energy and cards continue to recharge at their current speed.
bool BattleUiModel::IsUnitAvailable(int button, float inMilliseconds) const {
  const UnitStats& stats = *lookup.Stats[button];
  if (HasLimitedUses() && stats.Count == 0) return false;
  if (lookup.GlobalParams->RandomDecks && !hand.IsVisible(button)) return false;
  auto willReach = [inMilliseconds](const Components::Charging& charge, int amount) {
    return charge.CurrentCharge + charge.CurrentSpeedMs * inMilliseconds >= float(amount);
  };
  bool isCharged = willReach(lookup.Charging[button], lookup.Charging[button].MaxCharge);
  bool isAffordable = willReach(Energy(), stats.Cost + GetPendingCost());
  return isCharged && isAffordable && lookup.Manager.CanCreateUnit();
}

// Returns the energy reserved for cards that have been used but not paid for yet. Other cards can't use this energy. A
// card is paid for when it takes effect on the lane: after the server's response in a match, and after the pause in a
// paused battle.
int BattleUiModel::GetPendingCost() const {
  int totalCost = 0;
  for (const BattleUiButtonModel* button : pendingButtons) totalCost += lookup.Stats[button->Entity]->Cost;
  return totalCost;
}

void BattleUiModel::CastCard(BattleUiButtonModel& button) {
  EarlyChoice = nullptr;
  const UnitStats& stats = *lookup.Stats[button.Entity];
  bool needsPosition = stats.EffectOnly || stats.Placeable;
  if (!needsPosition) {
    if (TryConsumeUse(button)) UseUnitButton(button);
    return;
  }
  bool aimsByItself = stats.ManualEffect && lookup.EffectStats[button.Entity]->Autoaim;
  if (aimsByItself) {
    int target = lookup.TargetMemory->FirstUnit(FlipSide(lookup.Team[button.Entity]));
    if (target != -1) UseEffect(button, lookup.Position[target]);
    return;
  }
  bool hasUsesLeft = !HasLimitedUses() || stats.Count != 0;
  // The card only counts as used once it has been aimed.
  if (hasUsesLeft && lookup.Manager.CanCreateUnit()) lookup.TargetingTracker->Register(button);
}

// Returns false if the card can't be used. Otherwise, decrements its remaining uses if they are limited.
bool BattleUiModel::TryConsumeUse(BattleUiButtonModel& button) {
  if (!lookup.Manager.CanCreateUnit()) return false;
  if (!HasLimitedUses()) return true;
  int& remainingUses = lookup.Stats[button.Entity]->Count;
  if (remainingUses == 0) return false;
  remainingUses--;
  return true;
}

// Returns the battle time at which a card used now will take effect. Human players use their cards between two
// simulation steps, so the cards take effect in the next step. An AI that plays for the user acts during a step, but
// its cards have to wait for the next step, too. Otherwise, the battle couldn't be replayed from its record, which only
// contains the step of each use.
int BattleUiModel::GetTriggerTime() const {
  const BattleLogic& logic = *lookup.Logic;
  bool isDuringStep = logic.PlayTime > logic.Frame * BattleLogic::FRAME_LIMIT_MS;
  bool isForUser = summoner == logic.LocalPlayerId() && logic.BattleMode != BattleModes::Hotseat;
  return isDuringStep && isForUser ? logic.PlayTime + 1 : logic.PlayTime;
}

void BattleUiModel::UseUnitButton(BattleUiButtonModel& button) {
  Lock(button);
  int entity = button.Entity;
  CombatSide side = lookup.Team[entity];
  if (lookup.Match)
    lookup.Match->UseCard(lookup.Stats[entity]->Id, /*isEffect*/ false, /*usePosition*/ false, /*position*/ 0);
  else lookup.Cards->AddTrigger(GetTriggerTime(), entity, side, /*pos*/ 0, /*isEffect*/ false);
  lookup.Animation.StartStateTransition(lookup.GetPlayer(side), AnimationStates::CharacterSummon);
}

void BattleUiModel::UseEffect(BattleUiButtonModel& button, float pos) {
  EarlyChoice = nullptr;
  if (!TryConsumeUse(button)) return;
  Lock(button);
  int entity = button.Entity;
  CombatSide side = lookup.Team[entity];
  const EffectStats& effect = *lookup.EffectStats[entity];
  if (lookup.Match) {
    auto placedUnit = effect.PlacedUnit.lock();
    const std::string& cardId = placedUnit ? placedUnit->Id : effect.Id;
    lookup.Match->UseCard(cardId, /*isEffect*/ !placedUnit, /*usePosition*/ true, pos);
  } else {
    lookup.Cards->AddTrigger(GetTriggerTime(), entity, side, pos, /*isEffect*/ true);
  }
  lookup.Animation.StartStateTransition(lookup.GetPlayer(side), AnimationStates::CharacterCast);
  lookup.Logic->Events.OnSpellCasted(button.ImageName);
}

void BattleUiModel::Lock(BattleUiButtonModel& button) {
  button.Lock = true;
  pendingButtons.push_back(&button);
}

void BattleUiModel::Unlock(BattleUiButtonModel& button) {
  button.Lock = false;
  std::erase(pendingButtons, &button);
}

void BattleUiModel::RejectUse(int buttonEntity) {
  BattleUiButtonModel* button = Find(buttonEntity);
  if (!button || !button->Lock) return;
  Unlock(*button);
  if (HasLimitedUses()) lookup.Stats[buttonEntity]->Count++;
  button->OnChange();
}

void BattleUiModel::RejectOldestUse() {
  if (!pendingButtons.empty()) RejectUse(pendingButtons.front()->Entity);
}

void BattleUiModel::UseUp(int buttonEntity) {
  BattleUiButtonModel* button = Find(buttonEntity);
  if (!button) return;
  Unlock(*button);
  lookup.Charging[buttonEntity].CurrentCharge = 0;
  lookup.Charging.ReduceChargeByAmount(summoner, float(lookup.Stats[buttonEntity]->Cost));
  if (lookup.GlobalParams->RandomDecks) hand.UseUp(*button);
  OnButtonUsed(buttonEntity);
}

}  // namespace App::Battle
