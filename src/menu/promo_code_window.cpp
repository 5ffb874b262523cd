#include "menu/promo_code_window.h"

#include "data/user.h"
#include "inbox/message_windows.h"
#include "net/shop_actions.h"
#include "ui/game.h"
#include "ui/kv_ui_config.h"
#include "ui/text_ext.h"
#include "ui/ui_manager.h"
#include "ui_common/card_memory.h"
#include "ui_common/input_lock.h"

namespace App::Ui {

using Results = Net::Api::ConsumePromoCodeResponse::Results;

void PromoCodeWindowController::SendRequestClick() {
  ShowResult(false, "", true);
  Data::UserSnapshot::Save();
  auto onResponse = [self = Ref(this)](const Net::Api::ConsumePromoCodeResponse& reply) {
    PromoRewardData rewardData{.Reward = reply.Reward.value_or(Db::Reward())};
    if (reply.Result == Results::Valid)
      Game().WindowManager->OpenWindow(KvUiConfig::Window::PromoRewardWindow, rewardData);
    if (self) self->OnRequestResponse(reply);
  };
  Player().Actions->Shop->ConsumePromoCode(InputAccoundID->Value(), WithInputLock(onResponse));
}

void PromoCodeWindowController::OnRequestResponse(const Net::Api::ConsumePromoCodeResponse& reply) {
  using enum Results;
  if (reply.Result == Valid) {
    InputAccoundID->SetValue("");
    return ShowResult(true, Lib::Ui::Translate("STR_PROMO_CODE_SUCCESS"), true);
  }
  const char* reason = reply.Result == UsedUp    ? "STR_PROMO_CODE_ALREADY_USED"
                       : reply.Result == Expired ? "STR_PROMO_CODE_EXPIRED"
                                                 : "STR_PROMO_CODE_FIAL";
  ShowResult(true, Lib::Ui::Translate(reason), false);
}

}  // namespace App::Ui
