/*
 * Fills one shelf of the shop with cards and handles the taps on them. Load makes cards from the
 * store items listed under ShopId, and CreateItemData works out what they show from the store
 * item, the chest definitions and the player's VIP state; Refresh repeats that step for the
 * existing cards. A tap goes to Buy, which either claims the free item or opens a confirmation
 * window. Cards keep a pointer to their store item, which later refreshes and claims read, so the
 * store list must stay in place while they exist.
 */
#include "shop/shop_category_controller.h"

#include <algorithm>

#include "common/experimentation.h"
#include "data/globals.h"
#include "data/user.h"
#include "engine/core/world.h"
#include "net/shop_actions.h"
#include "player/hud_helper.h"
#include "shop/shop_buy_confirm_controller.h"
#include "shop/shop_coins_confirm_controller.h"
#include "shop/shop_content_controller.h"
#include "shop/shop_helper.h"
#include "shop/shop_offer_confirm_controller.h"
#include "ui/game.h"
#include "ui/kv_ui_config.h"
#include "ui/text_ext.h"
#include "ui/ui_manager.h"
#include "ui_common/card_memory.h"
#include "ui_common/input_lock.h"
#include "ui_common/text_utils.h"
#include "ui_common/ui_message_box.h"

namespace App::Ui {

using Lib::Ui::Translate;
namespace Window = KvUiConfig::Window;

void ShopCategoryController::Load() {
  view = Get<ShopCategoryView>();
  ShowTitle();
  view->ShowInfo(ShopId == "ChestShop" && UiMessageBox::HasChestsDropChances());
  for (const Db::StoreItem& item : Player().Data.StoreItems[ShopId]) {
    // CreateItemData dereferences the chest it looks up, so items without one must be skipped
    // first.
    if (!CheckItemExists(item)) continue;
    Ref<ShopCardController> card = items.emplace_back(ShopHelper::CreateCard(Shop->ShopCardRes, item.Value));
    card->Init(CreateItemData(item), &item);
    card->View->BtnBuy->Clicked.Add(this, [this, card] { Buy(*card); });
  }
  // Cards with the same Order keep their sequence from the database: orders 2, 1, 2 put the second
  // card first, followed by the first and the third. Sorting comes before AddShopCard, so a card's
  // index in `items` matches the sequence in which the view received the cards.
  std::ranges::stable_sort(items, {}, [](const auto& card) { return card->Data.Order; });
  for (const Ref<ShopCardController>& card : items) view->AddShopCard(*card);
}

void ShopCategoryController::ShowTitle() {
  view->SetTitle(Translate(ShopId == "CoinShop" ? "STR_SHOP_NAME_COINSHOP" : "STR_SHOP_NAME_GENERALSHOP"));
}

const Db::SlotChestDefinition* ShopCategoryController::FindChest(const std::string& baseId) const {
  const Usr::User& player = Player();
  // The variant is looked up anew on each call, so Refresh can pick up another chest after the
  // player has progressed.
  return player.Data.SlotChests.Find(player.Data.Utils.GetScaledChestId(baseId, player));
}

// Returns false and reports a problem if the item is a chest that isn't in the game database.
bool ShopCategoryController::CheckItemExists(const Db::StoreItem& item) const {
  // Coin items have no chest definition to look up, so they pass without a check. Any other ShopId
  // is treated as a list of chests.
  bool sellsChests = ShopId != "CoinShop";
  if (!sellsChests || FindChest(item.Value)) return true;
  Engine::World::Current().ReportProblem(
      "The list \"" + ShopId + "\" of the shop has a chest that isn't in the game database: \"" + item.Value + "\"");
  return false;
}

// For chests, CheckItemExists must have returned true for the item. Coin items return early and
// keep the default Type, and Buy tells the two kinds apart by comparing Type with CHEST.
ShopItemData ShopCategoryController::CreateItemData(const Db::StoreItem& item) const {
  const Usr::User& player = Player();
  bool isVip = player.Profile.Vip;
  ShopItemData data{.ID = item.Value,
                    .ShopID = ShopId,
                    .UnlockAt = item.Unlock,
                    .BonusTimestamp = item.BonusTimestamp,
                    .Order = item.Order,
                    .HCDiscountTimestamp = item.HCDiscountTimestamp,
                    .SCDiscountTimestamp = item.SCDiscountTimestamp,
                    .Vip = isVip};
  if (ShopId == "CoinShop") {
    int vipFactor = isVip && item.Value == player.Data.Globals.FreeCoinsId ? 2 : 1;  // VIPs get twice the free coins.
    auto formatCoins = [](int amount) {
      return TextUtils::GetNumberWithSpacing(amount) + " " + Translate("STR_COINS_UI_CZECH");  // The inline coin icon.
    };
    data.Name = formatCoins(item.Amount * vipFactor);
    // Bonus is the total, not the extra: an amount of 500 with a bonus of 50 gives the name 500
    // and the bonus 550. Without a bonus it stays empty, which makes the coin window fall back to
    // Name.
    if (item.Bonus >= 1) data.Bonus = formatCoins((item.Amount + item.Bonus) * vipFactor);
    data.SpriteIcon = item.IconName;
    data.HC = item.HC;
    data.SC = item.SC;
    data.HCDiscount = item.HCDiscount;
    data.SCDiscount = item.SCDiscount;
    return data;
  }
  const Db::SlotChestDefinition& chest = *FindChest(item.Value);
  // This is a pointer because the lookup may find no VIP chest. VIPs then see the regular icon.
  const Db::SlotChestDefinition* vipChest = FindChest(item.VipValue);
  data.Type = ItemType::CHEST;
  data.Name = Translate(chest.Name);
  bool usesVipChest = isVip && vipChest && item.Value == player.Data.Globals.FreeChestId;  // VIPs get a better chest.
  // Only the icon comes from the VIP chest; the name and prices stay those of the regular one.
  // SendFreeChestAction later passes this icon on to OpenChest.
  data.SpriteIcon = usesVipChest ? vipChest->ChestType : chest.ChestType;
  data.HC = chest.PriceHC;
  data.SC = chest.PriceSC;
  data.HCDiscount = chest.DiscountHC;
  data.SCDiscount = chest.DiscountSC;
  return data;
}

// Updates all cards, because the chest variants or the player's VIP benefits may have changed.
void ShopCategoryController::Refresh() {
  // Keeps the card objects and their order from Load. A card whose chest can no longer be found is
  // left with its old data.
  for (const Ref<ShopCardController>& card : items) {
    if (!CheckItemExists(*card->StoreItem)) continue;
    card->Data = CreateItemData(*card->StoreItem);
    card->Refresh();
  }
}

void ShopCategoryController::OnSubscriptionPurchase() {
  if (Player().HasFeature(Experimentation::VipSubscription)) Refresh();
}

void ShopCategoryController::LanguageChanged(const std::string&) {
  // Before Load there is no view and there are no cards, so nothing needs a new translation yet.
  if (!view) return;
  ShowTitle();
  Refresh();
}

void ShopCategoryController::Destroyed() {
  for (const Ref<ShopCardController>& card : items) {
    if (card) card->Destroy();
  }
}

// ---------- Buying

void ShopCategoryController::Buy(ShopCardController& card) {
  // A tap on a locked card only shows the reason: it isn't tracked as a click and can't reach a
  // claim or a window.
  if (card.IsLocked()) return card.ShowLockedReason();
  ShopHelper::TrackShopItemClicked(card);
  const Db::Globals& globals = Player().Data.Globals;
  bool isChest = card.Data.Type == ItemType::CHEST;
  // The free item is recognised by its ID, not by its price. While it can't be claimed, a tap does
  // nothing, so it never falls through to a purchase window.
  bool isFreeItem = card.Data.ID == (isChest ? globals.FreeChestId : globals.FreeCoinsId);
  if (isFreeItem) {
    if (!card.Data.IsFree) return;
    if (isChest) ClaimChest(card);
    else ClaimCoins(card);
    return;
  }
  if (isChest) {
    ShopBuyConfirmParams params{.StoreItem = card.StoreItem, .IconName = card.Data.SpriteIcon, .ShopID = ShopId};
    Context->WindowManager->OpenWindow(Window::ShopBuyConfirmWindow, params);
    return;
  }
  // `items` is sorted, so the third card on the shelf gets 2. The coin window uses this to choose
  // how many coins fly.
  auto index = int(std::ranges::find(items, Ref(&card)) - items.begin());
  // Captures the shop rather than this shelf, so the callback doesn't need the shelf to exist.
  // OnCoinsBought also completes a pending NotEnoughResFlow for the coin category.
  auto onBought = [shop = Shop] {
    if (shop) shop->OnCoinsBought();
  };
  CoinsConfirmData params{.OnBoughtSuccess = onBought, .ShopCoinsCard = &card, .Index = index};
  Context->WindowManager->OpenWindow(Window::ShopCoinsConfirmWindow, params);
}

void ShopCategoryController::ClaimChest(ShopCardController& card) {
  // The claim may run only after the video, when the shelf may be gone, hence IfAlive. If no video
  // can be shown, the chest is claimed at once.
  auto claim = IfAlive(this, [this, card = Ref(&card)] { SendFreeChestAction(*card); });
  if (AdHelper::CanShowShopRewardedVideo()) AdHelper::ShowRewardedVideo(Ads::AdPlaces::RV_ShopFreeChest, claim);
  else claim();
}

void ShopCategoryController::SendFreeChestAction(ShopCardController& card) {
  Data::UserSnapshot::Save();  // Lets the chest window show which cards are new.
  // The icon is copied now because the card may be gone when the response arrives. The chest is
  // still opened then; only the card's refresh is skipped.
  auto onClaimed = [card = Ref(&card), icon = card.Data.SpriteIcon](const Net::Api::BuyShopChestResponse& response) {
    ShopHelper::OnFreeItemClaimed("FreeChestCollected");
    ShopHelper::OpenChest(response.Rewards, icon);
    if (card) card->Refresh();
  };
  auto onOutdated = IfAlive(&card, [&card] { card.Refresh(); });  // Called if the chest is no longer available.
  Player().Actions->Shop->BuyShopChest(card.StoreItem->Value, card.StoreItem->Amount, ShopId,
                                       {WithInputLock(onClaimed), onOutdated});
}

// Gives the player free coins. Players who can watch ads in the shop are offered twice the amount for watching one.
void ShopCategoryController::ClaimCoins(ShopCardController& card) {
  auto claimNow = [this, &card] { SendFreeCoinsAction(card); };
  auto offerToDoubleCoins = IfAlive(this, [this, card = Ref(&card)] {
    // Ignores whatever the window passes, because the card is all that OnFreeCoinsClaimed needs.
    auto onClaimed = [card](const auto&...) { OnFreeCoinsClaimed(card); };
    ShopOfferConfirmParams params{
        .Name = card->Data.Name,
        .Description = Translate("STR_SHOP_AD_OFFER_DESC"),
        .ID = card->Data.ID,
        .SlotId = card->StoreItem->Amount,  // The server identifies free coins by their amount.
        .OnBuyCompleted = onClaimed,
        .ShopCard = card};
    Context->WindowManager->OpenWindow(Window::ShopWatchAdWindow, params);
  });
  ShopHelper::ClaimFreeItem(Ads::AdPlaces::RV_ShopFreeCoins, claimNow, offerToDoubleCoins);
}

void ShopCategoryController::SendFreeCoinsAction(ShopCardController& card) {
  const Db::StoreItem& item = *card.StoreItem;
  constexpr int particleStep = 0;  // Makes the fewest coins fly.
  // Buy lets only the free coins get here, so unlike in CreateItemData the VIP factor needs no ID
  // check. An amount of 100 with a bonus of 20 counts as 240 for a VIP.
  int vipFactor = Player().Profile.Vip ? 2 : 1;
  HudHelper::EnableManualScUpdate((item.Amount + item.Bonus) * vipFactor, particleStep);
  auto onClaimed = [card = Ref(&card)] {
    OnFreeCoinsClaimed(card);
    // The coins start from the card's position, so they are skipped if the card is gone.
    if (card) HudHelper::PlayCoinsParticles(particleStep, card->Owner()->Position());
  };
  Player().Actions->Shop->BuyCoins(item.Amount, WithInputLock(onClaimed));
}

// Both ways of claiming end here, with or without an ad. The card may be gone by then, so an empty
// Ref is accepted and OnFreeItemClaimed still runs.
void ShopCategoryController::OnFreeCoinsClaimed(const Ref<ShopCardController>& card) {
  if (card) card->Refresh();
  ShopHelper::OnFreeItemClaimed("FreeCoinsCollected");
}

}  // namespace App::Ui
