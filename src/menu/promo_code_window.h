#pragma once

#include "net/shop_actions.h"
#include "social/add_friend_controller.h"

namespace App::Ui {

// A code from a poster or a friend, turned into a present: "PromoCodeWindow". It stays open for the next one.
class PromoCodeWindowController final : public AddFriendController {
public:
  void SendRequestClick() override;

private:
  void OnRequestResponse(const Net::Api::ConsumePromoCodeResponse& reply);
};

}  // namespace App::Ui
