#pragma once

#include <functional>

#include "motion/custom_particle_pool.h"
#include "shop/shop_card_controller.h"
#include "ui/window.h"

namespace App::Ui {

struct CoinsConfirmData {
  std::function<void()> OnBoughtSuccess;
  Ref<ShopCardController> ShopCoinsCard;  // The card on the shelf.
  int Index = 0;                          // The card's index on the shelf. The higher it is, the more coins fly.
};

class ShopCoinsConfirmView : public Lib::Ui::Window {
public:
  RequiredRef<Lib::Ui::Comp::CButton> BtnBack;
  Ref<Lib::Ui::Comp::CButton> BtnBuy;
  RequiredRef<Engine::Object> PnlCardParent;
  RequiredRef<Engine::Label> LblDesc;
  Ref<Engine::Label> LblPrice;
  Ref<RibbonDiscountController> DiscountCntr;
  Ref<Engine::Object> StarsParticles;
  FIELDS_WITH_BASE(Window, BtnBuy, BtnBack, PnlCardParent, LblDesc, LblPrice, DiscountCntr, StarsParticles)

  void SetCost(const ShopItemData& data);
};

// "ShopCoinsConfirmWindow": sells coins for gems. As soon as the player confirms, the coins fly to the coin counter.
// Also the base class for "ShopGemsThxWindow".
class ShopCoinsConfirmController : public Lib::Ui::WindowController {
public:
  Ref<Engine::Object> ShopCardRes;  // The template for the card shown in the window.
  FIELDS_WITH_BASE(WindowController, ShopCardRes)

  using WindowController::Init;
  void Init(const std::any& param) override;
  void Created() override;

protected:
  static constexpr int ParticleOrder = 32200;  // The sorting order of the flying coins or gems, above this window.

  void CreateCoinsCard(const ShopItemData& data);  // The card only shows the item and can't be tapped.
  void PlayOnBoughtEffect();  // Shows light rays, stars and flying coins or gems, and plays a sound.
  virtual void Close();

  Ref<ShopCoinsConfirmView> coinsView;
  Ref<ShopCardController> newCard;
  Ref<Vis::CustomParticlePool> customParticlePool;  // The flying coins or gems.
  Ref<Engine::Object> lightrays;

private:
  void BuyCoins();

  CoinsConfirmData data;
};

}  // namespace App::Ui
