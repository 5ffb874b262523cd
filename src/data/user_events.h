#pragma once

#include <string>
#include <vector>

#include "base/event.h"

namespace App::Usr {

// Events that are raised when the player's profile changes, so that screens can update themselves.
struct UserEvents {
  // Passes the IDs of the cards that the player has just unlocked or received more copies of.
  Event<const std::vector<std::string>&> OnUnitsAdded;
  Event<const std::string&> OnUnitUpdated;
  Event<const std::string&> OnUnitLeveledUp;
  Event<> OnInboxUpdated;
  Event<int> OnLeveledUp;  // Passes the player's new level.
  Event<> OnCurrencyChanged;
  Event<int> OnXpChanged;
  Event<> OnTrophiesChanged;
  Event<> OnVisualChanged;
  Event<> OnQuestProgressUpdated;
  Event<> OnFreeShopItemClaimed;
  Event<> OnTeamUpdated;
  Event<> OnLiveOpsUpdated;
  Event<> OnVipSubsRefresh;

  void ReleaseAllEvents() { *this = {}; }
};

}  // namespace App::Usr
