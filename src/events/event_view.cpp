#include "events/event_view.h"

#include <algorithm>
#include <cmath>

#include "ui/text_ext.h"
#include "ui_common/text_utils.h"
#include "ui_common/time_utils.h"
#include "ui_common/ui_utils.h"

namespace App::Ui {

static void Show(const Ref<Engine::Component>& part, bool state) {
  if (part) part->Owner()->SetActive(state);
}
static std::string WithTime(const std::string& text, float seconds) {
  return text + " " + TimeUtils::FormatTime(seconds);
}

void EventView::Created() {
  Window::Created();
  OpenStart.Add(this, [](Window&) { UiUtils::AcquireHud(); });
}

void EventView::OnClose() { UiUtils::ReleaseHud(false); }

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
  TimeLeftText->Owner()->Parent()->SetActive(!isEnded);
  Show(NameText, !isEnded);
  PnlStamina->SetActive(!isEnded);
  Show(EventEndedText, isEnded);
  if (isEnded) EventEndedText->SetText(Lib::Ui::Translate(mode.IsWon ? "STR_EVENT_FINISHED" : "STR_EVENT_ENDED"));
  Show(CongratzText, mode.IsWon && !mode.HasClaim);
}

void EventView::SetSkipButtonText(const std::string& text, const std::string& icon, int value) {
  SkipButtonText->SetText(text + " " + TextUtils::GetTagForInlineSprite(icon, 150) +
                          TextUtils::GetNumberWithSpacing(value));
}

void EventView::SetTimeLeft(const std::string& text, float secondsLeft) {
  TimeLeftText->SetText(WithTime(text, secondsLeft));
}

void EventView::SetNextPhaseTimeLeft(const std::string& text, float secondsLeft) {
  if (PhaseTimeLeftText) PhaseTimeLeftText->SetText(WithTime(text, secondsLeft));
}

void EventView::AddRewardItem(EventReward& item) {
  item.Owner()->SetParent(RewardPanel, Engine::KeepTransform::Local);
  item.Owner()->SetLocalScale(1);
  Theme->ApplyColors(*item.Owner());
}

// The progress bar is as wide as the view. It gets wider only if the rewards would overlap otherwise.
void EventView::SetRewards(const std::vector<Ref<EventReward>>& items, const EventModel& model) {
  // The distance of rewards from the ends of the bar, and the smallest distance between them.
  constexpr float edge = 130, least = 190;
  // The margin of the bar, and how much of its beginning is covered.
  constexpr float margin = 36, sign = 62;
  const auto& tiers = model.Data().RewardTiers;
  auto most = float(std::max(model.GetMaxPoints(), 1));
  float room = ScrollRect->Viewport->Size().x - 2 * edge;
  auto progress = float(model.Active().Progress);
  float at = -least, points = 0, reached = sign, filled = 0;
  for (size_t i = 0; i < items.size() && i < tiers.size(); i++) {
    float before = reached, pointsBefore = points;
    points = float(tiers[i].Points);
    at = std::max(room * points / most, at + least);
    reached = edge + at;
    items[i]->Get<Engine::Rectangle>()->SetAnchors({0, 0.5f}, {0, 0.5f});
    items[i]->Get<Engine::Rectangle>()->SetAnchoredPosition({reached, 0});
    if (progress > pointsBefore)
      filled =
          before + (reached - before) * std::min((progress - pointsBefore) / std::max(points - pointsBefore, 1.f), 1.f);
  }
  float width = std::max(room, at) + 2 * edge;
  ScrollRect->Content->SetWidth(width);
  ScrollRect->SetEnabled(at > room);
  if (at <= room) ScrollRect->Content->SetAnchoredPosition({0, ScrollRect->Content->AnchoredPosition().y});
  bool isFull = filled > 0 && filled >= reached;
  ProgressBar->SetFill(isFull ? 1 : filled > 0 ? (filled - margin) / (width - 2 * margin) : 0);
  ProgressText->SetText(std::to_string(std::lrint(model.GetProgress100() * 100)) + "%");
}

void EventView::ScrollToItem(const std::string& itemName) {
  Ref<Engine::Object> item = RewardPanel->Find(itemName);
  if (item && ScrollRect->IsEnabled()) ScrollRect->Show(*item->Get<Engine::Rectangle>());
}

}  // namespace App::Ui
