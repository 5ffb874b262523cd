#include "shop/shop_notif_controller.h"

#include "data/user.h"
#include "ui/game.h"
#include "ui/kv_ui_config.h"
#include "ui_common/ui_utils.h"

namespace App::Ui {

using Lib::Ui::Evt::Event;

void ShopNotifController::Started() {
  Ref<Usr::User> player = Game().User;
  if (!player) return Show(0);
  Event::Register<&ShopNotifController::OnEventReceived>(this);
  player->Events.OnFreeShopItemClaimed.Add<&ShopNotifController::Refresh>(this);
  Refresh();
}

void ShopNotifController::Refresh() {
  constexpr int requiredMissions = 2;
  bool isBeginner = Player().GetFinishedMissionCount() < requiredMissions;
  Show(isBeginner ? 0 : UiHelper::ShopFreeItemsReadyCount());
}

// The badge appears when the player has won enough missions, so refresh it after each battle.
void ShopNotifController::OnEventReceived(const Event& event) {
  if (event.Type == Lib::Ui::Evt::Types::SceneLoaded && event.Param == KvUiConfig::Scene::Map) Refresh();
}

}  // namespace App::Ui
