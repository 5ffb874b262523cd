#pragma once

#include "engine/canvas/image.h"
#include "engine/canvas/label.h"
#include "inbox/message_windows.h"
#include "shop/iap_controller.h"
#include "ui/button.h"
#include "ui/window.h"

namespace App::Ui {

// "NewShopSpecialDealWindow": sells a pack that the server offers this player, for coins, gems or real money. Closes
// when the offer ends, but not while the player is paying.
class ShopSpecialDealController final : public Lib::Ui::WindowController {
public:
  RequiredRef<Lib::Ui::Comp::CButton> BtnBuy, BtnRefuse;
  RequiredRef<Engine::Label> LblTimer, LblLocalizedPrice, LblInGamePrice;
  RequiredRef<Engine::Object> ContentParent;
  Ref<Engine::Object> NetLoading;
  RequiredRef<Engine::Image> ImgCostIcon;
  Ref<const Engine::Sprite> ImgCoin, ImgGem;
  FIELDS_WITH_BASE(WindowController, BtnBuy, BtnRefuse, LblTimer, LblLocalizedPrice, LblInGamePrice, ContentParent,
                   NetLoading, ImgCostIcon, ImgCoin, ImgGem)

  using WindowController::Init;
  void Init(const std::any& param) override;
  void Created() override;
  void Frame() override;

private:
  static constexpr float StoreTimeout = 5;  // In seconds.

  void ShowPrice();
  void RequestProducts();
  void CreateOffer();
  void OnTimeTick();
  void EnableButtons(bool isEnabled);
  void IgnoreAccidentalTaps();
  void Buy();
  void BuyInGame(const Db::Cost& cost);
  void BuyInStore();
  void OnBought();
  void OnRefuse();
  void Close();
  Json GetAnalyticsData() const;

  SpecialDealParams params;
  std::optional<Lib::Iap::IAPProduct> product;
  double shownSince = 0;
  bool isOpen = false;
  bool isAccidentalTap = false;  // True if the last tap was too early to be meant for this window. Buy ignores it.
  bool buyInProcess = false;
  bool isRequestingProducts = false;
};

}  // namespace App::Ui
