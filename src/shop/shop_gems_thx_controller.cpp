#include "shop/shop_gems_thx_controller.h"

#include "data/user.h"
#include "engine/core/coroutine.h"
#include "framework/rect_extensions.h"
#include "player/hud_helper.h"
#include "shop/shop_helper.h"
#include "ui/game.h"
#include "ui/ui_manager.h"
#include "ui_common/text_utils.h"

namespace App::Ui {

void ShopGemsThxController::Created() {
  ShopCoinsConfirmController::Created();
  coinsView->OpenFinished.Add(this, [this](auto&) {
    // The gems fly from the card, which has now reached its final position.
    if (customParticlePool) customParticlePool->Owner()->SetPosition(Kelvar::CenterOf(*coinsView->PnlCardParent));
  });
  coinsView->CloseStart.Add(this, [this](auto&) {  // Called no matter how the window is closed.
    if (auto onSeen = std::exchange(data.OnBoughtSuccess, {})) onSeen();
  });
}

void ShopGemsThxController::Init(const std::any& param) {
  data = std::any_cast<ShopGemsThxData>(param);
  LblTitle->SetText(data.Title);
  coinsView->LblDesc->SetText(data.Description);
  ImgMonthlyIcon->SetActive(!data.Card);
  if (ImgVipBadge) ImgVipBadge->SetActive(!data.Card && Player().Profile.Vip);
  // Without a card, for example for a subscription, the player gets only the bonus now. A subscription's `Amount` is
  // credited daily.
  int gems = data.Card ? data.Amount + data.Bonnus : data.Bonnus;
  LblGemsAmount->SetText("x" + TextUtils::GetNumberWithSpacing(gems));
  if (data.Card) CreateCoinsCard(*data.Card);
  else lightrays = ShopHelper::AddCardLightrays(ImgMonthlyIcon->Parent(), /*scale*/ 1);
  // `Collect` makes gems fly even without a card, for example for a subscription.
  if (data.Card || data.Collect) {
    int particleStep = data.Index;  // Determines how many gems fly, not how many the player gets.
    // Start the gem counter if the caller hasn't. The inbox, which opens this window when a subscription has been
    // renewed, can't do so, because it is in a lower layer.
    if (Ref<MainHudController> hud = HudHelper::GetHud(); hud && !hud->IsCountingGems())
      HudHelper::EnableManualHcUpdate(gems, particleStep);
    constexpr Vector3 initialPosition;  // Replaced when the window has opened.
    customParticlePool =
        HudHelper::CreateGemsParticles(particleStep, initialPosition, Engine::SortingLayer::UI_fg, ParticleOrder);
  }

  coinsView->BtnBack->SetInteractable(false);
  constexpr float effectDelay = 0.25f, closeDelay = 0.5f;
  Engine::CallLater(this, effectDelay, [this] { PlayOnBoughtEffect(); });
  Engine::CallLater(this, closeDelay, [this] { coinsView->BtnBack->SetInteractable(true); });
}

}  // namespace App::Ui
