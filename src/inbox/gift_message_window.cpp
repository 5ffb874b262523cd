/*
 * Shows a free offer in a window and claims it when the player clicks the button. Init only stores
 * the data; when the window starts to open, LoadArtwork requests the offer's template, and
 * OnArtworkLoaded places it in the panel and fills in its texts and banner. The loading sign stays
 * until the banner has loaded, and a missing offer, template or picture closes the window.
 */
#include "inbox/gift_message_window.h"

#include "data/user.h"
#include "net/shop_actions.h"
#include "res/async_resource_factory.h"
#include "ui/game.h"
#include "ui/text_ext.h"
#include "ui/ui_manager.h"
#include "ui_common/input_lock.h"
#include "ui_common/window_closer.h"

namespace App::Ui {

void GiftMessageData::Show(const Usr::Data::ShopOfferMessage& offer, std::function<void()> onLoaded,
                           std::function<void()> onFailed) {
  // If the template lacks the label or the offer has no key for it, the label stays as the
  // template has it.
  auto setText = [](const Ref<Engine::Label>& label, const std::string& key) {
    if (!label || key.empty()) return;
    label->Owner()->SetActive(true);
    label->SetText(Lib::Ui::Translate(key));
  };
  setText(LblTitle, offer.LocalizedTitle);
  setText(LblSubTitle, offer.LocalizedSubtitle);
  // Without a banner there is no download to wait for, so loading counts as finished at once.
  if (ImgBanner) ImgBanner->Show("Offers", offer.Image, std::move(onLoaded), std::move(onFailed));
  else onLoaded();
}

void GiftMessageView::AddEvent(Engine::Object& artwork) {
  artwork.SetParent(PnlContent, Engine::KeepTransform::Local);
  artwork.GetOrAdd<Engine::Rectangle>()->Fill();
}

void GiftMessageController::Created() {
  WindowController::Created();
  // Don't load the artwork in Init: if it is missing, the window has to close, but CloseWindow ignores windows that are
  // still waiting to open.
  View->OpenStart.Add<&GiftMessageController::LoadArtwork>(this);
  GiftView().BtnClaim->Clicked.Add<&GiftMessageController::OnClaimClick>(this);
}

void GiftMessageController::Init(const std::any& param) {
  // This form of any_cast returns null for another type instead of throwing. The data is then
  // empty, and LoadArtwork closes the window.
  const auto* data = std::any_cast<GiftData>(&param);
  giftData = data ? *data : GiftData();
}

void GiftMessageController::LoadArtwork(Lib::Ui::Window&) {
  GiftView().NetLoading->SetActive(true);
  if (!giftData.OfferMsg) return Close();
  Context->AsyncFactory->GetEventInfo(giftData.OfferMsg->PrefabName,
                                      [self = Ref<GiftMessageController>(this)](const Ref<Engine::Object>& artwork) {
                                        // The window can be gone by the time the artwork arrives.
                                        // Nothing else would take the object then, so it is
                                        // destroyed here.
                                        if (self) self->OnArtworkLoaded(artwork);
                                        else if (artwork) artwork->Destroy();
                                      });
}

void GiftMessageController::OnArtworkLoaded(const Ref<Engine::Object>& artwork) {
  if (!artwork) return Close();
  GiftView().AddEvent(*artwork);
  auto onLoaded = IfAlive(this, [this] { GiftView().NetLoading->SetActive(false); });
  auto onFailed = IfAlive(this, [this] { Close(); });
  // Artwork without a GiftMessageData has no texts or banner to fill in, so only the loading sign
  // has to go.
  if (Ref<GiftMessageData> parts = artwork->Get<GiftMessageData>()) parts->Show(*giftData.OfferMsg, onLoaded, onFailed);
  else onLoaded();
}

// Shows the gift that the player has received. Also called if a deep link has closed the window in the meantime.
static void ShowReceivedGift(const GiftData& gift, const Net::Api::BuyOfferResponse& response) {
  if (gift.OnClaim) gift.OnClaim();
  // OnClaimClick saved this data before sending the request.
  Data::UserStatusData dataBeforeReward = Data::UserSnapshot::GetUserData();
  std::vector<std::string> receivedUnits;
  // Only the IDs matter for finding new units; the counts are dropped.
  for (const auto& [id, count] : response.Reward.Units) receivedUnits.push_back(id);
  Data::NewUnitsHelper::CheckForNewUnits(receivedUnits, dataBeforeReward.OwnedUnits);
  if (GiftMessageController::ShowReward)
    GiftMessageController::ShowReward(*gift.OfferMsg, response.Reward, dataBeforeReward);
}

void GiftMessageController::OnClaimClick() {
  // Has to happen before the request: ShowReceivedGift compares the reward with this snapshot, and
  // a later one could already contain the gift.
  Data::UserSnapshot::Save();
  // Captures a copy of the gift rather than the controller, so the reward can be shown even if the
  // window no longer exists.
  auto onClaimed = [gift = giftData, close = MakeCloseCallback(*this)](const auto& response) {
    ShowReceivedGift(gift, response);
    close();
  };
  Player().Actions->Shop->BuyOffer(giftData.OfferMsg->Key,
                                   {WithInputLock(onClaimed), /*onOutdated*/ MakeCloseCallback(*this)});
}

void GiftMessageController::Close() { Context->WindowManager->CloseWindow(Name()); }

}  // namespace App::Ui
