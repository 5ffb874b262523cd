#pragma once

namespace App::Ui::QxArenaDefs {

inline constexpr int SlotsCount = 4;  // The number of slots for arena chests.

enum ChestSlotState {
  Locked,
  Unlocking,
  Open,
  LockedForGems,  // Another chest is already unlocking, so the only option is to open this one instantly, for gems.
  Empty,
};

}  // namespace App::Ui::QxArenaDefs
