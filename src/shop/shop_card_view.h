#pragma once

#include <functional>
#include <string>
#include <string_view>
#include <vector>

#include "engine/canvas/image.h"
#include "engine/canvas/label.h"
#include "shop/shop_item_data.h"
#include "shop/shop_ribbons.h"
#include "ui/button.h"
#include "ui/controller.h"

namespace App::Ui {

// The visible part of a card in the shop: the item, its name, its price and its current discounts. The price is on a
// plate at the bottom: green for free items, gold for coins and real money, blue for gems.
class ShopCardView : public Lib::Ui::Component {
public:
  struct CardGlow {
    std::string Name;  // "coin", "gem", "chest", or the rarity of a unit's card.
    Color GlowColor;
    FIELDS(Name, GlowColor)
  };

  RequiredRef<Lib::Ui::Comp::CButton> BtnBuy;
  RequiredRef<Engine::Label> LblName, LblPrice;
  Ref<Engine::Label> LblLocalizePrice, LblCountdown, LblCollected, LblLocked;
  RequiredRef<Engine::Image> Plate;
  Ref<Engine::Image> ImgIcon, FrameImg, ImgPriceIcon;
  Ref<Engine::Object> PnlPrice, PnlBonus, PnlDiscount, PnlAd, PnlLocked, VipBadge;
  Ref<Engine::Object> FreeCardHighlight;  // A glow that marks free items.
  std::vector<CardGlow> TypeDef;          // Glow colours for some item types. The others keep the template's colours.
  Ref<Engine::Object> RibbonBonusPrefab, RibbonDiscountPrefab, AdPrefab;
  Ref<const Engine::Sprite> ImgCoin, ImgGem;
  FIELDS(BtnBuy, LblName, LblPrice, LblLocalizePrice, LblCountdown, LblCollected, LblLocked, ImgIcon, FrameImg, Plate,
         ImgPriceIcon, PnlPrice, PnlBonus, PnlDiscount, PnlAd, PnlLocked, VipBadge, FreeCardHighlight, TypeDef,
         RibbonBonusPrefab, RibbonDiscountPrefab, AdPrefab, ImgCoin, ImgGem)

  using Component::Init;
  virtual void Init(const ShopItemData& data);
  void SetCardType(const std::string& type);  // Sets the frame's colours. `type` is, for example, "coin" or "chest".
  void SetLocked(bool isLocked, const std::string& missionId);
  void SetIsCollected(bool isCollected);  // A collected item is grey until it is available again.
  void ShowWatchAd(bool show);            // Shows that the item requires watching an ad.
  void SetCountdown(const std::string& text);
  void ShowCountdown(bool show);  // Shows a countdown instead of the price.
  void ShowLocalizedPrice(bool show);
  void HideBottomLine();
  void ShowVipBadge(bool show);
  void ShowName(bool show);
  void ShowBonusRibon(bool show);
  void ShowDiscountRibbon(bool show);
  void Reset();

protected:
  virtual void ShowImage(const ShopItemData& data);
  void PaintHighlight(std::string_view type) const;
  virtual void ShowCost(const ShopItemData& data);  // Shows the price in coins or gems.
  // `discountPrice` is the reduced price, or 0 if there is no discount. `discountEnd` is in Unix seconds.
  void ShowCost(int price, int discountPrice, int64_t discountEnd, bool isCoins, std::function<void()> onDiscountEnd);

private:
  void InitBonus(const ShopItemData& data);
  void SetIconGray(bool isGray);
  void ShowOnPlate(const Ref<Engine::Object>& content, const char* style);

  Ref<RibbonBonusController> ribbonBonus;  // Both ribbons are created lazily.
  Ref<RibbonDiscountController> ribbonDiscount;
  Ref<Engine::Object> watchAdButton;
};

}  // namespace App::Ui
