/*
 * Keeps a shop card in step with the timed lock that makes a free item unavailable. Refresh looks
 * up the lock, checks its time and then draws the card; after that, the UI timer updates the
 * countdown until the lock runs out and the card becomes free again. Subclasses override
 * CheckUserTimedEffects to recognize free items in their own way. Created must run before Init,
 * because it finds the view.
 */
#include "shop/shop_card_controller.h"

#include <algorithm>

#include "data/globals.h"
#include "data/user.h"
#include "progress/world_map_utils.h"
#include "res/sound_manager.h"
#include "ui/game.h"
#include "ui/text_ext.h"
#include "ui/ui_manager.h"
#include "ui_common/time_utils.h"
#include "ui_common/ui_message_box.h"

namespace App::Ui {

using Lib::Ui::Translate;
using Lib::Ui::UiManager;

void ShopCardController::Created() {
  View = Get<ShopCardView>();
  UiManager::Current()->OnTimerTick.Add<&ShopCardController::OnTimeTick>(this);
}

void ShopCardController::Init(ShopItemData data, const Db::StoreItem* storeItem) {
  Data = std::move(data);
  StoreItem = storeItem;
  // Has to precede Refresh, which gives free items a different button name.
  View->BtnBuy->SetName("ShopItem_" + Data.ID);
  Refresh();
}

void ShopCardController::Refresh() {
  // The lock is looked up before View->Init, because the view draws the card according to
  // Data.IsFree.
  CheckUserTimedEffects();
  OnTimeTick();  // The free item may have become available since the last tick.
  View->Init(Data);
  if (!IsFreeItem) return;
  View->SetIsCollected(!Data.IsFree);  // An item that isn't free now has already been taken.
  View->ShowWatchAd(Data.IsFree);
}

bool ShopCardController::IsLocked() const {
  return !Data.UnlockAt.empty() && !Player().IsMissionFinished(Data.UnlockAt);
}

void ShopCardController::ShowLockedReason() const {
  Game().SoundManager->PlaySfx("LockedTap");
  int mission = Map::WorldMapUtils::GetMainMissionAbsoluteOrder(Data.UnlockAt) + 1;  // Players see 1-based numbers.
  UiMessageBox::OpenMessage(Translate("STR_LOCKED"),
                            Translate("STR_SHOP_UNLOCK_AFTER_MISSION", {{"mission", std::to_string(mission)}}));
}

void ShopCardController::CheckUserTimedEffects() {
  const auto& globals = Player().Data.Globals;
  struct FreeItem {
    std::string_view Id;
    const char* LockType;
  };
  const FreeItem freeItems[] = {{globals.FreeChestId, "FreeChest"},
                                {globals.FreeCoinsId, "FreeSCBundle"},
                                {globals.FreeAndroidGemsId, "FreeHCBundle"},
                                {globals.FreeIOSGemsId, "FreeHCBundle"},
                                {globals.FreeAmazonGemsId, "FreeHCBundle"}};
  const FreeItem* freeItem = std::ranges::find(freeItems, Data.ID, &FreeItem::Id);
  IsFreeItem = freeItem != std::end(freeItems);
  Data.IsFreeItem = IsFreeItem;
  if (!IsFreeItem) return;
  View->BtnBuy->SetName(Data.ID);  // The tutorial finds the free items by this name.
  UpdateLock(freeItem->LockType);
}

// Copies the lock, so the card doesn't depend on the profile's list afterwards. An expired lock
// still counts here; OnTimeTick is what ends it.
void ShopCardController::UpdateLock(std::string_view lockType) {
  const auto& locks = Player().Profile.TimedLocks;
  auto lock = std::ranges::find(locks, lockType, &Usr::Data::TimedUserEffect::EffectType);
  TimeUserEffect = lock == locks.end() ? std::nullopt : std::optional(*lock);
  Data.IsFree = !TimeUserEffect;
}

void ShopCardController::OnTimeTick() {
  if (!TimeUserEffect) return;
  // Drops fractions of a second: 61,500 ms gives 61, and 900 ms gives 0, which already counts as
  // the end.
  int64_t secondsLeft = (TimeUserEffect->LastsUntil - TimeUtils::UnixTimeNowMilliseconds()) / 1000;
  View->SetCountdown(TimeUtils::FormatTime(float(std::max<int64_t>(secondsLeft, 0))));
  if (secondsLeft > 0) return;
  // Both fields change before the view is redrawn, so that it shows the item as free and the next
  // tick stops at the top.
  Data.IsFree = true;
  TimeUserEffect.reset();
  OnTimeEffectEnds();
}

// Draws the card without calling Refresh, which would find an expired lock that is still in the
// profile, end it and come back here again and again.
void ShopCardController::OnTimeEffectEnds() {
  View->Init(Data);
  View->SetIsCollected(false);
  View->ShowWatchAd(true);
}

void ShopCardController::Reset() {
  TimeUserEffect.reset();
  View->Reset();
}

}  // namespace App::Ui
