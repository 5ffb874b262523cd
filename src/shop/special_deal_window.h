#pragma once

#include "engine/canvas/image.h"
#include "engine/canvas/label.h"
#include "inbox/message_windows.h"
#include "shop/iap_controller.h"
#include "ui/button.h"
#include "ui/window.h"

namespace App::Ui {

// The window "NewShopSpecialDealWindow": a pack that the server offers this player, for coins, gems or money. It closes
// by itself when the offer ends, but not while the player pays.
class ShopSpecialDealController final : public Lib::Ui::WindowController {
public:
  Must<Lib::Ui::Comp::CButton> BtnBuy, BtnRefuse;
  Must<Engine::Label> LblTimer, LblLocalizedPrice, LblInGamePrice;
  Must<Engine::Object> ContentParent;
  Ref<Engine::Object> NetLoading;
  Must<Engine::Image> ImgCostIcon;
  Ref<const Engine::Sprite> ImgCoin, ImgGem;
  FIELDS_AFTER(WindowController, BtnBuy, BtnRefuse, LblTimer, LblLocalizedPrice, LblInGamePrice, ContentParent,
               NetLoading, ImgCostIcon, ImgCoin, ImgGem)

  using WindowController::Init;
  void Init(const std::any& param) override;
  void Created() override;
  void Frame() override;

private:
  static constexpr float StorePatience = 5;  // Seconds.

  void ShowPrice();
  void AskStore();
  void CreateOffer();
  void OnTimeTick();
  void EnableButtons(bool state);
  void IgnoreMistakes();
  void Buy();
  void BuyInGame(const Db::Cost& cost);
  void BuyInStore();
  void OnBought();
  void OnRefuse();
  void Close();
  Json Facts() const;  // For those who count.

  SpecialDealParams params;
  std::optional<Lib::Iap::IAPProduct> product;
  double shownSince = 0;
  bool isOpen = false;
  bool isMistake = false;  // The last tap.
  bool buyInProcess = false;
  bool isAskingStore = false;
};

}  // namespace App::Ui
