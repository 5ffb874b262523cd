#pragma once

#include <functional>
#include <string>

#include "cards/card_controller.h"
#include "shop/shop_card_controller.h"
#include "ui/window.h"
#include "ui_common/rarity_colors.h"

namespace App::Ui {

struct ShopOfferConfirmParams {
  std::string Name;         // "3x Peasant"
  std::string Description;  // The question below the card.
  std::string ID;           // Of the unit; or of the free coins.
  int SlotId = 0;           // Which offer it is; of free coins how many.
  // The costs are those of the next one.
  std::function<void(const std::string& id, int alreadyBought, int costSC, int costHC)> OnBuyCompleted;
  Ref<ShopCardController> ShopCard;  // The card on the shelf.
};

class ShopOfferConfirmView : public Lib::Ui::Window {
public:
  Ref<Lib::Ui::Comp::CButton> BtnBuy, BtnBack;
  RequiredRef<Engine::Object> PnlCard;
  RequiredRef<Engine::Label> LblTitle;
  Ref<Engine::Label> LblDescription, LblCost;
  Ref<Engine::Image> ImgCostIcon;
  Ref<RarityColors> Colors;  // Of the title, and of what the card lies on.
  Ref<const Engine::Sprite> ImgCoin, ImgGem;
  Ref<RibbonDiscountController> DiscountCntr;
  Ref<Engine::Object> StarsParticles;
  FIELDS_WITH_BASE(Window, BtnBuy, BtnBack, PnlCard, LblTitle, LblDescription, LblCost, Colors, ImgCostIcon, ImgCoin,
                   ImgGem, DiscountCntr, StarsParticles)

  void SetRarity(const std::string& cardId);                // What the window is called, and its colour.
  void SetSoftCost(int price, int lowered, int64_t until);  // 0 for no offer.
  void SetHardCost(int price, int lowered, int64_t until);

private:
  void SetCost(int price, int lowered, int64_t until, Ref<const Engine::Sprite> icon);
};

// The window "ShopOfferConfirmWindow": one of today's cards. It can be bought again and again, each time for more; the
// window stays open meanwhile. The window of free things derives from it.
class ShopOfferConfirmController : public Lib::Ui::WindowController {
public:
  using WindowController::Init;
  void Init(const std::any& param) override;
  void Created() override;

protected:
  Ref<CardController> CreateUnitCard(const Ref<Engine::Object>& parent);
  void RefreshCard(CardController& card);  // The player's own, else a new one.
  Usr::Data::CardInfo UnitInfo() const;    // The same as a record.
  void PlayOnBoughtEffect();               // Light, stars and a sound.
  void Close();
  bool IsOfferAvailable() const;

  ShopOfferConfirmParams data;
  Ref<ShopOfferConfirmView> offerView;
  Ref<CardController> unitCard;  // The first one that was made.
  Ref<Engine::Object> lightrays;

private:
  int CalculateCosts(int more);  // Shows what the next one costs after so many more. Says how many were bought by then.
  void Buy();
  void OnBought();

  Db::Cost cost, discountCost;
  bool hasDiscount = false;
};

}  // namespace App::Ui
