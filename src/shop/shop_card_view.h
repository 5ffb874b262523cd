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

// All that is seen of a card of the shop: the thing, its name, what it costs, and what is special about it today. The
// price stands on a plate along the lower edge: green for what is free, gold for coins and money, blue for gems.
class ShopCardView : public Lib::Ui::Component {
public:
  struct CardGlow {
    std::string Name;  // "coin", "gem", "chest"; of a unit's card its rarity.
    Color GlowColor;
    FIELDS(Name, GlowColor)
  };

  RequiredRef<Lib::Ui::Comp::CButton> BtnBuy;
  RequiredRef<Engine::Label> LblName, LblPrice;
  Ref<Engine::Label> LblLocalizePrice, LblCountdown, LblCollected, LblLocked;
  RequiredRef<Engine::Image> Plate;
  Ref<Engine::Image> ImgIcon, FrameImg, ImgPriceIcon;
  Ref<Engine::Object> PnlPrice, PnlBonus, PnlDiscount, PnlAd, PnlLocked, VipBadge;
  Ref<Engine::Object> FreeCardHighlight;  // A glow that says: take me...
  std::vector<CardGlow> TypeDef;          // ... and its colours. Other cards keep the template's.
  Ref<Engine::Object> RibbonBonusPrefab, RibbonDiscountPrefab, AdPrefab;
  Ref<const Engine::Sprite> ImgCoin, ImgGem;
  FIELDS(BtnBuy, LblName, LblPrice, LblLocalizePrice, LblCountdown, LblCollected, LblLocked, ImgIcon, FrameImg, Plate,
         ImgPriceIcon, PnlPrice, PnlBonus, PnlDiscount, PnlAd, PnlLocked, VipBadge, FreeCardHighlight, TypeDef,
         RibbonBonusPrefab, RibbonDiscountPrefab, AdPrefab, ImgCoin, ImgGem)

  using Component::Init;
  virtual void Init(const ShopItemData& data);
  void SetCardType(const std::string& type);  // "coin", "gem", "chest": its colours.
  void SetLocked(bool isLocked, const std::string& missionId);
  void SetIsCollected(bool state);  // Grey, until it's there again.
  void ShowWatchAd(bool show);      // Watching an advertisement pays for it.
  void SetCountdown(const std::string& text);
  void ShowCountdown(bool state);  // In the place of the price.
  void ShowLocalizedPrice(bool state);
  void HideBottomLine();
  void ShowVipBadge(bool state);
  void ShowName(bool state);
  void ShowBonusRibon(bool show);
  void ShowDiscountRibbon(bool show);
  void Reset();

protected:
  virtual void ShowPicture(const ShopItemData& data);
  void PaintHighlight(std::string_view type) const;
  virtual void ShowCost(const ShopItemData& data);  // In coins, else in gems.
  // `lowered` is the price as long as the offer lasts, until a Unix second; 0 for no offer.
  void ShowCost(int price, int lowered, int64_t until, bool isCoins, std::function<void()> onEnd);

private:
  void InitBonus(const ShopItemData& data);
  void SetIconGray(bool gray);
  void ShowOnPlate(const Ref<Engine::Object>& which, const char* style);

  Ref<RibbonBonusController> ribbonBonus;  // Made when there is something to say.
  Ref<RibbonDiscountController> ribbonDiscount;
  Ref<Engine::Object> ad;
};

}  // namespace App::Ui
