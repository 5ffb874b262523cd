#pragma once

#include <functional>

#include "motion/custom_particle_pool.h"
#include "shop/shop_card_controller.h"
#include "ui/window.h"

namespace App::Ui {

// A card of the shop in the middle of the screen, and what happens to it when it's bought.
class ShopCoinsConfirmView : public Lib::Ui::Window {
public:
  Ref<Lib::Ui::Comp::CButton> BtnBuy, BtnBack;
  Ref<Engine::Object> PnlCardParent;
  Ref<Engine::Label> LblDesc, LblPrice;
  Ref<RibbonDiscountController> DiscountCntr;
  Ref<Engine::Object> StarsParticles;
  FIELDS_AFTER(Window, BtnBuy, BtnBack, Required(PnlCardParent), LblDesc, LblPrice, DiscountCntr, StarsParticles)

  void SetCost(const ShopItemData& data);
};

// The window "ShopCoinsConfirmWindow": coins for gems. They fly to their counter as soon as the player says yes.
class ShopCoinsConfirmController : public Lib::Ui::WindowController {
public:
  struct CoinsConfirmData {
    std::function<void()> OnBoughtSuccess;
    Ref<ShopCardController> ShopCoinsCard;
    Ref<Engine::Object> ShopItemRes;  // Its template.
    int Index = 0;                    // Its place on the shelf: the further, the more coins fly.
  };

  using WindowController::Init;
  void Init(const std::any& param) override;
  void Created() override;

protected:
  void CreateCoinsCard(const ShopItemData& data, const Ref<Engine::Object>& cardTemplate);  // A copy that only shows.
  void PlayOnBoughtEffect();  // Light, stars, a sound, and whatever flies.
  virtual void Close();

  Ref<ShopCoinsConfirmView> coinsView;
  Ref<ShopCardController> newCard;
  Ref<Vis::CustomParticlePool> customParticlePool;  // What flies.

private:
  void BuyCoins();

  CoinsConfirmData data;
  Ref<Engine::Object> lightrays, glowEffect;
};

}  // namespace App::Ui
