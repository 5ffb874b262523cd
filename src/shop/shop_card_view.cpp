/*
 * Draws a shop card from its ShopItemData: the name, the picture, the frame, and a plate that
 * holds a price, a countdown or the text of a free item. Init draws the card's basic state, and
 * the controller then calls SetIsCollected and ShowWatchAd for free items. Ribbons and the ad
 * button are created when first needed and kept until Reset, which prepares the card for its next
 * use.
 */
#include "shop/shop_card_view.h"

#include <algorithm>

#include "base/text.h"
#include "data/user.h"
#include "engine/core/templates.h"
#include "progress/world_map_utils.h"
#include "res/async_resource_factory.h"
#include "services/ad_controller.h"
#include "shop/shop_helper.h"
#include "ui/game.h"
#include "ui/resource_lists.h"
#include "ui/text_ext.h"
#include "ui/ui_manager.h"
#include "ui_common/text_utils.h"
#include "ui_common/watch_ad_button.h"

namespace App::Ui {

using Lib::Ui::Translate;
using Lib::Ui::UiManager;

// The coin style also serves for localized prices, and the waiting style for countdowns and for
// ads that aren't ready.
constexpr const char* FreePlateStyle = "small_button go";
constexpr const char* CoinPlateStyle = "small_button gold";
constexpr const char* GemPlateStyle = "small_button blue";
constexpr const char* WaitingPlateStyle = "small_button deep";

// Shows the ribbon, creating it if necessary. A ribbon can count down only once, so a card that is reused from the
// object pool needs a new one.
template <class Ribbon>
static Ref<Ribbon> ShowRibbon(Ref<Ribbon>& ribbon, const Ref<Engine::Object>& prefab,
                              const Ref<Engine::Object>& parent) {
  // Without a prefab or a parent the ribbon stays null, so callers check it before use.
  if (!ribbon && prefab && parent) ribbon = Engine::Instantiate(prefab, parent)->Get<Ribbon>();
  if (ribbon) ribbon->Owner()->SetActive(true);
  return ribbon;
}
template <class Ribbon>
static void DestroyRibbon(Ref<Ribbon>& ribbon) {
  if (ribbon) ribbon->Owner()->Destroy();
  ribbon = nullptr;
}

// Some items are periodically free (`IsFreeItem`) and never have a price. `IsFree` is true while such an item is
// available. At other times, the card shows a countdown.
void ShopCardView::Init(const ShopItemData& data) {
  InitBonus(data);
  ShowImage(data);
  SetCardType(data.IsFree ? "go" : Extensions::ToLower(NameOf(data.Type)));
  if (data.IsFree) {
    // There is no countdown now, so its label shows this text instead.
    SetCountdown(Translate(AdHelper::CanShowShopRewardedVideo() ? "STR_EARN" : "STR_FREE"));
    ShowOnPlate(LblCountdown->Owner(), FreePlateStyle);
  } else if (!data.IsFreeItem && !data.Price.empty()) {
    // A localized price takes precedence over coins and gems. A periodically free item that has
    // been taken matches none of these branches; SetIsCollected shows its countdown.
    LblLocalizePrice->SetText(data.Price);
    ShowLocalizedPrice(true);
  } else if (!data.IsFreeItem) {
    ShowCost(data);
  }
  // Comes after the price and the frame, because a locked card overrides both with an empty plate
  // and a grey frame.
  SetLocked(!data.UnlockAt.empty() && !Player().IsMissionFinished(data.UnlockAt), data.UnlockAt);
  ShowVipBadge(data.IsFreeItem && data.Vip);
}

void ShopCardView::InitBonus(const ShopItemData& data) {
  // Creates the ribbon that is initialized below, so it has to come first.
  ShowBonusRibon(!data.Bonus.empty());
  LblName->SetText(data.Bonus.empty() ? data.Name : TextUtils::StrikeThrough(data.Name));
  if (!data.Bonus.empty() && ribbonBonus)
    ribbonBonus->Init(data.Bonus, data.BonusTimestamp, [this, data] { InitBonus(data); });
}

// Names the image object after the sprite, so that the sprite isn't reloaded if the card shows the same item again.
void ShopCardView::ShowImage(const ShopItemData& data) {
  if (ImgIcon->Owner()->Name == data.SpriteIcon && ImgIcon->GetSprite()) return;
  ImgIcon->Owner()->Name = data.SpriteIcon;
  PaintHighlight(Extensions::ToLower(NameOf(data.Type)));
  UiManager& ui = *UiManager::Current();
  // Chest pictures are set at once; the others are requested and arrive through the callback.
  if (data.Type == ItemType::CHEST)
    return ImgIcon->SetSprite(ui.Resources->GetSprite("chests", "battlechest_" + data.SpriteIcon));
  auto showSprite = [image = ImgIcon, name = data.SpriteIcon,
                     placeholder = ui.Context.AsyncFactory->GetPlaceholderIcon()](const auto& sprite) {
    // `sprite` is null if this version of the game lacks the image.
    if (image && image->Owner()->Name == name) image->SetSprite(sprite ? sprite : placeholder);
  };
  ui.Context.AsyncFactory->GetShopItemIcon("Sprites/Shop/" + data.SpriteIcon, showSprite, ImgIcon);
}

// Accepts an item type in lower case or, for card offers, a unit's rarity. A name without an entry
// in TypeDef leaves the colors alone. Inactive images are painted too, since the highlight may be
// switched on later.
void ShopCardView::PaintHighlight(std::string_view type) const {
  auto glow = std::ranges::find(TypeDef, type, &CardGlow::Name);
  if (glow == TypeDef.end() || !FreeCardHighlight) return;
  for (const Ref<Engine::Image>& image : FreeCardHighlight->FindAllInChildren<Engine::Image>(Engine::Include::Inactive))
    image->Color = glow->GlowColor;
}

void ShopCardView::SetCardType(const std::string& type) {
  if (FrameImg) FrameImg->SetStyle("card " + type);
}

// ---------- Price

void ShopCardView::ShowCost(const ShopItemData& data) {
  // Holds a copy of the data, because the ribbon calls it after this method has returned.
  auto onDiscountEnd = [this, data] { ShowCost(data); };
  auto showPrice = [&](int price, int discount, int64_t discountEnd, bool isCoins) {
    // A price of 100 with an active discount of 20 gives 80; 0 means no discount, and then the
    // ribbon is hidden.
    int discountPrice = ShopHelper::IsDiscountActive(discount, discountEnd) ? price - discount : 0;
    ShowCost(price, discountPrice, discountEnd, isCoins, onDiscountEnd);
  };
  // Coins win if both prices are set; if neither reaches 1, the plate stays as it was.
  if (data.SC >= 1) showPrice(data.SC, data.SCDiscount, data.SCDiscountTimestamp, /*isCoins*/ true);
  else if (data.HC >= 1) showPrice(data.HC, data.HCDiscount, data.HCDiscountTimestamp, /*isCoins*/ false);
}

void ShopCardView::ShowCost(int price, int discountPrice, int64_t discountEnd, bool isCoins,
                            std::function<void()> onDiscountEnd) {
  ShowOnPlate(PnlPrice, isCoins ? CoinPlateStyle : GemPlateStyle);
  Ref<const Engine::Sprite> icon = isCoins ? ImgCoin : ImgGem;
  ImgPriceIcon->SetSprite(icon);
  std::string text = TextUtils::GetNumberWithSpacing(price);
  LblPrice->SetText(discountPrice > 0 ? TextUtils::StrikeThrough(text) : text);
  // Must precede the ribbon's Init, since it creates the ribbon if the card has none.
  ShowDiscountRibbon(discountPrice > 0);
  if (discountPrice > 0 && ribbonDiscount)
    ribbonDiscount->Init(discountPrice, icon, discountEnd, std::move(onDiscountEnd));
}

// Shows `content` on the plate and hides the other contents, or hides the plate as a whole if
// `content` is null. Labels missing from the layout are skipped.
void ShopCardView::ShowOnPlate(const Ref<Engine::Object>& content, const char* style) {
  auto ownerOf = [](const Ref<Engine::Label>& label) { return label ? Ref<Engine::Object>(label->Owner()) : nullptr; };
  for (const Ref<Engine::Object>& object : {PnlPrice, ownerOf(LblLocalizePrice), ownerOf(LblCountdown)}) {
    if (object) object->SetActive(object == content);
  }
  Plate->Owner()->SetActive(bool(content));
  if (content) Plate->SetStyle(style);
}

void ShopCardView::SetCountdown(const std::string& text) {
  if (LblCountdown) LblCountdown->SetText(text);
}
// Passing false hides the whole plate, even if it was showing a price.
void ShopCardView::ShowCountdown(bool show) { ShowOnPlate(show ? LblCountdown->Owner() : nullptr, WaitingPlateStyle); }
void ShopCardView::ShowLocalizedPrice(bool show) {
  ShowOnPlate(show ? LblLocalizePrice->Owner() : nullptr, CoinPlateStyle);
}
void ShopCardView::HideBottomLine() { ShowOnPlate(nullptr, WaitingPlateStyle); }

// ---------- States

void ShopCardView::SetIconGray(bool isGray) {
  if (ImgIcon)
    ImgIcon->SetMaterial(isGray ? UiManager::Current()->Resources->GetSharedMaterial("UiGrayscale") : nullptr);
}

void ShopCardView::SetLocked(bool isLocked, const std::string& missionId) {
  if (PnlLocked) PnlLocked->SetActive(isLocked);
  SetIconGray(isLocked);
  // An unlocked card keeps what Init has drawn, with its icon back in color.
  if (!isLocked) return;
  SetCardType("grey");
  ShowBonusRibon(false);
  ShowDiscountRibbon(false);
  HideBottomLine();
  int missionNumber = Map::WorldMapUtils::GetMainMissionAbsoluteOrder(missionId) + 1;  // Players see 1-based numbers.
  LblLocked->SetText(Translate("STR_MISSION") + " " + std::to_string(missionNumber));
}

// Must follow Init: it turns the icon grey for a collected item but doesn't restore the color
// otherwise. SetLocked does that during Init.
void ShopCardView::SetIsCollected(bool isCollected) {
  if (FreeCardHighlight) FreeCardHighlight->SetActive(!isCollected);
  if (isCollected) ShowCountdown(true);
  if (isCollected) SetIconGray(true);
  BtnBuy->SetInteractable(!isCollected);
  if (LblCollected) LblCollected->Owner()->SetActive(isCollected);
}

void ShopCardView::ShowWatchAd(bool show) {
  show = show && AdHelper::CanShowShopRewardedVideo();
  if (!show || !AdPrefab) {
    // Hidden rather than destroyed, so that a later call can show it again.
    if (watchAdButton) watchAdButton->SetActive(false);
    return;
  }
  if (!watchAdButton) watchAdButton = Engine::Instantiate(AdPrefab, PnlAd);
  watchAdButton->SetActive(true);
  Ref<WatchAdButton> button = watchAdButton->Get<WatchAdButton>();
  button->Button = BtnBuy;
  button->OnStateChange = [this](bool isReady) {
    SetIconGray(!isReady);
    Plate->SetStyle(isReady ? FreePlateStyle : WaitingPlateStyle);
  };
  // Captures a raw pointer, so that the button's own callback doesn't hold a reference to the
  // button.
  button->OnNotAvailable = [button = button.Get()] { button->OnStateChange(false); };
  constexpr bool useGrayscale = false;  // OnStateChange turns the card's icon grey instead of the whole button.
  // The callbacks are set first, so that a state reported during this call reaches the card.
  button->Initialize(useGrayscale);
}

void ShopCardView::ShowVipBadge(bool show) {
  if (VipBadge) VipBadge->SetActive(show);
}
void ShopCardView::ShowName(bool show) { LblName->Owner()->SetActive(show); }

void ShopCardView::ShowBonusRibon(bool show) {
  if (show) ShowRibbon(ribbonBonus, RibbonBonusPrefab, PnlBonus);
  else if (ribbonBonus) ribbonBonus->Owner()->SetActive(false);
}
void ShopCardView::ShowDiscountRibbon(bool show) {
  if (show) ShowRibbon(ribbonDiscount, RibbonDiscountPrefab, PnlDiscount);
  else if (ribbonDiscount) ribbonDiscount->Owner()->SetActive(false);
}

void ShopCardView::Reset() {
  BtnBuy->SetInteractable(true);
  // The shelf adds its handler after creating a card, so an old one left here would also run on a
  // tap.
  BtnBuy->Clicked.Clear();
  SetIconGray(false);
  ShowName(true);
  if (FreeCardHighlight) FreeCardHighlight->SetActive(false);
  if (LblCollected) LblCollected->Owner()->SetActive(false);
  DestroyRibbon(ribbonBonus);
  DestroyRibbon(ribbonDiscount);
  if (watchAdButton) watchAdButton->Destroy();
  // Makes ShowWatchAd create a new button the next time.
  watchAdButton = nullptr;
}

}  // namespace App::Ui
