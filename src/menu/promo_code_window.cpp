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

static const char* GetErrorText(Results result) {
  if (result == Results::UsedUp) return "STR_PROMO_CODE_ALREADY_USED";
  if (result == Results::Expired) return "STR_PROMO_CODE_EXPIRED";
  return "STR_PROMO_CODE_FIAL";
}

void PromoCodeWindowController::SendRequestClick() {
  constexpr bool hasText = false, isSuccess = true;
  ShowResult(hasText, "", isSuccess);  // Hides the result of the previous code.
  Data::UserSnapshot::Save();          // Lets the reward window show which cards are new.
  auto onResponse = [self = Ref(this)](const Net::Api::ConsumePromoCodeResponse& reply) {
    PromoRewardData rewardData{.Reward = reply.Reward.value_or(Db::Reward())};
    if (reply.Result == Results::Valid)
      Game().WindowManager->OpenWindow(KvUiConfig::Window::PromoRewardWindow, rewardData);
    if (self) self->OnRequestResponse(reply);
  };
  // Despite its name, InputAccoundID contains the promo code. The base class uses this text field for a friend's ID.
  Player().Actions->Shop->ConsumePromoCode(InputAccoundID->Value(), WithInputLock(onResponse));
}

void PromoCodeWindowController::OnRequestResponse(const Net::Api::ConsumePromoCodeResponse& reply) {
  bool isValid = reply.Result == Results::Valid;
  if (isValid) InputAccoundID->SetValue("");  // Makes room for another code.
  const char* message = isValid ? "STR_PROMO_CODE_SUCCESS" : GetErrorText(reply.Result);
  ShowResult(/*hasText*/ true, Lib::Ui::Translate(message), isValid);
}

}  // namespace App::Ui
