#pragma once

#include <functional>
#include <string>

#include "cards/card_controller.h"
#include "shop/shop_card_controller.h"
#include "ui/window.h"
#include "ui_common/rarity_colors.h"

namespace App::Ui {

struct ShopOfferConfirmParams {
  std::string Name;         // Such as "3x Peasant". Not shown in the window.
  std::string Description;  // The prompt below the card, such as "Buy Peasant?".
  std::string ID;           // The ID of the unit or the free coins.
  int SlotId = 0;           // The index of the offer. For free coins: their amount.
  // `costSC` and `costHC` are the price of the next copy, or 0 for free items.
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
  Ref<RarityColors> Colors;  // Used for the title and the card's background.
  Ref<const Engine::Sprite> ImgCoin, ImgGem;
  Ref<RibbonDiscountController> DiscountCntr;
  Ref<Engine::Object> StarsParticles;
  FIELDS_WITH_BASE(Window, BtnBuy, BtnBack, PnlCard, LblTitle, LblDescription, LblCost, Colors, ImgCostIcon, ImgCoin,
                   ImgGem, DiscountCntr, StarsParticles)

  void SetRarity(const std::string& cardId);  // Sets the title and the colours.
  // Show the price in coins or in gems. `discountPrice` is the reduced price, or 0 if there is no discount.
  void SetSoftCost(int price, int discountPrice, int64_t discountEnd);
  void SetHardCost(int price, int discountPrice, int64_t discountEnd);
  void HighlightCost();

private:
  void SetCost(int price, int discountPrice, int64_t discountEnd, Ref<const Engine::Sprite> icon);
};

// "ShopOfferConfirmWindow": sells one of today's cards. Stays open, so that the player can buy more copies, each at a
// higher price. Also the base class of the window for free items.
class ShopOfferConfirmController : public Lib::Ui::WindowController {
public:
  using WindowController::Init;
  void Init(const std::any& param) override;
  void Created() override;

protected:
  Ref<CardController> CreateUnitCard(const Ref<Engine::Object>& parent);
  void RefreshCard(CardController& card);  // Shows the player's own card, or a new one if they don't own it.
  Usr::Data::CardInfo UnitInfo() const;    // The card data shown by RefreshCard.
  void PlayOnBoughtEffect();               // Shows light rays and stars, and plays a sound.
  void Close();
  bool IsOfferAvailable() const;

  ShopOfferConfirmParams data;
  Ref<ShopOfferConfirmView> offerView;
  Ref<CardController> unitCard;  // The unit's card. If the window shows several copies, the first one.
  Ref<Engine::Object> lightrays;

private:
  // Calculates and shows the price of the next copy, assuming that the player buys `extraCopies` before it. Returns how
  // many copies they will have bought by then.
  int CalculateCosts(int extraCopies);
  void Buy();
  void OnBought();

  Db::Cost cost, discountCost;
  bool hasDiscount = false;
};

}  // namespace App::Ui
