/*
 * Shows an amount or a reduced price on a ribbon and counts down to the end of that offer. Both
 * Init methods fill in their own labels, then hand the end time and callback to CountDownTo, which
 * draws the first value at once. After that, the timer tick subscribed in Created redraws it.
 */
#include "shop/shop_ribbons.h"

#include "ui/ui_manager.h"
#include "ui_common/text_utils.h"
#include "ui_common/time_utils.h"

namespace App::Ui {

void OfferRibbon::Created() { Lib::Ui::UiManager::Current()->OnTimerTick.Add<&OfferRibbon::OnTimeTick>(this); }

void OfferRibbon::CountDownTo(int64_t until, std::function<void()> onEnd) {
  timeStamp = until;
  onDiscountEnd = std::move(onEnd);
  if (PnlTime) PnlTime->SetActive(until > 0);
  OnTimeTick();
}

void OfferRibbon::OnTimeTick() {
  // With an `until` of 0, or without LblTime, this returns before `onEnd` can run. An inactive
  // ribbon skips its ticks too, so its end is noticed on a later tick.
  if (!Owner()->IsActive() || timeStamp <= 0 || !LblTime || !canRefresh) return;
  int64_t secondsLeft = timeStamp - TimeUtils::UnixTimeNow();
  // A tick 3 seconds late gives -3, which is shown as 0.
  LblTime->SetText(TimeUtils::FormatTime(float(std::max<int64_t>(secondsLeft, 0))));
  if (secondsLeft > 0) return;
  canRefresh = false;                       // Set this first, because `onEnd` may show the same offer again.
  if (auto onEnd = onDiscountEnd) onEnd();  // A copy, because the call may replace `onDiscountEnd`.
}

void RibbonBonusController::Init(const std::string& bonus, int64_t until, std::function<void()> onEnd) {
  LblBonus->SetText(bonus);
  CountDownTo(until, std::move(onEnd));
}

void RibbonDiscountController::Init(int price, Ref<const Engine::Sprite> icon, int64_t until,
                                    std::function<void()> onEnd) {
  LblPrice->SetText(TextUtils::GetNumberWithSpacing(price));
  if (ImgIcon) ImgIcon->Owner()->SetActive(bool(icon));
  if (ImgIcon && icon) ImgIcon->SetSprite(icon);
  CountDownTo(until, std::move(onEnd));
}

}  // namespace App::Ui
