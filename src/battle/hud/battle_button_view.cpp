/*
 * Keeps a card's look in step with its state and moves the card with springs. The setters and the
 * press callbacks update images, texts and flags; Frame turns the flags into a target pose, steps
 * the springs towards it and writes the result to the button's object. AnimateFrom instead
 * overwrites the current pose, and the springs then carry the card back to its slot. Whether a
 * card is raised, lit or pressable depends on IsPlayable, which reads the button that SetAvailable
 * enables or disables.
 */
#include "battle/hud/battle_button_view.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "base/text.h"
#include "engine/core/frame_time.h"
#include "engine/core/random.h"
#include "engine/core/world.h"
#include "res/sound_manager.h"
#include "ui/resource_lists.h"
#include "ui/text_ext.h"
#include "ui/ui_manager.h"

namespace App::Ui {

using Engine::Time;
using Lib::Ui::UiManager;

namespace {

// In seconds. With the wiggleSpeed in TargetPose, 0.3 * 45 = 13.5 radians, so the card swings
// about twice.
constexpr float WiggleTime = 0.3f;

// Moves a value towards its target like a spring that overshoots once. `step` is in seconds.
void StepSpring(float& value, float& speed, float target, float step) {
  // The friction is too weak to stop the value at its target, hence the overshoot. The speed is
  // updated before the value, which keeps the motion stabler. From rest, 22 units away, a step of
  // 0.01 gives a speed of 136.4 and moves the value by 1.364.
  constexpr float strength = 620, friction = 30;
  speed += ((target - value) * strength - speed * friction) * step;
  value += speed * step;
}

}  // namespace

void BattleButtonView::Created() {
  // Must be read before SetChargeState shrinks the overlay, because all later heights are
  // calculated from it.
  if (CooldownOverlay) cooldownOverlayFullHeight = CooldownOverlay->Get<Engine::Rectangle>()->SizeDelta().y;
  Button->OnPointerDownAction.Add(this, [this] {
    if (!IsPlayable()) return PlayRejectAnimation();
    isPressed = true;
    Lib::Snd::SoundManager::Current()->PlaySfx("CardTake");
  });
  Button->OnPointerUpAction.Add(this, [this] { isPressed = false; });
  // lastUses starts at -2, so this call passes the check for changes and clears the label.
  SetRemainingUses(-1);  // Negative means unlimited.
}

void BattleButtonView::SetCost(int cost) {
  // A cost below 1 has no number. It's shown as a translated text, and the icon is hidden below.
  if (LblCostText && cost != lastCost) {
    LblCostText->SetText(cost < 1 ? Lib::Ui::Translate("STR_ENERGY_MAX") : std::to_string(cost));
    lastCost = cost;
  }
  if (ImgCostIcon) ImgCostIcon->SetEnabled(cost > 0);
}

void BattleButtonView::EnlargeLevel(bool enlarge) {
  if (LblLevelText) LblLevelText->Owner()->Parent()->SetLocalScale(enlarge ? 1.4f : 1);
}

void BattleButtonView::SetRemainingUses(int count) {
  if (!LblUsageCount || count == lastUses) return;
  lastUses = count;
  LblUsageCount->SetText(count >= 0 ? "x" + std::to_string(count) : "");
}

void BattleButtonView::SetRarity(const std::string& rarity) {
  bool isUltimate = rarity == "Ultimate";
  FrameImg->Owner()->SetActive(!isUltimate);
  Shadow->SetActive(!isUltimate);
  UltimateFrameImg->Owner()->SetActive(isUltimate);
  UltimateShadow->SetActive(isUltimate);
  auto setSprite = [&](const char* part, const Ref<Engine::Image>& image) {
    auto sprite = Engine::World::Current().Assets.Load<const Engine::Sprite>("Sprites/Cards/" +
                                                                             (part + Extensions::ToLower(rarity)));
    // If there is no sprite for this rarity, the image keeps the one it has.
    if (sprite) image->SetSprite(sprite);
  };
  setSprite("scene_", BackgroundImg);
  setSprite("plate_", PlateImg);
  if (!isUltimate) setSprite("frame_", FrameImg);
}

void BattleButtonView::ShowCost(bool show) {
  if (PnlCost) PnlCost->SetActive(show);
}

// Called every frame, so it does nothing unless the state has changed. Otherwise, the bump animation would keep
// restarting.
void BattleButtonView::SetAvailable(bool available) {
  bool isFirst = !wasAvailabilitySet;
  wasAvailabilitySet = true;
  // The first call always goes through, so that the materials and transparency match the state
  // even if the button already does.
  if (!isFirst && available == Button->IsEnabled()) return;
  Button->SetEnabled(available);
  Engine::Mesh::MaterialRef grey =
      available ? nullptr : UiManager::Current()->Resources->GetSharedMaterial("UiGrayscale");
  for (const Ref<Engine::Image>& image : ImagesForGrayScale) image->SetMaterial(grey);
  SetFrameTransparent(!available);
  if (!available) return;
  if (Ref<Engine::Animator> animator = Button->Get<Engine::Animator>()) animator->Trigger("Bump");
  // Relies on SetEnabled above, because IsPlayable reads the button. The first call is silent, so
  // cards that start out available don't all play the sound.
  if (!isFirst && IsPlayable() && SfxEnabled && !PopUpSfx.empty()) Lib::Snd::SoundManager::Current()->PlaySfx(PopUpSfx);
}

void BattleButtonView::SetChargeState(float charge) {
  if (!CooldownOverlay) return;
  constexpr float minHeight = 5;  // Keeps the overlay visible until the card is charged.
  constexpr float almostFull = 0.999f;
  float maxHeight = cooldownOverlayFullHeight;
  bool isCharging = charge <= almostFull;
  // With a full height of 105, a charge of 0.5 gives 0.5 * 100 + 5 = 55. A negative charge would
  // exceed the full height, so it's capped at 105.
  float height = isCharging ? std::min(maxHeight, (1 - charge) * (maxHeight - minHeight) + minHeight) : 0;
  CooldownOverlay->Get<Engine::Rectangle>()->SetHeight(height);
  CooldownOverlay->SetActive(isCharging);
}

void BattleButtonView::SetRechargeTime(float milliseconds) {
  if (!Recharge) return;
  Recharge->SetActive(milliseconds > 0);
  // Rounds up, so 1200 ms is shown as 2, and the label doesn't reach 0 while time is left. The
  // label must be set wherever Recharge is.
  LblRechargeTime->SetText(std::to_string(int(std::ceil(milliseconds / 1000))));
}

void BattleButtonView::SetToCancelMode(bool enable) {
  SetCancelModeActive(enable);
  // Leaving cancel mode shows the overlay whatever the charge is. The next SetChargeState hides it
  // again if the card is charged.
  if (CooldownOverlay) CooldownOverlay->SetActive(!enable);
  Cancel->Owner()->SetActive(enable);
}

void BattleButtonView::SetCancelModeActive(bool active) {
  float tint = active ? 1 : 0.5f;
  // Inactive images must be included, because SetToCancelMode calls this before it activates the
  // cancel button.
  for (const Ref<Engine::Image>& image : Cancel->Owner()->FindAllInChildren<Engine::Image>(Engine::Include::Inactive))
    image->Color = {tint, tint, tint, 1};
  Cancel->SetEnabled(active);
}

void BattleButtonView::SetToInActiveMode(bool enable) { InactiveOverlay->SetActive(enable); }

void BattleButtonView::SetFrameTransparent(bool transparent) {
  for (const Ref<Engine::Image>& image : ImagesToTransparence) image->Color.a = transparent ? 0.5f : 1;
}

void BattleButtonView::PlayPressAnimation() {
  if (!IsPlayable()) return;
  if (Ref<Engine::Animator> animator = Button->Get<Engine::Animator>()) animator->Trigger("Pressed");
}

void BattleButtonView::CreatePressParticle(Vector3 position) {
  if (!UseEffect) return;
  Ref<Engine::Object> particles =
      Engine::Instantiate(UseEffect, Lib::Ui::UiManager::Current()->SceneCanvas->BottomPanel);
  // Takes only x and y from the position. The depth comes from the panel, and being the last
  // sibling draws the effect over the panel's other children.
  particles->SetPosition({position.x, position.y, particles->Parent()->Position().z});
  particles->SetLastSibling();
}

void BattleButtonView::PlayRejectAnimation() {
  wiggleEndTime = Time.Now + WiggleTime;
  Lib::Snd::SoundManager::Current()->PlaySfx("CardRefused");
}

void BattleButtonView::AnimateFrom(Vector3 position, float scale) {
  // The pose is relative to this object, so the world position has to be converted. It's applied
  // at once, so the card doesn't appear in its old place first.
  pose = {.Position = Owner()->ToLocal(position).xy(), .Scale = scale};
  poseSpeed = {.Scale = 0};  // The card starts at rest. The scale must be set because its default is 1.
  dragOffset = {};
  ApplyPose(pose);
}

// Calculates where the springs should pull the card. With a Lift of 22, a playable card rises by
// 22, and by 41.8 while it's held. A chosen card counts as held even if it isn't playable yet. The
// sine runs down to 0 as the wiggle ends, so the target returns to the slot without a jump.
BattleButtonView::Pose BattleButtonView::TargetPose() const {
  constexpr float pressedLift = 1.9f, pressedScale = 1.07f;  // Relative to a card that isn't being touched.
  constexpr float wiggleSpeed = 45, wiggleWidth = 55;
  Pose target{.Position = dragOffset};
  bool isHeld = isPressed || IsChosen;
  if (IsPlayable() || IsChosen) {
    target.Position.y += isHeld ? Lift * pressedLift : Lift;
    target.Rotation = shakeRotation;
  }
  if (isHeld) target.Scale = pressedScale;
  if (Time.Now < wiggleEndTime)
    target.Position.x += std::sin(float(wiggleEndTime - Time.Now) * wiggleSpeed) * wiggleWidth;
  return target;
}

void BattleButtonView::Frame() {
  // If the energy is full, the playable cards shake, each at its own pace.
  if (ShakeEnabled && Time.Now >= nextShakeTime) {
    // Flips the sign each time, so the card rocks from side to side instead of drifting one way.
    float oppositeDirection = shakeRotation > 0 ? -1 : 1;
    shakeRotation = Engine::Random.Float(0.5f, 1.6f) * oppositeDirection;
    nextShakeTime = Time.Now + Engine::Random.Float(0.09f, 0.15f);
  }
  if (!ShakeEnabled) shakeRotation = 0;

  // Only a new touch sets this again, even if the card becomes playable under the finger.
  if (!IsPlayable()) isPressed = false;  // The card no longer looks pressed, even if the player is still touching it.
  bool isLit = IsPlayable() || IsChosen;
  if (Light && Light->IsActiveSelf() != isLit) Light->SetActive(isLit);
  Pose target = TargetPose();
  // Small steps keep the springs stable at low frame rates.
  constexpr float maxTime = 0.1f, maxStep = 0.01f;
  // A frame of 0.016 s is split into steps of 0.01 and 0.006. After a long hitch, only 0.1 s is
  // simulated, so the loop stays short.
  for (float remaining = std::min(Time.Step, maxTime); remaining > 0; remaining -= maxStep) {
    float step = std::min(remaining, maxStep);
    StepSpring(pose.Position.x, poseSpeed.Position.x, target.Position.x, step);
    StepSpring(pose.Position.y, poseSpeed.Position.y, target.Position.y, step);
    StepSpring(pose.Scale, poseSpeed.Scale, target.Scale, step);
    StepSpring(pose.Rotation, poseSpeed.Rotation, target.Rotation, step);
  }
  ApplyPose(pose);
}

void BattleButtonView::ApplyPose(const Pose& appliedPose) {
  Engine::Object& card = *Button->Owner();
  card.SetLocalPosition(appliedPose.Position);
  card.SetLocalScale(std::max(0.f, appliedPose.Scale));  // Prevents a negative scale if the spring overshoots.
  card.SetLocalRotation(appliedPose.Rotation);
}

}  // namespace App::Ui
