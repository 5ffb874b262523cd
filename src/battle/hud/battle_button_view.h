#pragma once

#include <string>
#include <vector>

#include "engine/canvas/label.h"
#include "engine/core/animator.h"
#include "ui/button.h"
#include "ui/controller.h"

namespace App::Ui {

// Displays a card during a battle. Playable cards are raised and glow. While a card recharges, it's covered by a
// shrinking overlay with the remaining seconds. With random decks, a lighter overlay without a number is shown while
// only energy is missing. All movements are spring animations.
class BattleButtonView : public Lib::Ui::Component {
public:
  Ref<Lib::Ui::Comp::CButton> Button;  // The card itself. The tutorial finds it by name.
  Ref<Engine::Image> ImgUnitIcon;
  Ref<Lib::Ui::Comp::CButton> Cancel;  // Cancels a spell that is waiting to be aimed.
  Ref<Engine::Object> PnlCost;
  Ref<Engine::Label> LblCostText, LblLevelText, LblUsageCount, LblName;
  Ref<Engine::Image> ImgCostIcon;
  Ref<Engine::Image> FrameImg, UltimateFrameImg, BackgroundImg, PlateImg;
  Ref<Engine::Object> Shadow, UltimateShadow;
  Ref<Engine::Object> Light;            // Shown behind cards that can be played.
  Ref<Engine::Object> CooldownOverlay;  // Covers the card from the top. Its height shows how much charge is missing.
  Ref<Engine::Object> Recharge;         // Darkens CooldownOverlay while the card itself is recharging.
  Ref<Engine::Label> LblRechargeTime;   // The remaining seconds. Part of Recharge.
  Ref<Engine::Object> InactiveOverlay;  // Shown while another spell is waiting to be aimed, and on locked cards.
  Ref<Engine::Object> ShieldWall;       // Shown on cards with the "Shield Wall" perk.
  // Shown while the energy is full but the card itself is still recharging. Only used with the ABEnergyPresets feature.
  Ref<Engine::Object> CooldownParticles;
  std::vector<Ref<Engine::Image>> ImagesForGrayScale, ImagesToTransparence;  // Greyed out or faded if unplayable.
  Ref<Engine::Object> UseEffect;                                             // Shown where the card is played.
  std::string PopUpSfx;                                                      // Played when the card becomes playable.
  float Lift = 22;                                                           // How far playable cards are raised.
  FIELDS(Button, ImgUnitIcon, Cancel, PnlCost, LblCostText, LblLevelText, LblUsageCount, LblName, ImgCostIcon, FrameImg,
         UltimateFrameImg, BackgroundImg, PlateImg, Shadow, UltimateShadow, Light, CooldownOverlay, Recharge,
         LblRechargeTime, InactiveOverlay, ShieldWall, CooldownParticles, ImagesForGrayScale, ImagesToTransparence,
         UseEffect, PopUpSfx, Lift)

  bool SfxEnabled = true;
  bool ShakeEnabled = false;  // Shakes the card to show that the energy is full.
  bool IsChosen = false;      // The card will be played as soon as it's ready. Until then, it's raised and glows.

  void SetCost(int cost);
  void SetLevel(const std::string& text) {
    if (LblLevelText) LblLevelText->SetText(text);
  }
  void SetRemainingUses(int count);  // Negative means unlimited.
  void EnlargeLevel(bool enlarge);   // Makes the level readable on the preview, which is smaller than the other cards.
  void SetUnitIcon(Ref<const Engine::Sprite> image) { ImgUnitIcon->SetSprite(image); }
  void SetRarity(const std::string& rarity);
  void ShowCost(bool show);
  void SetAvailable(bool available);
  virtual void SetChargeState(float charge);  // Between 0 and 1.
  void SetRechargeTime(float milliseconds);   // 0 if the card itself is charged, even if energy is missing.

  void SetToCancelMode(bool enable);
  void SetCancelModeActive(bool active);
  void SetToInActiveMode(bool enable);
  void SetFrameTransparent(bool transparent);

  void PlayPressAnimation();
  void CreatePressParticle(Vector3 position);  // In the canvas's world coordinates.
  void PlayRejectAnimation();                  // Shakes the card to show that it can't be played right now.

  // Animates the card from this position and scale back to its slot.
  void AnimateFrom(Vector3 position, float scale);
  // Moves the card a little towards the finger while the touch can still be a tap.
  void SetDragOffset(Vector2 offset) { dragOffset = offset; }

  bool IsPlayable() const { return Button->IsEnabled() && Button->IsInteractable(); }

  void Created() override;
  void Frame() override;

private:
  // The position, size and rotation of the card, relative to its slot.
  struct Pose {
    Vector2 Position;
    float Scale = 1;
    float Rotation = 0;
  };
  Pose TargetPose() const;
  void ApplyPose(const Pose& appliedPose);

  Pose pose, poseSpeed;  // The current pose, and its change per second.
  Vector2 dragOffset;
  bool isPressed = false;
  bool wasAvailabilitySet = false;  // False until the first call to SetAvailable.
  double wiggleEndTime = 0, nextShakeTime = 0;
  float shakeRotation = 0;
  int lastCost = -1;
  int lastUses = -2;
  float cooldownOverlayFullHeight = 0;
};

}  // namespace App::Ui
