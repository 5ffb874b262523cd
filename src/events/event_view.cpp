#include "events/event_view.h"

#include <cmath>

#include "engine/canvas/layout.h"
#include "kit/text_utils.h"
#include "kit/time_utils.h"
#include "kit/ui_utils.h"
#include "ui/text_ext.h"

namespace App::Ui {

static void Show(const Ref<Engine::Component>& part, bool state) {
  if (part) part->Owner()->SetActive(state);
}
static std::string With(const std::string& text, float seconds) { return text + " " + TimeUtils::FormatTime(seconds); }

void EventView::Created() {
  Window::Created();
  OpenStart.Add(this, [](Window&) { UiUtils::AcquireHud(); });
}

void EventView::OnClose() { UiUtils::ReleaseHud(false); }

void EventView::SetProgress(float progress) {
  ProgressText->SetText(std::to_string(std::lrint(progress * 100)) + "%");
  ProgressBar->SetFill(progress);
}

void EventView::SetMode(const EventMode& mode) {
  bool isEnded = mode.IsWon || mode.IsOver;
  bool isWaiting = mode.IsWaiting && !isEnded;
  bool canFight = !mode.HasClaim && !isEnded && !isWaiting;
  Show(ClaimButton, mode.HasClaim && !isWaiting);
  if (ClaimGlow) ClaimGlow->SetActive(mode.HasClaim && !isWaiting);
  Show(FightButton, canFight);
  Show(SkipButton, canFight && mode.CanSkip);
  Show(LimitedOfferBtn, hasLimitedOffer && !isEnded && !isWaiting);
  Show(PhaseTimeLeftText, isWaiting);
  Show(TimeLeftText, !isEnded);
  Show(NameText, !isEnded);
  PnlStamina->SetActive(!isEnded);
  Show(EventEndedText, isEnded);
  if (isEnded) EventEndedText->SetText(Lib::Ui::Translate(mode.IsWon ? "STR_EVENT_FINISHED" : "STR_EVENT_ENDED"));
  Show(CongratzText, mode.IsWon && !mode.HasClaim);
}

void EventView::SetSkipButtonText(const std::string& text, const std::string& icon, int value) {
  SkipButtonText->SetText(text + " " + TextUtils::GetTagForInlineSprite(icon, 150) + std::to_string(value));
}

void EventView::SetTimeLeft(const std::string& text, float secondsLeft) { TimeLeftText->SetText(With(text, secondsLeft)); }

void EventView::SetNextPhaseTimeLeft(const std::string& text, float secondsLeft) {
  if (PhaseTimeLeftText) PhaseTimeLeftText->SetText(With(text, secondsLeft));
}

void EventView::AddRewardItem(EventReward& item) {
  item.Owner()->SetParent(RewardPanel, Engine::KeepPlace::InParent);
  item.Owner()->SetLocalScale(1);
  World->Paint(*item.Owner());
}

void EventView::SetRewardScroll(int rewardsCount, const std::string& scrollToItem) {
  ScrollRect->SetEnabled(rewardsCount > ScrollableTreshold);
  Engine::Layout::Rebuild(RewardPanel);
  ScrollToItem(scrollToItem);
}

void EventView::ScrollToItem(const std::string& itemName) {
  Ref<Engine::Object> item = RewardPanel->Find(itemName);
  if (item && ScrollRect->IsEnabled()) ScrollRect->Show(*item->Get<Engine::Rectangle>());
}

}  // namespace App::Ui
