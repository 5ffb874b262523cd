/*
 * Polls the state of the rewarded video in each frame and, when it changes, tells the screen
 * through the callbacks and switches the visible panel. Initialize has to be called first: it
 * shows the initial state, and Frame does nothing before it.
 */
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
  // Here None counts as not available, whereas in Frame a change to None leaves the panel as it
  // was.
  if (videoStatus == Status::Ready || videoStatus == Status::Requesting) SetReady(videoStatus == Status::Ready);
  else SetNotAvailable();
}

void WatchAdButton::Frame() {
  if (!isActive) return;
  Status newStatus = Ads::RewardedVideoStatus();
  // Without this check, the callbacks would run in every frame.
  if (newStatus == videoStatus) return;
  videoStatus = newStatus;
  if (newStatus == Status::NotAvailable) SetNotAvailable();
  else if (newStatus != Status::None) SetReady(newStatus == Status::Ready);
}

void WatchAdButton::SetReady(bool isReady) {
  // The callback runs before the panels and the button are updated.
  if (OnStateChange) OnStateChange(isReady);
  ShowPanel(isReady ? PnlContent : PnlLoading, isReady);
}

void WatchAdButton::SetNotAvailable() {
  if (OnNotAvailable) OnNotAvailable();
  ShowPanel(PnlNotAvailable, false);
}

void WatchAdButton::ShowPanel(const Ref<Engine::Object>& panel, bool canWatch) {
  if (usesGrayscale) Button->GreyUnless(canWatch);
  Button->SetInteractable(canWatch);
  for (const Ref<Engine::Object>& candidate : {PnlLoading, PnlContent, PnlNotAvailable})
    candidate->SetActive(candidate == panel);
}

void WatchAdButton::SetMultiplier(int multiplier) {
  if (AdMultiplierTF) AdMultiplierTF->SetText(std::to_string(multiplier) + "x");
}

}  // namespace App::Ui
