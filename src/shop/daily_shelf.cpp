#include "shop/daily_shelf.h"

#include <algorithm>

#include "data/user.h"
#include "kit/time_utils.h"
#include "net/net_actions.h"
#include "ui/kv_ui_config.h"
#include "ui/text_ext.h"
#include "ui/ui_manager.h"

namespace App::Ui {

void DailyShelf::Load() {
  view = Get<ShopCategoryView>();
  Context->UiManager->OnTimerTick.Add<&DailyShelf::OnTimeTick>(this);
  LanguageChanged("");
  OnTimeTick();
}

void DailyShelf::Refresh() {
  CreateShopItems();
  OnTimeTick();
}

void DailyShelf::LanguageChanged(const std::string&) {
  if (!view) return;
  view->SetTitle(Lib::Ui::Translate("STR_SPECIAL_DEALS"));
  CreateShopItems();
}

void DailyShelf::OnTimeTick() {
  if (!Owner()->IsActive() || view->PnlItemsGrid->ChildCount() == 0 || !canRefresh) return;
  int64_t left = Context->User->Profile.Offers.NextCardOfferRefreshTimestamp / 1000 - TimeUtils::UnixTimeNow();
  LblTimer->SetText(TimeUtils::FormatTime(static_cast<float>(std::max<int64_t>(left, 0))));
  if (left > 0) return;
  canRefresh = false;
  Context->User->Actions->Refresh([self = Ref(this)](const auto&) {
    if (!self) return;
    self->Context->WindowManager->CloseWindow(KvUiConfig::Window::ShopOfferConfirmWindow);  // What it sells is gone.
    self->canRefresh = true;
    self->CreateShopItems();
  });
}

}  // namespace App::Ui
