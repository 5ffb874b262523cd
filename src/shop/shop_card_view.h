#pragma once

#include <string>

#include "engine/canvas/image.h"
#include "engine/canvas/label.h"
#include "shop/shop_item_data.h"
#include "shop/shop_ribbons.h"
#include "ui/button.h"
#include "ui/controller.h"

namespace App::Ui {

// All that is seen of a card of the shop: the thing, its name, what it costs, and what is special about it today.
class ShopCardView : public Lib::Ui::Component {
public:
  Ref<Lib::Ui::Comp::CButton> BtnBuy;
  Ref<Engine::Label> LblName, LblPrice, LblLocalizePrice, LblCountdown, LblCollected;
  Ref<Engine::Image> ImgIcon, ImgPriceIcon, FrameImg, BackgroundImg;
  Ref<const Engine::Sprite> ImgCoin, ImgGem;
  Ref<Engine::Object> PnlPrice, PnlName, PnlLocked, PnlBonus, PnlDiscount, PnlAd, ImgNew, VipBadge;
  Ref<Engine::Object> RibonBonusPrefab, RibonDiscountPrefab, AdPrefab;
  Ref<Engine::Object> FreeCardHighlight;  // A glow that says: take me. Only cards that can be free have it.
  FIELDS(Required(BtnBuy), LblName, LblPrice, LblLocalizePrice, LblCountdown, LblCollected, ImgIcon, ImgPriceIcon, FrameImg,
         BackgroundImg, ImgCoin, ImgGem, PnlPrice, PnlName, PnlLocked, PnlBonus, PnlDiscount, PnlAd, ImgNew, VipBadge,
         RibonBonusPrefab, RibonDiscountPrefab, AdPrefab)

  using Component::Init;
  virtual void Init(const ShopItemData& data);
  void InitBonus(const ShopItemData& data);
  void SetSingleCost(const ShopItemData& data);  // In coins, else in gems.
  void SetCardType(const std::string& type);     // "coin", "gem", "chest", or how rare a unit is: the colours go by it.
  void SetCardColor(const std::string& type);
  void SetLocked(bool isLocked, const std::string& missionId);
  void SetIsCollected(bool state);  // Grey, until it's there again.
  void ShowWatchAd(bool show);      // It costs a film.
  void SetCountdown(const std::string& text);
  void ShowCountdown(bool state);      // In the place of the price.
  void ShowLocalizedPrice(bool state);
  void HideBottomLine();
  void SetIsNew(bool state);
  void ShowVipBadge(bool state);
  void ShowName(bool state);
  void ShowBonusRibon(bool show);
  void ShowDiscountRibbon(bool show);

  // Made when they are first asked for; none when the template has none.
  Ref<RibbonBonusController> RibbonBonusGo();
  Ref<RibbonDiscountController> RibbonDiscountGo();
  Ref<Engine::Object> AdGo();

  void Reset();

protected:
  void ShowState(const ShopItemData& data);  // What is alike on all cards: the lock and the VIP's badge.
  // The price in one currency. `lowered` is what it costs as long as the offer lasts; 0 for no offer.
  void ShowCost(int price, int lowered, int64_t until, Ref<const Engine::Sprite> icon, std::function<void()> onEnd);
  void SetIconGray(bool gray);

  std::string cardType;

private:
  Ref<RibbonBonusController> ribbonBonus;
  Ref<RibbonDiscountController> ribbonDiscount;
  Ref<Engine::Object> ad;
};

}  // namespace App::Ui
