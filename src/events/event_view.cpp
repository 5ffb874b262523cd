#include "events/event_view.h"

#include <algorithm>
#include <cmath>

#include "ui/text_ext.h"
#include "ui_common/text_utils.h"
#include "ui_common/time_utils.h"
#include "ui_common/ui_utils.h"

namespace App::Ui {

static void SetVisible(const Ref<Engine::Component>& component, bool isVisible) {
  if (component) component->Owner()->SetActive(isVisible);
}
static std::string AppendTime(const std::string& text, float remainingSeconds) {
  return text + " " + TimeUtils::FormatTime(remainingSeconds);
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
  SetVisible(ClaimButton, mode.HasClaim && !isWaiting);
  if (ClaimGlow) ClaimGlow->SetActive(mode.HasClaim && !isWaiting);
  SetVisible(FightButton, canFight);
  SetVisible(SkipButton, canFight && mode.CanSkip);
  SetVisible(LimitedOfferBtn, hasLimitedOffer && !isEnded && !isWaiting);
  SetVisible(PhaseTimeLeftText, isWaiting);
  TimeLeftText->Owner()->Parent()->SetActive(!isEnded);
  SetVisible(NameText, !isEnded);
  PnlStamina->SetActive(!isEnded);
  SetVisible(EventEndedText, isEnded);
  if (isEnded) EventEndedText->SetText(Lib::Ui::Translate(mode.IsWon ? "STR_EVENT_FINISHED" : "STR_EVENT_ENDED"));
  SetVisible(CongratzText, mode.IsWon && !mode.HasClaim);
}

void EventView::SetSkipButtonText(const std::string& text, const std::string& icon, int value) {
  constexpr int iconPercent = 150;  // Relative to the text size.
  SkipButtonText->SetText(text + " " + TextUtils::GetTagForInlineSprite(icon, iconPercent) +
                          TextUtils::GetNumberWithSpacing(value));
}

void EventView::SetTimeLeft(const std::string& text, float secondsLeft) {
  TimeLeftText->SetText(AppendTime(text, secondsLeft));
}

void EventView::SetNextPhaseTimeLeft(const std::string& text, float secondsLeft) {
  if (PhaseTimeLeftText) PhaseTimeLeftText->SetText(AppendTime(text, secondsLeft));
}

void EventView::AddRewardItem(EventReward& item) {
  item.Owner()->SetParent(RewardPanel, Engine::KeepTransform::Local);
  item.Owner()->SetLocalScale(1);
  Theme->ApplyColors(*item.Owner());
}

// Returns the x position where the filled part of the progress bar ends, or 0 if the player has no points.
static float FindFilledX(const std::vector<float>& rewardPositions, const std::vector<Db::LiveOpsEventTier>& tiers,
                         float points) {
  constexpr float minFilledX = 62;  // Once the player has any points, the bar is filled at least this far.
  float filledX = 0;
  float previousX = minFilledX, previousPoints = 0;
  for (size_t i = 0; i < rewardPositions.size(); i++) {
    auto rewardPoints = float(tiers[i].Points);
    if (points > previousPoints) {
      float progress = std::min((points - previousPoints) / std::max(rewardPoints - previousPoints, 1.f), 1.f);
      filledX = previousX + (rewardPositions[i] - previousX) * progress;
    }
    previousX = rewardPositions[i];
    previousPoints = rewardPoints;
  }
  return filledX;
}

// Places the rewards on the progress bar, which is as wide as the view, or wider if the rewards would otherwise
// overlap.
void EventView::SetRewards(const std::vector<Ref<EventReward>>& items, const EventModel& model) {
  constexpr float endDistance = 130;  // The minimum distance between a reward and the ends of the panel.
  constexpr float minDistance = 190;  // The minimum distance between two rewards.
  constexpr float barMargin = 36;     // The distance between the ends of the bar and those of the panel.
  const auto& tiers = model.Data().RewardTiers;
  auto maxPoints = float(std::max(model.GetMaxPoints(), 1));
  float availableWidth = ScrollRect->Viewport->Size().x - 2 * endDistance;
  float offset = -minDistance;  // The position of the current reward, excluding `endDistance`.
  std::vector<float> rewardPositions;
  for (size_t i = 0; i < items.size() && i < tiers.size(); i++) {
    offset = std::max(availableWidth * float(tiers[i].Points) / maxPoints, offset + minDistance);
    rewardPositions.push_back(endDistance + offset);
    Ref<Engine::Rectangle> rectangle = items[i]->Get<Engine::Rectangle>();
    rectangle->SetAnchors({0, 0.5f}, {0, 0.5f});
    rectangle->SetAnchoredPosition({rewardPositions.back(), 0});
  }

  float width = std::max(availableWidth, offset) + 2 * endDistance;
  bool canScroll = offset > availableWidth;
  ScrollRect->Content->SetWidth(width);
  ScrollRect->SetEnabled(canScroll);
  if (!canScroll) ScrollRect->Content->SetAnchoredPosition({0, ScrollRect->Content->AnchoredPosition().y});

  float filledX = FindFilledX(rewardPositions, tiers, float(model.Active().Progress));
  if (filledX <= 0) ProgressBar->SetFill(0);
  else if (filledX >= rewardPositions.back()) ProgressBar->SetFill(1);
  else ProgressBar->SetFill((filledX - barMargin) / (width - 2 * barMargin));
  ProgressText->SetText(std::to_string(std::lrint(model.GetProgress100() * 100)) + "%");
}

void EventView::ScrollToItem(const std::string& itemName) {
  Ref<Engine::Object> item = RewardPanel->Find(itemName);
  if (item && ScrollRect->IsEnabled()) ScrollRect->Show(*item->Get<Engine::Rectangle>());
}

}  // namespace App::Ui
