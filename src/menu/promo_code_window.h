#pragma once

#include "net/shop_actions.h"
#include "social/add_friend_controller.h"

namespace App::Ui {

// "PromoCodeWindow": redeems promo codes. Stays open so that the player can enter another one.
class PromoCodeWindowController final : public AddFriendController {
public:
  void SendRequestClick() override;

private:
  void OnRequestResponse(const Net::Api::ConsumePromoCodeResponse& reply);
};

}  // namespace App::Ui
