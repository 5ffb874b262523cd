#pragma once

#include <cstdint>
#include <string>

#include "progress/arena_defs.h"

namespace App::Usr::Data {
struct ChestSlot;
}

namespace App::Ui {

// What a kind of chest holds and costs.
struct QxChestData {
  std::string ChestName;  // Its text's key.
  int OpenNowPrice = 0;   // Gems, while its unlocking hasn't started.
  int CoinsMinCount = 0;
  int CoinsMaxCount = 0;
  int GemsMinCount = 0;
  int GemsMaxCount = 0;
  int HintCommon = 0;  // So many cards of each kind at least.
  int HintRare = 0;
  int HintEpic = 0;
  int HintLegendary = 0;
  int OpeningDuration = 0;  // Milliseconds.
  int AdSpeedUpTime = 0;    // Minutes that a watched advertisement takes off.
};

// A chest that waits in the arena, or its empty place.
struct QxChestSlotData {
  QxArenaDefs::ChestSlotState State = QxArenaDefs::Empty;
  int64_t TotalOpenTime = 0;      // Milliseconds.
  int64_t OpenningStartTime = 0;  // When it began to unlock, in Unix milliseconds; -1 when the time has run out.
  int SlotIndex = 0;              // As the server counts it.
  std::string ChestId;
  std::string ChestType;  // Picks its picture.
  int ArenaIndex = 0;     // The league in which it was won, from 0.
  int AdWatchesAvailable = 0;
  QxChestData ChestData;

  int PriceToOpenNow(int64_t now) const;  // In gems: less the longer it unlocks, and 1 at the very end.
  bool IsTimeOver(int64_t now) const { return now - OpenningStartTime > TotalOpenTime; }
};

// What the player's profile says about a chest, as its slot shows it.
namespace ChestsSlotDataConvertor {
QxChestSlotData Convert(const Usr::Data::ChestSlot& slot);  // An Error for a chest that the game database doesn't know.
}

// The arena's tab, as the chests that lie on it need it.
class IQxArenaContent {
public:
  virtual bool IsSomeChestUnlocking() const = 0;
  virtual void RefreshLockedChests() = 0;
  virtual void ActivateQuitButton(bool state) = 0;

protected:
  ~IQxArenaContent() = default;
};

}  // namespace App::Ui
