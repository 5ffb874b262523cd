#include "ui_common/watch_ad_button.h"

#include "ui/resource_lists.h"
#include "ui/ui_manager.h"

namespace App::Ui {

using Ads::Status;

void WatchAdButton::Created() {
  if (!Button) Button = Get<Lib::Ui::Comp::CButton>();
}

void WatchAdButton::Initialize(bool useGrayscale) {
  usesGrayscale = useGrayscale;
  isActive = true;
  videoStatus = Ads::RewardedVideoStatus();
  if (videoStatus == Status::Ready || videoStatus == Status::Requesting) SetReady(videoStatus == Status::Ready);
  else SetNotAvailable();
}

void WatchAdButton::Frame() {
  if (!isActive) return;
  Status now = Ads::RewardedVideoStatus();
  if (now == videoStatus) return;
  videoStatus = now;
  if (now == Status::NotAvailable) SetNotAvailable();
  else if (now != Status::None) SetReady(now == Status::Ready);
}

void WatchAdButton::SetReady(bool ready) {
  if (OnStateChange) OnStateChange(ready);
  Show(ready ? PnlContent : PnlLoading, ready);
}

void WatchAdButton::SetNotAvailable() {
  if (OnNotAvailable) OnNotAvailable();
  Show(PnlNotAvailable, false);
}

void WatchAdButton::Show(const Ref<Engine::Object>& panel, bool canWatch) {
  if (usesGrayscale) Button->GreyUnless(canWatch);
  Button->SetInteractable(canWatch);
  for (const Ref<Engine::Object>& other : {PnlLoading, PnlContent, PnlNotAvailable}) other->SetActive(other == panel);
}

void WatchAdButton::SetMultiplier(int multiplier) {
  if (AdMultiplierTF) AdMultiplierTF->SetText(std::to_string(multiplier) + "x");
}

}  // namespace App::Ui
