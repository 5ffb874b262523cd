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
  if (OpenningStartTime <= 0 || TotalOpenTime <= 0) return std::max(1, ChestData.OpenNowPrice);
  float left = 1 - float(now - OpenningStartTime) / float(TotalOpenTime);
  return std::max(1, int(std::ceil(std::clamp(left, 0.0f, 1.0f) * float(ChestData.OpenNowPrice))));
}

QxChestSlotData ChestsSlotDataConvertor::Convert(const Usr::Data::ChestSlot& slot) {
  const Db::Data& data = Player().Data;
  const Db::SlotChestDefinition& chest = data.SlotChests[slot.ChestId];
  int64_t now = TimeUtils::UnixTimeNowMilliseconds();
  float boost = Player().Boost(Usr::Data::LiveOpsBooster::BoosterTypes::CHEST_SLOT_COOLDOWN, now);
  std::map<std::string, Db::ChestHint> hints = data.Utils.GetChestHints(slot.ChestId);
  QxChestSlotData shown{.State = static_cast<QxArenaDefs::ChestSlotState>(slot.ChestStatus),
                        .TotalOpenTime = slot.AvailableFrom - slot.UnlockingFrom,
                        .OpenningStartTime = slot.UnlockingFrom,
                        .SlotIndex = slot.SlotId,
                        .ChestId = slot.ChestId,
                        .ChestType = chest.ChestType,
                        .ArenaIndex = slot.FromLeague,
                        .AdWatchesAvailable = slot.AdWatchesAvailable};
  shown.ChestData = {.ChestName = chest.Name,
                     .OpenNowPrice = chest.SpeedUpCostHC,
                     .CoinsMinCount = chest.MinSC,
                     .CoinsMaxCount = chest.MaxSC,
                     .GemsMinCount = chest.MinHC,
                     .GemsMaxCount = chest.MaxHC,
                     .HintCommon = hints["Common"].Guaranteed,
                     .HintRare = hints["Rare"].Guaranteed,
                     .HintEpic = hints["Epic"].Guaranteed,
                     .HintLegendary = hints["Legendary"].Guaranteed,
                     .OpeningDuration = int(double(chest.Hours * Hour) / boost),
                     .AdSpeedUpTime = chest.AdSpeedupTimeM};
  if (shown.State == QxArenaDefs::Unlocking && shown.IsTimeOver(now)) {
    shown.State = QxArenaDefs::Open;
    shown.OpenningStartTime = -1;
  }
  return shown;
}

}  // namespace App::Ui
