#pragma once

#include "friends/add_friend_controller.h"
#include "net/shop_actions.h"

namespace App::Ui {

// A code from a poster or a friend, turned into a present: "PromoCodeWindow". It stays open for the next one.
class PromoCodeWindowController final : public AddFriendController {
public:
  void SendRequestClick() override;

private:
  void OnRequestResponse(const Net::Api::ConsumePromoCodeResponse& reply);
};

}  // namespace App::Ui
