#include "shop/gem_packs_purchaser.h"

#include "common/experimentation.h"
#include "data/user.h"
#include "inbox/message_windows.h"
#include "net/shop_actions.h"
#include "player/hud_helper.h"
#include "res/text_manager.h"
#include "shop/iap_controller.h"
#include "ui/game.h"
#include "ui/kv_ui_config.h"
#include "ui/ui_manager.h"
#include "ui_common/input_lock.h"
#include "ui_common/text_utils.h"
#include "ui_common/ui_message_box.h"

namespace App::Ui::GemPacksPurchaser {

static std::string GetText(std::string_view key) { return Game().TextManager->GetText(key); }

ShopItemData CreateGemShopItemData(const Db::StorePackage& package, const Lib::Iap::IAPProduct* product) {
  auto formatGems = [](int amount) {
    return TextUtils::GetNumberWithSpacing(amount) + " " + GetText("STR_GEMS_UI_CZECH");  // The inline gem icon.
  };
  return {.ID = package.ID,
          .StoreType = package.Type,
          .Type = ItemType::GEM,
          .Name = formatGems(package.GemAmount),
          .SpriteIcon = package.IconName,
          .Price = product ? product->LocalizedPrice : "",
          .Bonus = package.BonusGems < 1 ? "" : formatGems(package.GemAmount + package.BonusGems)};
}

static void OpenThanksWindow(ShopGemsThxData data) {
  Game().WindowManager->OpenWindow(KvUiConfig::Window::ShopGemsThxWindow, std::move(data));
}

void ProcessReward(const std::string& productId, const Db::Reward& reward, std::function<void()> onSeen) {
  const IapController& store = *Game().IapController;
  const Db::StorePackage* package = store.GetStorePackage(productId);
  if (!package) return onSeen();
  if (package->Type == "dungeonTickets") {
    if (reward.Hard < 1) return onSeen();  // Only tickets, which are shown in the event window.
    // The event was already over, so the player received gems instead of tickets.
    return UiMessageBox::OpenMessage(
        "", Game().TextManager->GetText("STR_TICKETS_TOO_LATE", {{"gems", std::to_string(reward.Hard)}}),
        std::move(onSeen));
  }

  bool isSubscription = package->Type == "vip" || package->Type == "monthly";
  // A subscription gives BonusGems immediately, and GemAmount every day.
  int gems = isSubscription ? package->BonusGems : package->GemAmount + package->BonusGems;
  // Higher values make more gems fly. Gem packs are sorted by size, so use the pack's index.
  int particleStep = 0;
  if (package->Type == "vip") particleStep = 2;
  else if (!isSubscription) particleStep = int(package - store.StorePackages().data());
  // The balance already includes the new gems, so start the counter at the previous balance.
  int includedGems = gems;
  int previousBalance = Player().Profile.HardCurrency - includedGems;
  HudHelper::EnableManualHcUpdate(gems, particleStep, includedGems, previousBalance);
  OpenThanksWindow(
      {.Card = isSubscription
                   ? nullptr
                   : std::make_shared<ShopItemData>(CreateGemShopItemData(*package, store.GetProduct(productId))),
       .Description = GetText(isSubscription ? "STR_CONFIRMATION_HC_SUBSCIPTION_BUY" : "STR_CONFIRMATION_HC_BUY"),
       .Title = GetText(package->Type == "vip" ? "STR_VIP_MONTHLY_PACK" : "STR_AWESOME"),
       .Amount = package->GemAmount,
       .Index = particleStep,
       .Bonnus = package->BonusGems,
       .Collect = isSubscription,
       .OnBoughtSuccess = std::move(onSeen)});
}

void CollectSubscription(const Db::StorePackage& subscription, std::function<void()> onCollected) {
  constexpr int particleStep = 0;  // Makes the fewest gems fly.
  HudHelper::EnableManualHcUpdate(subscription.GemAmount, particleStep);
  bool isVip = Player().HasFeature(Experimentation::VipSubscription);
  OpenThanksWindow({.Description = GetText("STR_SUBSCRIPTION_COLLECTED"),
                    .Title = GetText(isVip ? "STR_VIP_MONTHLY_PACK" : "STR_MONTHLY_SUBSCRIPTION"),
                    .Bonnus = subscription.GemAmount,
                    .Collect = true});
  auto onOutdated = [onCollected] {
    Game().WindowManager->CloseWindow(KvUiConfig::Window::ShopGemsThxWindow);  // The server hasn't credited any gems.
    onCollected();
  };
  Player().Actions->Shop->ClaimFreeGems(subscription.Type, IapController::PlatformId,
                                        {WithQuietInputLock(onCollected), onOutdated});
}

}  // namespace App::Ui::GemPacksPurchaser
