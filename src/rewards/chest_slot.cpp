/*
 * Turns a chest slot from the player's profile into the data that the arena shows, and prices an
 * instant opening. Convert joins the slot's saved times with the chest's definition and the
 * current booster. PriceToOpenNow then needs only the result and a time, so it can be asked again
 * while the countdown runs.
 */
#include "rewards/chest_slot.h"

#include <algorithm>
#include <cmath>

#include "base/date.h"
#include "data/chest_records.h"
#include "data/user.h"
#include "ui/game.h"
#include "ui_common/time_utils.h"

namespace App::Ui {

int QxChestSlotData::PriceToOpenNow(int64_t now) const {
  // Without a running countdown, the full price applies, but at least 1 gem.
  if (OpenningStartTime <= 0 || TotalOpenTime <= 0) return std::max(1, ChestData.OpenNowPrice);
  float elapsedShare = float(now - OpenningStartTime) / float(TotalOpenTime);
  // The clamp gives the full price if the clock is before the start, and 1 gem after the end.
  // Example: at a price of 10 with a quarter of the time gone, 0.75 * 10 = 7.5 is rounded up to 8.
  float remainingShare = std::clamp(1 - elapsedShare, 0.0f, 1.0f);
  return std::max(1, int(std::ceil(remainingShare * float(ChestData.OpenNowPrice))));
}

QxChestSlotData ChestsSlotDataConvertor::Convert(const Usr::Data::ChestSlot& slot) {
  const Db::Data& database = Player().Data;
  const Db::SlotChestDefinition& chest = database.SlotChests[slot.ChestId];
  int64_t now = TimeUtils::UnixTimeNowMilliseconds();
  float boost = Player().Boost(Usr::Data::LiveOpsBooster::BoosterTypes::CHEST_SLOT_COOLDOWN, now);
  std::map<std::string, Db::ChestHint> chestHints = database.Utils.GetChestHints(slot.ChestId);
  QxChestSlotData data{.State = static_cast<QxArenaDefs::ChestSlotState>(slot.ChestStatus),
                       .TotalOpenTime = slot.AvailableFrom - slot.UnlockingFrom,
                       .OpenningStartTime = slot.UnlockingFrom,
                       .SlotIndex = slot.SlotId,
                       .ChestId = slot.ChestId,
                       .ChestType = chest.ChestType,
                       .ArenaIndex = slot.FromLeague,
                       .AdWatchesAvailable = slot.AdWatchesAvailable};
  // The booster shortens OpeningDuration: with a factor of 1.5, 3 hours become 2. TotalOpenTime
  // above comes from the profile's times and isn't divided.
  data.ChestData = {.ChestName = chest.Name,
                    .OpenNowPrice = chest.SpeedUpCostHC,
                    .CoinsMinCount = chest.MinSC,
                    .CoinsMaxCount = chest.MaxSC,
                    .GemsMinCount = chest.MinHC,
                    .GemsMaxCount = chest.MaxHC,
                    .HintCommon = chestHints["Common"].Guaranteed,
                    .HintRare = chestHints["Rare"].Guaranteed,
                    .HintEpic = chestHints["Epic"].Guaranteed,
                    .HintLegendary = chestHints["Legendary"].Guaranteed,
                    .OpeningDuration = int(double(chest.Hours * Hour) / boost),
                    .AdSpeedUpTime = chest.AdSpeedupTimeM};
  // In the profile, the state remains Unlocking even after the time is up.
  if (data.State == QxArenaDefs::Unlocking && data.IsTimeOver(now)) {
    data.State = QxArenaDefs::Open;
    // With -1, the controller's Load doesn't start a countdown for this chest.
    data.OpenningStartTime = -1;
  }
  return data;
}

}  // namespace App::Ui
