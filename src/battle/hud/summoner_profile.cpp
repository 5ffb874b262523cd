#include "battle/hud/summoner_profile.h"

#include <algorithm>
#include <cmath>

#include "engine/core/animator.h"
#include "engine/core/frame_time.h"

namespace App::Ui {

using Engine::Time;

void SummonerProfile::Created() {
  maxBarWidth = Shown();
  SetSegmentsDelimiterActive(false);
}

// What happened while it was hidden is over.
void SummonerProfile::Enabled() {
  follows = Follows::No;
  FillYellowImgTr->SetWidth(Shown());
}

void SummonerProfile::SetHP(float health) {
  bool isHit = maxBarWidth * health < Shown();
  FillImgTr->SetWidth(maxBarWidth * health);
  if (!IsOn()) return;
  if (Ref<Engine::Animator> animator = isHit ? Get<Engine::Animator>() : nullptr) animator->Trigger("Hit");
  if (follows == Follows::No) {
    follows = Follows::Soon;
    startTime = Time.Now;
    startSizeX = FillYellowImgTr->SizeDelta().x;
  } else {
    totalTime += std::abs(Shown() - endSizeX) * SecondsPerUnit;
    endSizeX = Shown();
  }
}

void SummonerProfile::Frame() {
  if (follows == Follows::Soon && Time.Now - startTime >= double(Patience)) {
    follows = Follows::Now;
    startTime += double(Patience);
    endSizeX = Shown();
    totalTime = std::abs(endSizeX - startSizeX) * SecondsPerUnit;
  }
  if (follows == Follows::Now) MoveYellow();
}

void SummonerProfile::MoveYellow() {
  float left = totalTime > 0 ? std::clamp(1 - (float(Time.Now - startTime) / totalTime), 0.f, 1.f) : 0;
  FillYellowImgTr->SetWidth(Shown() + (left * (startSizeX - endSizeX)));
  if (left == 0) follows = Follows::No;
}

// The name has the whole plate then.
void SummonerProfile::HideBar() {
  FillImgTr->Owner()->Parent()->SetActive(false);
  auto name = PlayerName->Get<Engine::Rectangle>();
  name->SetAnchoredPosition({name->AnchoredPosition().x, 0});
}

void SummonerProfile::SetSegmentsDelimiterActive(bool active) {
  if (SegmentsDelimiterTr) SegmentsDelimiterTr->SetActive(active);
}

}  // namespace App::Ui
