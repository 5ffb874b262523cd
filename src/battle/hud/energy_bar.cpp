/*
 * Turns a summoner's energy into a row of segments and a number, refreshed every frame by polling
 * the battle model. Created collects the segments, Frame converts the current charge into a fill
 * for each of them, and each segment then picks its image. Nothing is drawn until Summoner has
 * been set. The flying drops are decoration: they never change the amount shown. The addon at the
 * end recolours the segments once and then follows the bar through ChargeProgress.
 */
#include "battle/hud/energy_bar.h"

#include <algorithm>
#include <cmath>

#include "common/experimentation.h"
#include "data/globals.h"
#include "data/user.h"
#include "engine/core/frame_time.h"
#include "res/sound_manager.h"
#include "ui/game.h"

namespace App::Ui {

// Called every frame, so an unchanged charge returns early. The initial shownCharge of -1 matches
// no valid charge, so the first call always sets up the images.
void NewEnergyBarSegment::Show(float charge) {
  if (charge == shownCharge) return;
  bool hasBecomeFull = charge >= 1 && shownCharge > 0;  // False if the segment is full from the start.
  if (hasBecomeFull) {
    if (Ref<Engine::Animator> animator = Get<Engine::Animator>()) animator->Trigger("Bump");
  }
  shownCharge = charge;
  FullImage->Owner()->SetActive(charge >= 1);
  EmptyImage->Owner()->SetActive(charge < 1);
  PartialImage->Owner()->SetActive(charge > 0 && charge < 1);
  // Scales the width only: a charge of 0.4 shows the partial image at 40% of its width.
  PartialImage->Owner()->SetLocalScale({charge, 1, 1});
}

void NewEnergyBar::Created() {
  for (const Ref<Engine::Object>& segment : FillRT->Children()) Segments.push_back(segment->Get<NewEnergyBarSegment>());
  if (const Ref<Usr::User>& user = Game().User) maxEnergy = user->Data.Globals.EnergyMax;
  fullGlow = Owner()->FindInChildren<Vis::FullEnergyGlow>(Engine::Include::Inactive);
  if (ChargeGlow) ChargeGlow->Owner()->SetActive(false);
  if (FlyingEnergy) FlyingEnergy->OnParticleFinish.Add(this, [this] { BumpValue(); });
}

void NewEnergyBar::ActivateGlow(Color color) {
  if (!ChargeGlow) return;
  ChargeGlow->Color = color;
  ChargeGlow->Owner()->SetActive(true);
}

void NewEnergyBar::BumpValue() {
  if (Ref<Engine::Animator> animator = EnergyValue->Get<Engine::Animator>()) animator->Trigger("Bump");
}

// Energy that arrives during the interval isn't lost: it adds up in energyToShow and is included
// when a later call emits drops. A total of 0.7 gives int(2.33) = 2 drops, and 0.1 still gives
// one. Emitting resets the total, so the remainder isn't carried over.
void NewEnergyBar::ReceiveEnergy(float energy, Vector3 start) {
  constexpr double minInterval = 0.3;  // In seconds. Prevents a crowd of attackers from filling the screen with drops.
  constexpr float energyPerDrop = 0.3f;
  constexpr int maxDrops = 3;
  energyToShow += energy;
  if (!FlyingEnergy || Engine::Time.Now - lastDropTime < minInterval) return;
  FlyingEnergy->ParticleCount = std::clamp(int(energyToShow / energyPerDrop), 1, maxDrops);
  FlyingEnergy->Owner()->SetPosition(start);
  FlyingEnergy->Emit(/*destroyAfterEmit*/ false, EnergyValue->Owner());
  energyToShow = 0;
  lastDropTime = Engine::Time.Now;
}

// For example, 2.5 of 10 energy on ten segments gives a share of 0.25 and 2.5 charged segments.
// The number shows 2, the first two segments are full, the third is half full and the others are
// empty.
void NewEnergyBar::Frame() {
  if (!Summoner) return;
  const Battle::Components::Charging& energy = Summoner->Energy();
  int energyOfFullBar = maxEnergy > 0 ? maxEnergy : energy.MaxCharge;
  float filledShare = energy.CurrentCharge / float(std::max(1, energyOfFullBar));
  float chargedSegments = filledShare * float(Segments.size());
  int fullSegments = int(std::floor(chargedSegments));
  ChargeProgress(filledShare);

  // Must be read before lastActiveSegments is updated below.
  bool isFirstFrame = lastActiveSegments < 0;  // No sound or bump for the initial energy.
  bool isFull = filledShare >= 1;
  if (isFull != glowing) {
    glowing = isFull;
    if (fullGlow && isFull) fullGlow->ActivateGlow();
    else if (fullGlow) fullGlow->StopGlow();
    if (isFull && !isFirstFrame) Lib::Snd::SoundManager::Current()->PlaySfx("EnergyFull");
  }
  if (fullSegments != lastActiveSegments) {
    if (!isFirstFrame) BumpValue();
    lastActiveSegments = fullSegments;
    EnergyValue->SetText(std::to_string(fullSegments));
  }
  for (int i = 0; i < int(Segments.size()); ++i)
    Segments[size_t(i)]->Show(std::clamp(chargedSegments - float(i), 0.f, 1.f));
}

// Colours the segments. This has to wait until Started, because the NewEnergyBar only finds its segments in Created.
void NonLinearEnergyAddon::Started() {
  const Ref<Usr::User>& user = Game().User;
  if (!user || !user->HasFeature(Experimentation::ABEnergyPresets)) return SetEnabled(false);
  Ref<NewEnergyBar> bar = Get<NewEnergyBar>();
  if (bar->BackgroundImage) bar->BackgroundImage->SetEnabled(false);
  for (size_t i = 0; i < bar->Segments.size(); ++i) {
    constexpr size_t firstFastSegment = 5;
    NewEnergyBarSegment& segment = *bar->Segments[i];
    // Index 0 is slow, 1 to 4 are normal, and 5 onwards are fast.
    if (i == 0) SetSegmentStyle(segment, SlowSegmentFill, SlowSegmentBgColor);
    else if (i < firstFastSegment) SetSegmentStyle(segment, NormalSegmentFill, NormalSegmentBgColor);
    else SetSegmentStyle(segment, FastSegmentFill, FastSegmentBgColor);
  }
  bar->ChargeProgress.Add(this, [this, bar](float filledShare) {
    if (filledShare == 1) bar->ActivateGlow(GlowColor);
    else if (bar->ChargeGlow) bar->ChargeGlow->Owner()->SetActive(false);
  });
}

void NonLinearEnergyAddon::SetSegmentStyle(NewEnergyBarSegment& segment, const std::string& fill, Color background) {
  if (segment.Background) {
    segment.Background->SetEnabled(true);
    segment.Background->Color = background;
  }
  for (const Ref<Engine::Image>& image : {segment.FullImage, segment.PartialImage, segment.EmptyImage})
    image->SetStyle(fill);
  // All three images share one style, so the lower opacity sets the empty part apart.
  segment.EmptyImage->Color.a = 0.25f;
}

}  // namespace App::Ui
