/*
 * Shows the season's trophies and gems over artwork that loads in two stages: first the layout,
 * then its banner. A loading indicator stays visible until the last stage that applies has
 * finished, and a failure in either stage closes the window. Init stores the parameters, which the
 * claim button's handler reads later.
 */
#include "arena/trophy_exchange.h"

#include "base/if_alive.h"
#include "inbox/gift_message_window.h"
#include "player/hud_helper.h"
#include "res/async_resource_factory.h"
#include "ui/ui_manager.h"
#include "ui_common/text_utils.h"

namespace App::Ui {

void TrophyExchangeController::Created() {
  WindowController::Created();
  BtnClaim->Clicked.Add(this, [this] {
    auto onClaim = std::exchange(params.OnClaim, nullptr);  // Called for the first tap only.
    if (onClaim) {
      constexpr int step = 0;  // Determines how many gems fly to the counter, whose value rises as they arrive.
      // Comes before onClaim, so that the counter is already under manual control if claiming
      // changes the number of gems.
      HudHelper::EnableManualHcUpdate(params.Gems, step);
      HudHelper::PlayGemsParticles(step, LblGems->Owner()->Position());
      onClaim();
    }
    Close();
  });
}

void TrophyExchangeController::Init(const std::any& param) {
  params = std::any_cast<const TrophyExchangeParams&>(param);
  LblTrophies->SetText("x" + TextUtils::GetNumberWithSpacing(params.Trophies));
  LblGems->SetText("x" + TextUtils::GetNumberWithSpacing(params.Gems));
  NetLoadingGo->SetActive(true);
  Context->AsyncFactory->GetEventInfo("GiftMessage", [self = Ref(this)](const Ref<Engine::Object>& artwork) {
    // The window may be gone by the time the artwork arrives. Nothing else would then take charge
    // of the artwork, so it is destroyed here.
    if (self) self->OnArtworkLoaded(artwork);
    else if (artwork) artwork->Destroy();
  });
}

void TrophyExchangeController::Close() { Context->WindowManager->CloseWindow(Name()); }

void TrophyExchangeController::OnArtworkLoaded(const Ref<Engine::Object>& artwork) {
  if (!artwork) return Close();
  artwork->SetParent(PnlContent, Engine::KeepTransform::Local);
  artwork->SetSiblingIndex(0);
  artwork->GetOrAdd<Engine::Rectangle>()->Fill();
  Ref<GiftMessageData> data = artwork->Get<GiftMessageData>();
  // Artwork without a banner is complete as it is, so only the loading indicator has to go.
  if (!data || !data->ImgBanner) return NetLoadingGo->SetActive(false);
  auto onLoaded = IfAlive(this, [this] { NetLoadingGo->SetActive(false); });
  auto onFailed = IfAlive(this, [this] { Close(); });
  data->ImgBanner->Show("Events", "TrophyExchange.jpg", onLoaded, onFailed);
}

}  // namespace App::Ui
