#pragma once

#include "inbox/message_windows.h"
#include "shop/shop_coins_confirm_controller.h"

namespace App::Ui {

// "ShopGemsThxWindow": thanks the player while the new gems fly to the gem counter. Shows how many gems there are
// and the gem pack's card, or another image if there is no card, for example for a subscription.
class ShopGemsThxController final : public ShopCoinsConfirmController {
public:
  RequiredRef<Engine::Object> ImgMonthlyIcon;
  Ref<Engine::Object> ImgVipBadge;
  RequiredRef<Engine::Label> LblTitle, LblGemsAmount;
  FIELDS_WITH_BASE(ShopCoinsConfirmController, ImgMonthlyIcon, ImgVipBadge, LblTitle, LblGemsAmount)

  using ShopCoinsConfirmController::Init;
  void Init(const std::any& param) override;
  void Created() override;

private:
  ShopGemsThxData data;
};

}  // namespace App::Ui
