#pragma once

namespace App::Ui::QxArenaDefs {

inline constexpr int SlotsCount = 4;  // The number of slots for chests from the arena.

enum ChestSlotState {
  Locked,
  Unlocking,
  Open,
  LockedForGems,  // Another chest is already unlocking, so this one can only be opened immediately, for gems.
  Empty,
};

}  // namespace App::Ui::QxArenaDefs
