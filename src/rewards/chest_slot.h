#pragma once

#include <cstdint>
#include <string>

#include "progress/arena_defs.h"

namespace App::Usr::Data {
struct ChestSlot;
}

namespace App::Ui {

// What a type of chest contains and costs.
struct QxChestData {
  std::string ChestName;  // The text key of the chest's name.
  int OpenNowPrice = 0;   // In gems, before the chest starts to unlock.
  int CoinsMinCount = 0;
  int CoinsMaxCount = 0;
  int GemsMinCount = 0;
  int GemsMaxCount = 0;
  int HintCommon = 0;  // The minimum number of cards of each rarity.
  int HintRare = 0;
  int HintEpic = 0;
  int HintLegendary = 0;
  int OpeningDuration = 0;  // In milliseconds.
  int AdSpeedUpTime = 0;    // In minutes. How much an ad shortens the wait.
};

// A chest slot in the arena, and the chest in it.
struct QxChestSlotData {
  QxArenaDefs::ChestSlotState State = QxArenaDefs::Empty;
  int64_t TotalOpenTime = 0;      // In milliseconds.
  int64_t OpenningStartTime = 0;  // When the chest started to unlock, in Unix milliseconds. Can be -1 once it is ready.
  int SlotIndex = 0;              // The server's ID for the slot.
  std::string ChestId;
  std::string ChestType;  // Determines the image.
  int ArenaIndex = 0;     // The 0-based index of the league in which the chest was won.
  int AdWatchesAvailable = 0;
  QxChestData ChestData;

  int PriceToOpenNow(int64_t now) const;  // In gems. Decreases to 1 while the chest unlocks.
  bool IsTimeOver(int64_t now) const { return now - OpenningStartTime > TotalOpenTime; }
};

// Converts a chest slot from the player's profile.
namespace ChestsSlotDataConvertor {
// Throws an Error if the game database doesn't contain the chest.
QxChestSlotData Convert(const Usr::Data::ChestSlot& slot);
}  // namespace ChestsSlotDataConvertor

// The chest slots' interface to the arena section.
class IQxArenaContent {
public:
  virtual bool IsSomeChestUnlocking() const = 0;
  virtual void RefreshLockedChests() = 0;
  virtual void ActivateQuitButton(bool state) = 0;

protected:
  ~IQxArenaContent() = default;
};

}  // namespace App::Ui
