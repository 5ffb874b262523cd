/*
 * Shows how many copies of a card the player has against how many the next upgrade needs, as text,
 * bar width and color mode. SetValues stores both numbers and refreshes everything, while SetToMax
 * replaces them with a fixed text and a full bar. The two coroutines redraw the text and the bar
 * each frame and finish with SetValues, so the stored numbers change only at the end. They read
 * the stored numbers, so SetValues has to run before them.
 */
#include "cards/card_counter_bar.h"

#include <fmt/format.h>

#include <algorithm>

#include "engine/core/frame_time.h"
#include "ui/text_ext.h"

namespace App::Ui {

constexpr float CountTextX = 3.5f;  // Leaves room for the arrow.

void CardCounterBar::Created() {
  UpdateMaxFillWidth();
  animator = Get<Engine::Animator>();
}

// Call this only while the bar has its full width. SetFillProgress resizes the same rectangle, so
// measuring a half-filled bar would make that half the new maximum.
void CardCounterBar::UpdateMaxFillWidth() { fillBarMaxWidth = FillBar->Get<Engine::Rectangle>()->Size().x; }

void CardCounterBar::ShowOwnedCopies(int have) { Text->SetText(fmt::format("{} / {}", std::max(0, have), needValue)); }

void CardCounterBar::SetValues(int have, int need) {
  if (Arrow) Arrow->SetActive(true);
  haveValue = have;
  // Must be stored before ShowOwnedCopies, which reads it for the second number.
  needValue = need;
  ShowOwnedCopies(have);
  SetTextPosition(CountTextX);
  SetFillProgress(have, need);
  SetColorMode(have >= need ? Mode::Golden : Mode::Blue);
}

void CardCounterBar::SetToMax() {
  Text->SetText(Lib::Ui::Translate("STR_MAX"));
  SetTextPosition(0);
  SetColorMode(Mode::Golden);
  if (Arrow) Arrow->SetActive(false);
  SetFillProgress(1);
  // SetFillProgress hides the bar when there are no copies, so it may still be hidden from earlier
  // values.
  FillBar->Owner()->SetActive(true);
}

void CardCounterBar::SetTextPosition(float x) {
  Ref<Engine::Rectangle> rectangle = Text->Get<Engine::Rectangle>();
  rectangle->SetAnchoredPosition({x, rectangle->AnchoredPosition().y});
}

void CardCounterBar::SetColorMode(Mode mode) {
  for (const ModeVisualDef& modeDef : ModeDefs) {
    for (const Ref<Engine::Object>& object : modeDef.ActiveGos) object->SetActive(modeDef.Mode == mode);
  }
  auto modeDef = std::ranges::find(ModeDefs, mode, &ModeVisualDef::Mode);
  if (modeDef != ModeDefs.end()) FillBar->SetStyle(modeDef->Style);
}

void CardCounterBar::SetFillProgress(int have, int need) {
  FillBar->Owner()->SetActive(have >= 1);
  if (have < 1) return;
  // For example, 3 of 10 copies give 0.3, and 15 of 10 give 1.5, which is cut to 1. If no copies
  // are needed, the bar is full.
  float progress = need > 0 ? float(have) / float(need) : 1;
  SetFillProgress(std::clamp(progress, 0.f, 1.f));
}

void CardCounterBar::SetFillProgress(float value01) {
  // A small share still gets MinFillWidth, so the bar stays recognisable.
  FillBar->Get<Engine::Rectangle>()->SetWidth(std::max(MinFillWidth, fillBarMaxWidth * value01));
}

void CardCounterBar::PlayForUpgradeAnims(bool play) {
  for (const Ref<Engine::Animator>& upgradeAnimator : ForUpgradeAnimators) upgradeAnimator->SetEnabled(play);
}

void CardCounterBar::ShowConsumesParticles(bool show) {
  if (CardCounterParticles) CardCounterParticles->SetActive(show);
}

// Animations

float CardCounterBar::GetAnimationProgress(double startTime) const {
  auto elapsed = float(Engine::Time.Now - startTime);
  return std::min(elapsed * SpeedCoef / consumeBarTime, 1.f);
}

// Counts up the copies of a card found in a chest. The player had `fromActual` copies and gets `valueAdded` more.
Engine::Coroutine CardCounterBar::AddCoroutineAnim(float delay, float duration, int fromActual, int valueAdded) {
  // Remembers the revealed card by value. Each wait below is followed by a comparison with it, so
  // an outdated animation stops without overwriting the counter.
  std::string revealedCard = Revealed;
  co_await Engine::Seconds(delay);
  if (Revealed != revealedCard) co_return;  // The chest has revealed another card in the meantime.
  if (animator) animator->Trigger("bump");
  consumeBarTime = duration;  // Used by GetAnimationProgress.
  double startTime = Engine::Time.Now;
  for (float progress = 0; progress < 1;) {
    progress = GetAnimationProgress(startTime);
    // Rounds the added part down. With 3 copies, 5 more and half the time gone, it shows 3 + 2 =
    // 5.
    int shownCopies = fromActual + int(progress * float(valueAdded));
    ShowOwnedCopies(shownCopies);
    SetFillProgress(shownCopies, needValue);
    if (progress < 1) co_await Engine::NextFrame();
    if (Revealed != revealedCard) co_return;
  }
  if (animator) animator->Trigger("idle");
  SetValues(fromActual + valueAdded, needValue);
}

Engine::Coroutine CardCounterBar::ConsumeCoroutineAnim(float duration) {
  consumeBarTime = duration;  // Used by GetAnimationProgress.
  double startTime = Engine::Time.Now;
  for (float progress = 0; progress < 1;) {
    progress = GetAnimationProgress(startTime);
    // Counts down by the cost of one upgrade. With 12 copies, 10 needed and half the time gone, 7
    // remain and the bar is at 0.7. At the end, 2 remain.
    float remainingCopies = float(haveValue) - progress * float(needValue);
    ShowOwnedCopies(int(remainingCopies));
    SetFillProgress(std::clamp(remainingCopies / float(needValue), 0.f, 1.f));
    if (progress < 1) co_await Engine::NextFrame();
  }
  SetValues(haveValue - needValue, needValue);
}

}  // namespace App::Ui
