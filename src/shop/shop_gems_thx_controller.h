#pragma once

#include "inbox/message_windows.h"
#include "shop/shop_coins_confirm_controller.h"

namespace App::Ui {

// The window "ShopGemsThxWindow": gems are here, and fly to their counter. It shows the card that was bought, or for
// those who get some every day the VIPs' picture and how many.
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
