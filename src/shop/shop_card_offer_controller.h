#pragma once

#include "cards/card_controller.h"
#include "shop/shop_card_controller.h"

namespace App::Ui {

// One of today's card offers: shows the unit's card, with a price that rises with each copy.
class ShopCardOfferView final : public ShopCardView {
public:
  RequiredRef<Engine::Object> CardContainer;
  FIELDS_WITH_BASE(ShopCardView, CardContainer)

  Usr::Data::Offers::CardOfferData Offer;
  int AlreadyBought = 0;

protected:
  void ShowImage(const ShopItemData& data) override;
  void ShowCost(const ShopItemData& data) override;

private:
  Ref<CardController> card;
};

class ShopCardOfferController final : public ShopCardController {
public:
  using ShopCardController::Init;
  void Init(ShopItemData data, const Usr::Data::Offers::CardOfferData& offer, int alreadyBought);
  void Refresh(int alreadyBought);  // Call this after a copy has been bought or claimed.
  using ShopCardController::Refresh;

protected:
  void CheckUserTimedEffects() override;

private:
  ShopCardOfferView& OfferView() const { return static_cast<ShopCardOfferView&>(*View); }
};

}  // namespace App::Ui
