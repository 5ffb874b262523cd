#include "shop/daily_shelf.h"

#include <algorithm>
#include <cstdlib>

#include "base/if_there.h"
#include "data/user.h"
#include "inbox/inbox_controller.h"
#include "kit/time_utils.h"
#include "net/account_actions.h"
#include "ui/game.h"
#include "ui/text_ext.h"
#include "ui/ui_manager.h"

namespace App::Ui {

void DailyShelf::Load() {
  view = Get<ShopCategoryView>();
  Context->UiManager->OnTimerTick.Add<&DailyShelf::OnTimeTick>(this);
  LanguageChanged("");
  OnTimeTick();
}

int64_t DailyShelf::NextDay() const { return Player().Profile.Offers.NextCardOfferRefreshTimestamp; }

void DailyShelf::ShowNew() {
  shownUntil = NextDay();
  CreateShopItems();
}

void DailyShelf::Refresh() {
  OnTimeTick();  // Before it looks as if nothing was new.
  ShowNew();
}

void DailyShelf::LanguageChanged(const std::string&) {
  if (!view) return;
  view->SetTitle(Lib::Ui::Translate("STR_SPECIAL_DEALS"));
  ShowNew();
}

// Any answer of the server may bring the new day's things, before anybody has asked for them. What yesterday's quests
// and a season that ended have left comes by mail.
void DailyShelf::OnTimeTick() {
  if (!Owner()->IsActive() || view->PnlItemsGrid->ChildCount() == 0 || !canRefresh) return;
  constexpr int64_t sameDay = 60'000;
  if (std::abs(NextDay() - shownUntil) > sameDay) {
    ShowNew();
    Context->UiManager->Surprises.AddLetter([inbox = Context->InboxController] { inbox->CheckInbox(); }, 0);
  }
  int64_t left = NextDay() / 1000 - TimeUtils::UnixTimeNow();
  LblTimer->SetText(TimeUtils::FormatTime(float(std::max<int64_t>(left, 0))));
  if (left > 0) return;
  canRefresh = false;
  // The second after it shows whether the server's day is over, too.
  Player().Actions->Accounts->Refresh(IfThere(this, [this] { canRefresh = true; }));
}

}  // namespace App::Ui
