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
  LanguageChanged("");
  OnTimeTick();
}

int64_t DailyShopPanel::GetNextRefreshTime() const { return Player().Profile.Offers.NextCardOfferRefreshTimestamp; }

void DailyShopPanel::ShowNew() {
  shownRefreshTime = GetNextRefreshTime();
  CreateShopItems();
}

void DailyShopPanel::Refresh() {
  OnTimeTick();  // Comes first, because after ShowNew it couldn't recognise a new day.
  ShowNew();
}

void DailyShopPanel::LanguageChanged(const std::string&) {
  if (!view) return;
  view->SetTitle(Lib::Ui::Translate("STR_SPECIAL_DEALS"));
  ShowNew();
}

// Any response of the server may contain the offers of a new day, even if they haven't been requested. Then the inbox
// is checked too, because it may contain rewards for yesterday's quests or a finished season.
void DailyShopPanel::OnTimeTick() {
  if (!Owner()->IsActive() || view->PnlItemsGrid->ChildCount() == 0 || !canRefresh) return;
  // In milliseconds. The time may vary a little between responses, because it is converted from the server's clock.
  constexpr int64_t tolerance = 60'000;
  if (std::abs(GetNextRefreshTime() - shownRefreshTime) > tolerance) {
    ShowNew();
    Context->UiManager->PopupQueue.AddInboxMessage([inbox = Context->InboxController] { inbox->CheckInbox(); }, 0);
  }
  int64_t left = GetNextRefreshTime() / 1000 - TimeUtils::UnixTimeNow();
  LblTimer->SetText(TimeUtils::FormatTime(float(std::max<int64_t>(left, 0))));
  if (left > 0) return;
  canRefresh = false;
  // The next tick checks whether the day is over for the server, too.
  Player().Actions->Accounts->Refresh(IfAlive(this, [this] { canRefresh = true; }));
}

}  // namespace App::Ui
