#include "shop/daily_shop_panel.h"

#include <algorithm>
#include <cstdlib>

#include "base/if_alive.h"
#include "data/user.h"
#include "inbox/inbox_controller.h"
#include "net/account_actions.h"
#include "ui/game.h"
#include "ui/text_ext.h"
#include "ui/ui_manager.h"
#include "ui_common/time_utils.h"

namespace App::Ui {

void DailyShopPanel::Load() {
  view = Get<ShopCategoryView>();
  Context->UiManager->OnTimerTick.Add<&DailyShopPanel::OnTimeTick>(this);
  LanguageChanged("");  // Shows the title and the offers.
  OnTimeTick();
}

int64_t DailyShopPanel::GetNextRefreshTime() const { return Player().Profile.Offers.NextCardOfferRefreshTimestamp; }

void DailyShopPanel::ShowCurrentOffers() {
  shownRefreshTime = GetNextRefreshTime();
  CreateShopItems();
}

void DailyShopPanel::Refresh() {
  OnTimeTick();  // Detects a new day. Must come first, because ShowCurrentOffers updates shownRefreshTime.
  ShowCurrentOffers();
}

void DailyShopPanel::LanguageChanged(const std::string&) {
  if (!view) return;
  view->SetTitle(Lib::Ui::Translate("STR_SPECIAL_DEALS"));
  ShowCurrentOffers();
}

// Updates the countdown and requests new offers when it ends. Any response from the server can contain the new offers.
// When they arrive, shows them and checks the inbox for rewards from yesterday's quests or a season that has ended.
void DailyShopPanel::OnTimeTick() {
  if (!Owner()->IsActive() || view->PnlItemsGrid->ChildCount() == 0 || !canRefresh) return;
  // In milliseconds. The refresh time is converted from the server's clock, so it varies a little between responses.
  constexpr int64_t tolerance = 60'000;
  if (std::abs(GetNextRefreshTime() - shownRefreshTime) > tolerance) {
    ShowCurrentOffers();
    Context->UiManager->PopupQueue.AddInboxMessage([inbox = Context->InboxController] { inbox->CheckInbox(); },
                                                   /*priority*/ 0);
  }
  int64_t secondsLeft = GetNextRefreshTime() / 1000 - TimeUtils::UnixTimeNow();
  LblTimer->SetText(TimeUtils::FormatTime(float(std::max<int64_t>(secondsLeft, 0))));
  if (secondsLeft > 0) return;
  canRefresh = false;
  // If the day isn't over on the server yet, the next tick sends another request.
  Player().Actions->Accounts->Refresh(IfAlive(this, [this] { canRefresh = true; }));
}

}  // namespace App::Ui
