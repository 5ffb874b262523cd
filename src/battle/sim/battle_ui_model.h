#pragma once

#include <deque>
#include <string>
#include <vector>

#include "battle/sim/card_hand.h"
#include "battle/sim/component_lookup.h"

namespace App::Battle {

struct PlayerInfo;
class BattleUiModel;

// One card of a summoner, or the skill of the units made of it. Test Available before each use.
class BattleUiButtonModel {
public:
  BattleUiButtonModel(BattleUiModel& owner, int entity, BattleUiButtonModel* skill);

  bool Available() const;
  float ChargeState() const;  // From 0 to 1.
  int RemainingUses() const;  // Below 0: without end.

  // A unit comes with the next step. What has to be aimed waits for a position first.
  void Use();
  void InternalUse();           // For AIs and the like: the screen hears of it through OnChange.
  void InternalUse(float pos);  // Aimed already, in lane units.

  const int Entity;
  const int Cost;
  const std::string ImageName;
  const int Stars;
  BattleUiButtonModel* const SkillButtonModel;  // Or none.
  bool Lock = false;                            // A use is on its way.
  Event<> OnChange;

private:
  BattleUiModel& owner;
};

// Everything that one summoner can do: the only way into a running battle for screens, AIs and lessons. Energy is paid
// when a use is carried out, not when the button is pressed.
class BattleUiModel {
public:
  BattleUiModel(ComponentLookup& lookup, const PlayerInfo& player, int summoner);
  BattleUiModel(const BattleUiModel&) = delete;

  const std::vector<BattleUiButtonModel*>& UnitButtons() const { return cards; }  // In the order of the team.
  BattleUiButtonModel* Find(int buttonEntity);     // A card or a skill of its units; else none.
  BattleUiButtonModel* Find(std::string_view id);  // The same by the name that a match knows it by.
  const Components::Charging& Energy() const;
  CardButtonSwitcher& Hand() { return hand; }

  void UseUp(int buttonEntity);      // The use was carried out.
  void RejectUse(int buttonEntity);  // It couldn't be: the button is free again, and a limited card has its use back.
  void RejectOldestUse();            // The same when nobody knows which: uses are answered in order.
  Event<int> OnButtonUsed;

private:
  friend class BattleUiButtonModel;
  std::vector<BattleUiButtonModel*> MakeButtons(const PlayerInfo& player);
  bool HasLimitedUses() const;  // Cards can be played only so often.
  bool IsUnitAvailable(int button) const;
  int GetPendingCost() const;
  void CastCard(BattleUiButtonModel& button);
  bool ConsumeUse(BattleUiButtonModel& button);
  void UseUnitButton(BattleUiButtonModel& button);
  void UseEffect(BattleUiButtonModel& button, float pos);
  void Lock(BattleUiButtonModel& button);
  void Unlock(BattleUiButtonModel& button);

  ComponentLookup& lookup;
  const int summoner;
  std::deque<BattleUiButtonModel> buttons;
  const std::vector<BattleUiButtonModel*> cards;
  CardButtonSwitcher hand;
  std::vector<BattleUiButtonModel*> pendingButtons;  // Whose use is on its way, the oldest first.
};

}  // namespace App::Battle
