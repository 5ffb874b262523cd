/*
 * Opens the ad network's offer wall from a button and hands out the gems earned there. The button
 * follows the wall's loaded and visible signals while it is enabled and shows the result in a
 * configurable way. Independently of the button, a listener waits for the wall to close, asks the
 * server for the earned amount, queues a popup and acknowledges the gems through that popup's
 * callback.
 */
#include "shop/offer_wall.h"

#include "base/if_alive.h"
#include "data/user.h"
#include "framework/service_locator.h"
#include "inbox/message_windows.h"
#include "net/shop_actions.h"
#include "player/hud_helper.h"
#include "services/iron_source.h"
#include "ui/game.h"
#include "ui/kv_ui_config.h"
#include "ui/text_ext.h"
#include "ui/ui_manager.h"

namespace App::Ui {

using Kelvar::AGame;
using Kelvar::Adverts::IAds;

void OpenOfferWallButton::Created() {
  if (!Button) Button = Get<Lib::Ui::Comp::CButton>();
  Button->Clicked.Add<&OpenOfferWallButton::OnClick>(this);
}

// Signals sent while the button was disabled didn't reach it, so the state is also queried here
// once. Without an ad service nothing is subscribed and the button shows as unavailable.
void OpenOfferWallButton::Enabled() {
  if (Ref<IAds> ads = AGame::Service<IAds>()) {
    ads->OnOfferWallLoadedChangeSignal.Add<&OpenOfferWallButton::OnLoaded>(this);
    ads->OnOfferWallVisibleChangeSignal.Add<&OpenOfferWallButton::OnVisible>(this);
  }
  UpdateState();
}

void OpenOfferWallButton::Disabled() {
  Ref<IAds> ads = AGame::Service<IAds>();
  if (!ads) return;
  ads->OnOfferWallLoadedChangeSignal.Remove<&OpenOfferWallButton::OnLoaded>(this);
  ads->OnOfferWallVisibleChangeSignal.Remove<&OpenOfferWallButton::OnVisible>(this);
}

void OpenOfferWallButton::OnVisible(bool isVisible) {
  SignalOfferWallVisible(isVisible);
  UpdateState();
}

void OpenOfferWallButton::OnClick() {
  Ref<IAds> ads = AGame::Service<IAds>();
  // A missing ad service counts as a failure to open, just like a wall that isn't ready.
  bool hasOpened = ads && ads->ShowOfferWallIfReady(PlacementID);
  if (!hasOpened) SignalOfferWallAvailable();  // Despite its name, this event reports a failure.
  UpdateState(false);                          // Unavailable until the ad network reports a new state.
}

void OpenOfferWallButton::UpdateState() {
  Ref<IAds> ads = AGame::Service<IAds>();
  UpdateState(ads && ads->IsOfferWallReady());
}

void OpenOfferWallButton::UpdateState(bool isReady) {
  using enum ActionOnOfferWallAvailabilityChanged;
  switch (WhenOfferWallAvailabilityChanged) {
    case SetButtonInteractable: return Button->SetInteractable(isReady);
    case SetButtonActive: return Button->Owner()->SetActive(isReady);
    case SetToggle: return Toggle->SetState(isReady);
    case SetGraphicAlpha:
      // Changes only the look. The button still accepts clicks in this mode, so OnClick can run
      // while the wall isn't ready.
      if (Ref<Engine::Graphic> graphic = Button->Get<Engine::Graphic>()) graphic->Color.a = isReady ? 1 : 0.5f;
      return;
    case DispatchEvent: return;  // The button itself doesn't change.
  }
}

// Subscribes directly to the ad network, because IAds doesn't report until a later frame that the offer wall has
// closed.
void OfferWallRewards::Started() {
  // Only the first ironSource network is used. If there is none, closing a wall triggers no reward
  // request.
  AGame::WhenService<IAds>(IfAlive(this, [this](IAds& ads) {
    auto networks = ads.GetAdverts<Kelvar::Adverts::IronSourceAds::IronSourceAdverts>();
    auto offerWall = networks.empty() ? nullptr : networks.front()->OfferWall();
    if (offerWall) offerWall->OnOfferWallVisibleChangeSignal.Add<&OfferWallRewards::OnWallVisible>(this);
  }));
}

// When the offer wall closes, asks the server how many gems the player earned there.
void OfferWallRewards::OnWallVisible(bool isVisible) {
  if (isVisible) return;
  auto onResponse = [this](const Net::Api::OfferWallResponse& response) {
    // An amount of 0 ends here without a popup; 1 is the smallest that shows one.
    if (response.Amount < 1) return;
    // Guarded separately from the response, because the popup may have to wait in the queue and
    // this object could be gone by then.
    Lib::Ui::UiManager::Current()->PopupQueue.Add(IfAlive(this, [this, gems = response.Amount] { ShowReward(gems); }));
  };
  Player().Actions->Shop->OfferWallUpdate({.CurrencyID = "N/A"}, IfAlive(this, onResponse));
}

void OfferWallRewards::ShowReward(int gems) {
  const Lib::Ui::UiContext& context = Game();
  constexpr int particleStep = 0;  // Makes the fewest gems fly.
  HudHelper::EnableManualHcUpdate(gems, particleStep);
  ShopGemsThxData data{.Description = Lib::Ui::Translate("STR_OFFER_WALL_DESC"),
                       .Title = Lib::Ui::Translate("STR_OFFER_WALL"),
                       .Amount = gems,
                       .Bonnus = gems,  // The number shown in the window.
                       .Collect = true,
                       .OnBoughtSuccess = [player = context.User, gems] {
                         // Captures the player and the amount instead of `this`, so the
                         // acknowledgement doesn't depend on this component still existing.
                         if (player) player->Actions->Shop->OfferWallClaimedAck(gems, {});
                       }};
  context.WindowManager->OpenWindow(KvUiConfig::Window::ShopGemsThxWindow, data);
}

}  // namespace App::Ui
