#pragma once

#include "inbox/message_windows.h"
#include "shop/shop_coins_confirm_controller.h"

namespace App::Ui {

// "ShopGemsThxWindow": thanks the player while the new gems fly to the gem counter. Shows the number of gems and the
// gem pack's card. Without a card, for example for a subscription, shows another image instead.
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
