#include "battle/hud/summoner_profile.h"

#include <algorithm>
#include <cmath>

#include "engine/core/animator.h"
#include "engine/core/frame_time.h"

namespace App::Ui {

using Engine::Time;

void SummonerProfile::Created() {
  maxBarWidth = BarWidth();
  SetSegmentsDelimiterActive(false);
}

// Health changes that happened while the bar was hidden aren't animated.
void SummonerProfile::Enabled() {
  trailState = TrailState::None;
  FillYellowImgTr->SetWidth(BarWidth());
}

void SummonerProfile::SetHP(float health) {
  float newWidth = maxBarWidth * health;  // `health` is a fraction from 0 to 1.
  bool isHit = newWidth < BarWidth();
  FillImgTr->SetWidth(newWidth);
  if (!IsEnabledInScene()) return;
  Ref<Engine::Animator> animator = Get<Engine::Animator>();
  if (isHit && animator) animator->Trigger("Hit");
  if (trailState == TrailState::None) {  // A second, yellow bar follows the health with a delay.
    trailState = TrailState::Waiting;
    startTime = Time.Now;
    startSizeX = FillYellowImgTr->SizeDelta().x;
  } else {
    // The yellow bar is still animating an earlier change, so extend the animation. If the bar hasn't started to move
    // yet, this has no effect, because Frame overwrites both values when it does.
    totalTime += std::abs(BarWidth() - endSizeX) * SecondsPerUnit;
    endSizeX = BarWidth();
  }
}

void SummonerProfile::Frame() {
  if (trailState == TrailState::Waiting && Time.Now - startTime >= double(TrailDelay)) {
    trailState = TrailState::Moving;
    startTime += double(TrailDelay);
    endSizeX = BarWidth();
    totalTime = std::abs(endSizeX - startSizeX) * SecondsPerUnit;
  }
  if (trailState == TrailState::Moving) UpdateTrailingBar();
}

// Shrinks the yellow bar, which still shows the health that was just lost, to the width of the health bar.
void SummonerProfile::UpdateTrailingBar() {
  float remainingShare = totalTime > 0 ? std::clamp(1 - (float(Time.Now - startTime) / totalTime), 0.f, 1.f) : 0;
  FillYellowImgTr->SetWidth(BarWidth() + (remainingShare * (startSizeX - endSizeX)));
  if (remainingShare == 0) trailState = TrailState::None;
}

// Hides the health bar, and centres the name vertically in the free space.
void SummonerProfile::HideBar() {
  FillImgTr->Owner()->Parent()->SetActive(false);
  auto name = PlayerName->Get<Engine::Rectangle>();
  name->SetAnchoredPosition({name->AnchoredPosition().x, 0});
}

void SummonerProfile::SetSegmentsDelimiterActive(bool active) {
  if (SegmentsDelimiterTr) SegmentsDelimiterTr->SetActive(active);
}

}  // namespace App::Ui
