#pragma once

namespace App::Ui::QxArenaDefs {

inline constexpr int SlotsCount = 4;  // So many chests won in the arena can wait at a time.

enum ChestSlotState {
  Locked,
  Unlocking,
  Open,
  LockedForGems,  // Another one is unlocking: this one opens only at once, for gems.
  Empty,
};

}  // namespace App::Ui::QxArenaDefs
