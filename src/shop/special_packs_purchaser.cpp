/*
 * Chooses one way to present a purchased pack and starts it. ProcessReward tries a chest first,
 * then summoner gear, and returns after either. Only other rewards reach the flying coins and gems
 * and the optional confirmation message.
 */
#include "shop/special_packs_purchaser.h"

#include "data/chest_records.h"
#include "data/shop_records.h"
#include "data/user.h"
#include "net/account_actions.h"
#include "player/hud_helper.h"
#include "res/text_manager.h"
#include "ui/game.h"
#include "ui/kv_ui_config.h"
#include "ui/ui_manager.h"
#include "ui_common/chest_params.h"
#include "ui_common/input_lock.h"
#include "ui_common/message_windows.h"
#include "ui_common/ui_message_box.h"

namespace App::Ui::SpecialPacksPurchaser {

namespace Window = KvUiConfig::Window;

static void OpenChest(const Db::Reward& reward, const std::string& type, int stars,
                      const Data::UserStatusData& previousStatus) {
  UiMessageBox::OpenNewChestWindow(reward, type, stars, ChestParams{.UserStatusData = previousStatus});
}

// If the reward contains a new figure for the summoner, selects it and opens the player's profile to show it.
static void WearBody(const std::vector<std::string>& gear) {
  // Gear rewards contain only IDs, so the type is looked up in the game data. An ID without a
  // definition doesn't count as a body.
  auto isBody = [&](const std::string& id) {
    auto definition = std::ranges::find(Player().Data.SummonerGear, id, &Db::SummonerGearDefinition::ID);
    return definition != Player().Data.SummonerGear.end() && definition->Type == "bodyId";
  };
  auto body = std::ranges::find_if(gear, isBody);
  if (body == gear.end()) return;
  const Usr::Data::UserProfile& player = Player().Profile;
  // Sends the current name and sprite options along unchanged, so only the body differs. The
  // profile opens once the server has answered.
  Player().Actions->Accounts->UpdateUserAvatar(
      player.Name, player.Customization.SpriteOptions, *body,
      WithInputLock([] { Game().WindowManager->OpenWindow(Window::PlayerProfileWindow); }));
}

void ProcessReward(const Usr::Data::ShopOfferMessage& offer, const Db::Reward& reward,
                   const Data::UserStatusData& previousStatus, bool showConfirmPopUp) {
  const Lib::Ui::UiContext& context = Game();
  if (!reward.HasReward()) return;
  // The order matters: a chest known by its ID keeps its own type and stars, while IsRewardInChest
  // alone falls back to a golden chest with 1 star.
  if (const auto* chest = Player().Data.SlotChests.Find(offer.Chest))
    return OpenChest(reward, chest->ChestType, chest->Stars, previousStatus);
  if (offer.IsRewardInChest()) return OpenChest(reward, "golden", 1, previousStatus);
  if (!reward.SummonerGear.empty()) return WearBody(reward.SummonerGear);

  constexpr int particleStep = 5;
  const Usr::Data::UserProfile& player = Player().Profile;
  if (reward.Hard > 0) {
    // The profile already includes the reward, so subtracting it gives the earlier balance: with
    // 150 gems now and 50 received, the counter is given 100. Coins work the same way below.
    HudHelper::EnableManualHcUpdate(reward.Hard, particleStep, reward.Hard, player.HardCurrency - reward.Hard);
    HudHelper::PlayGemsParticles(particleStep, {});
  }
  if (reward.Soft > 0) {
    HudHelper::EnableManualScUpdate(reward.Soft, particleStep, reward.Soft, player.SoftCurrency - reward.Soft);
    HudHelper::PlayCoinsParticles(particleStep, {});
  }
  if (!showConfirmPopUp) return;
  std::string name = context.TextManager->GetText(offer.LocalizedName);
  MessageParams message{.Message = context.TextManager->GetText("STR_CONFIRMATION_PACK_BUY", {{"packName", name}}),
                        .AcquireHud = reward.Hard > 0 || reward.Soft > 0};
  context.WindowManager->OpenWindow(Window::MessageWindow, message);
}

}  // namespace App::Ui::SpecialPacksPurchaser
