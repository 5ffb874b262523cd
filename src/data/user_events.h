#pragma once

#include <string>
#include <vector>

#include "base/event.h"

namespace App::Usr {

// What changed about the player. Screens refresh themselves by it.
struct UserEvents {
  Event<const std::vector<std::string>&> OnUnitsAdded;  // The ids of cards that are new or have more copies.
  Event<const std::string&> OnUnitUpdated;
  Event<const std::string&> OnUnitLeveledUp;
  Event<> OnInboxUpdated;
  Event<int> OnLeveledUp;  // The new level of the summoner.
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
