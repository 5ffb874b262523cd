#pragma once

#include <deque>
#include <string>
#include <vector>

#include "battle/sim/card_hand.h"
#include "battle/sim/component_lookup.h"

namespace App::Battle {

struct PlayerInfo;
class BattleUiModel;

// A summoner's button for playing a card or triggering the skill of the card's units. Check Available before each use.
class BattleUiButtonModel {
public:
  BattleUiButtonModel(BattleUiModel& owner, int entity, BattleUiButtonModel* skill);

  bool Available() const;
  // Returns true if the button will be available within a second at the current recharge speed.
  bool IsAvailableSoon() const;
  float ChargeState() const;  // From 0 to 1, unless TutorialAccess has set another charge.
  // Returns the remaining recharge time at the current speed, in milliseconds of battle time.
  float RemainingRechargeTime() const;
  int RemainingUses() const;  // Negative if unlimited.

  // Uses the card or skill. Takes effect by the end of the next simulation step or, in a match, after the server's
  // response. If the card has to be aimed, it waits for a position first.
  void Use();
  void InternalUse();           // For AIs and other code: like Use, but also raises OnChange to update the screen.
  void InternalUse(float pos);  // With a position in lane units, for cards that have to be aimed.

  const int Entity;
  const int Cost;
  const std::string ImageName;
  const int Stars;
  BattleUiButtonModel* const SkillButtonModel;  // Null if the card's units have no skill.
  bool Lock = false;                            // The card or skill has been used, but hasn't taken effect yet.
  Event<> OnChange;

private:
  BattleUiModel& owner;
};

// A summoner's cards, and all operations on them. Players, scenarios and WeightedAI play cards through this class.
// Energy is deducted when a card takes effect, not when its button is pressed.
class BattleUiModel {
public:
  BattleUiModel(ComponentLookup& lookup, const PlayerInfo& player, int summoner);
  BattleUiModel(const BattleUiModel&) = delete;

  const std::vector<BattleUiButtonModel*>& UnitButtons() const { return cards; }  // In team order.
  BattleUiButtonModel* Find(int buttonEntity);     // Returns a card or skill button, or null.
  BattleUiButtonModel* Find(std::string_view id);  // Finds a button by the ID used in real-time matches.
  const Components::Charging& Energy() const;
  CardButtonSwitcher& Hand() { return hand; }

  void UseUp(int buttonEntity);  // Call this when a card or skill has taken effect.
  // Call this when a use has been rejected. Unlocks the button, and restores the use if the card's uses are limited.
  void RejectUse(int buttonEntity);
  // Call this if the server's response doesn't identify the rejected use. The server responds to uses in order, so the
  // rejected one must be the oldest.
  void RejectOldestUse();
  Event<int> OnButtonUsed;

  // The card that the player chose before it was available, or null. The HUD plays it as soon as possible. Reset when
  // any button is used.
  BattleUiButtonModel* EarlyChoice = nullptr;

private:
  friend class BattleUiButtonModel;
  std::vector<BattleUiButtonModel*> CreateButtons(const PlayerInfo& player);
  bool HasLimitedUses() const;
  bool IsUnitAvailable(int button, float inMilliseconds = 0) const;
  int GetPendingCost() const;
  int GetTriggerTime() const;
  void CastCard(BattleUiButtonModel& button);
  bool TryConsumeUse(BattleUiButtonModel& button);
  void UseUnitButton(BattleUiButtonModel& button);
  void UseEffect(BattleUiButtonModel& button, float pos);
  void Lock(BattleUiButtonModel& button);
  void Unlock(BattleUiButtonModel& button);

  ComponentLookup& lookup;
  const int summoner;
  std::deque<BattleUiButtonModel> buttons;
  const std::vector<BattleUiButtonModel*> cards;
  CardButtonSwitcher hand;
  std::vector<BattleUiButtonModel*> pendingButtons;  // Locked buttons, in the order they were used.
};

}  // namespace App::Battle
