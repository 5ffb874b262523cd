/*
 * Bundles the steps that several parts of the shop have in common: creating cards, playing effects
 * on them, and handing out free items and chests. The functions keep no state of their own and
 * work on the objects passed in or on the global player and managers. An effect made by
 * `AddCardLightrays` stays invisible until `Restart` activates it.
 */
#include "shop/shop_helper.h"

#include "common/experimentation.h"
#include "data/user.h"
#include "engine/core/tween.h"
#include "res/resource_manager.h"
#include "services/analytics_manager.h"
#include "ui/game.h"
#include "ui/ui_manager.h"
#include "ui_common/chest_params.h"
#include "ui_common/time_utils.h"
#include "ui_common/ui_message_box.h"

namespace App::Ui::ShopHelper {

using Engine::Object;
using Lib::Res::ResourceManager;

Ref<ShopCardController> CreateCard(const Ref<Object>& cardTemplate, const std::string& name) {
  constexpr bool useObjectPool = true;
  Ref<Object> object = ResourceManager::Current()->Instantiate(cardTemplate, useObjectPool, name);
  object->Name = name;
  Ref<ShopCardController> card = object->Get<ShopCardController>();
  card->InjectUiContext(&Game());
  return card;
}

void TrackShopItemClicked(const ShopCardController& card) {
  const ShopItemData& data = card.Data;
  AnalyticsManager::Instance().TrackShopItemClicked(data.ID, data.Price, data.SC, data.HC, data.IsFree, data.ShopID);
}

bool IsDiscountActive(int discount, int64_t discountEnd) {
  // An end time of 0 means no limit. A discount that ends exactly now is already inactive.
  return discount >= 1 && (discountEnd == 0 || discountEnd > TimeUtils::UnixTimeNow());
}

Ref<Object> AddCardLightrays(const Ref<Object>& parent, float scale) {
  Ref<Object> rays =
      ResourceManager::Current()->Instantiate("Prefabs/Ui/Components/Menu/MainFrame/Components/Shop/ShopCardLightrays");
  rays->SetActive(false);
  rays->SetParent(parent, Engine::KeepTransform::Local);
  // The first sibling is drawn behind the others.
  rays->SetSiblingIndex(0);
  rays->SetLocalScale(scale);
  rays->SetLocalPosition({});
  return rays;
}

void Restart(const Ref<Object>& effect) {
  if (!effect) return;
  // Switching the object off first makes an effect that is already active start from the
  // beginning.
  effect->SetActive(false);
  effect->SetActive(true);
}

void Bump(const Ref<Object>& card) {
  constexpr float largeScale = 1.18f, duration = 0.35f;
  Vector3 normalScale = card->LocalScale();
  Engine::StopTweens(*card);
  // A card with scale 1 jumps to 1.18 and shrinks back within 0.35 seconds. `OutBack` goes
  // slightly past the target before it settles.
  Engine::Animate<Vector3>(card.Get(), normalScale * largeScale, normalScale, duration, [card](Vector3 newScale) {
    card->SetLocalScale(newScale);
  })->With(Engine::Ease::OutBack);
}

void ClaimFreeItem(Ads::AdPlaces place, std::function<void()> claimNow, std::function<void()> offerToDouble) {
  if (!AdHelper::AreShopVideoAdsEnabled()) return claimNow();
  // Without an available video, the player gets the offer right away instead of losing the free
  // item.
  if (!AdHelper::CanShowShopRewardedVideo()) return offerToDouble();
  AdHelper::ShowRewardedVideo(place, std::move(offerToDouble));
}

void OnFreeItemClaimed(const char* action) {
  // Update the card offers and profile first, because `ShopNotifController` recounts the free
  // items on the second event.
  Lib::Ui::Evt::Event{Lib::Ui::Evt::Types::ActionFinished, action}.Send();
  Player().Events.OnFreeShopItemClaimed();
}

void OpenChest(const std::vector<Db::Reward>& rewards, const std::string& chestVisual) {
  Db::Reward total;
  // The chest window takes a single reward, so the list is added up. An empty list gives an empty
  // reward.
  for (const Db::Reward& reward : rewards) total += reward;
  constexpr int chestStars = 0;
  UiMessageBox::OpenNewChestWindow(total, chestVisual, chestStars, ChestParams());
}

}  // namespace App::Ui::ShopHelper
