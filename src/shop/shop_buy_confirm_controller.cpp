/*
 * Runs the window that confirms buying a chest with gems. Init looks up the chest scaled for the
 * player and fills in its contents, and SetCost shows the price and runs again when a discount
 * ends. Buy checks the player's gems and sends the request; the response closes the window and
 * opens the chest with the rewards from the server.
 */
#include "shop/shop_buy_confirm_controller.h"

#include "data/user.h"
#include "engine/core/input.h"
#include "net/shop_actions.h"
#include "player/hud_helper.h"
#include "shop/shop_helper.h"
#include "ui/game.h"
#include "ui/text_ext.h"
#include "ui/ui_manager.h"
#include "ui_common/card_memory.h"
#include "ui_common/input_lock.h"
#include "ui_common/text_utils.h"
#include "ui_common/ui_message_box.h"
#include "ui_common/ui_utils.h"
#include "ui_common/window_closer.h"

namespace App::Ui {

void ShopBuyConfirmController::Created() {
  WindowController::Created();
  View->OpenStart.Add(this, [](auto&) {
    UiUtils::AcquireHud();
    Engine::Input.DebounceCostlyTaps();
  });
  View->CloseStart.Add(this, [](auto&) {
    constexpr bool toBaseLayer = false;  // Keeps the HUD in front of windows that are still open.
    UiUtils::ReleaseHud(toBaseLayer);
  });
  BtnBuyByGems->Clicked.Add<&ShopBuyConfirmController::Buy>(this);
  BtnBack->Clicked.Add(this, [this] { Context->WindowManager->CloseWindow(Name()); });
}

void ShopBuyConfirmController::Init(const std::any& param) {
  // Throws std::bad_any_cast if the window is opened with anything but ShopBuyConfirmParams.
  // StoreItem must not be null.
  data = std::any_cast<ShopBuyConfirmParams>(param);
  const Usr::User& player = Player();
  // The contents and price shown belong to the scaled ID, whereas Buy sends the unscaled one from
  // the store item.
  std::string chestId = player.Data.Utils.GetScaledChestId(data.StoreItem->Value, player);
  chest = &player.Data.SlotChests[chestId];
  if (LblName) LblName->SetText(Lib::Ui::Translate(chest->Name));
  auto chestHints = player.Data.Utils.GetChestHints(chestId);
  // Stops at the shorter of the two lists, so a layout may have fewer labels than there are
  // rarities.
  for (size_t i = 0; i < std::min(std::size(Db::Rarities), LblCards.size()); i++) {
    int count = chestHints[std::string(Db::Rarities[i])].Guaranteed;
    LblCards[i]->Owner()->Parent()->SetActive(count > 0);
    LblCards[i]->SetText("x" + std::to_string(count));
  }
  LblCoins->SetText(TextUtils::GetNumberWithSpacing(chest->MinSC));
  LblCoins->Owner()->Parent()->SetActive(chest->MinSC > 0);
  ImgIcon->SetSprite(Context->UiManager->Resources->GetSprite("chests", "battlechest_" + data.IconName));
  // Buy switches this button off, and the window may be opened again.
  BtnBack->SetInteractable(true);
  SetCost();
}

void ShopBuyConfirmController::SetCost() {
  int64_t discountEnd = data.StoreItem->HCDiscountTimestamp;
  bool hasDiscount = ShopHelper::IsDiscountActive(chest->DiscountHC, discountEnd);
  std::string price = TextUtils::GetNumberWithSpacing(chest->PriceHC);
  LblGemsCost->SetText(hasDiscount ? TextUtils::StrikeThrough(price) : price);
  DiscountCntr->Owner()->SetActive(hasDiscount);
  if (!hasDiscount) return;
  // With a price of 300 and a discount of 60, the label shows 300 struck through and the ribbon
  // shows 240.
  int discountPrice = chest->PriceHC - chest->DiscountHC;
  DiscountCntr->Init(discountPrice, /*icon*/ nullptr, discountEnd, [this] { SetCost(); });
}

void ShopBuyConfirmController::Buy() {
  if (data.StoreItem->Type != "Chest") return;  // Nothing else is sold here.
  Db::Cost cost{.Hard = chest->PriceHC - chest->DiscountHC};
  if (!Player().CanPay(cost)) {
    return UiMessageBox::OpenNotEnoughResources(cost, [windows = Context->WindowManager, name = Name()] {
      windows->CloseWindow(name);
      HudHelper::OpenShop("GemsShopCategory");
    });
  }
  // Keeps the player from leaving with this button while the request is on its way.
  BtnBack->SetInteractable(false);
  Data::UserSnapshot::Save();  // Lets the chest window show which cards are new.
  // Captures copies instead of `this`, since the handler closes the window before it uses the
  // icon.
  auto onBought = [windows = Context->WindowManager, name = Name(),
                   icon = data.IconName](const Net::Api::BuyShopChestResponse& response) {
    constexpr bool immediately = true;
    windows->CloseWindow(name, immediately);
    ShopHelper::OpenChest(response.Rewards, icon);
  };
  Player().Actions->Shop->BuyShopChest(data.StoreItem->Value, data.StoreItem->Amount, data.ShopID,
                                       {WithInputLock(onBought), MakeCloseCallback(*this)});
}

}  // namespace App::Ui
