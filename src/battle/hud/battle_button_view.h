#pragma once

#include <string>
#include <vector>

#include "engine/canvas/label.h"
#include "engine/core/animator.h"
#include "ui/button.h"
#include "ui/controller.h"

namespace App::Ui {

// What is seen of a card during a battle. One that can be paid rises and shines, one that can't lies below a veil that
// goes as the energy comes. All of it moves like a thing: it answers the finger at once, and swings a little when it is
// let go.
class BattleButtonView : public Lib::Ui::Component {
public:
  Ref<Lib::Ui::Comp::CButton> Button;  // The card itself. Lessons know it by name.
  Ref<Engine::Image> ImgUnitIcon;
  Ref<Lib::Ui::Comp::CButton> Cancel;  // Takes back a spell that waits for its aim.
  Ref<Engine::Object> PnlCost;
  Ref<Engine::Label> LblCostText, LblLevelText, LblUsageCount, LblName;
  Ref<Engine::Image> ImgCostIcon;
  Ref<Engine::Image> FrameImg, UltimateFrameImg, BackgroundImg, PlateImg;
  Ref<Engine::Object> Shadow, UltimateShadow;
  Ref<Engine::Object> Light;            // Behind a card that can be played.
  Ref<Engine::Object> CooldownOverlay;  // From above, as high as what is still missing.
  Ref<Engine::Object> InactiveOverlay;  // While another spell waits.
  // It recharges while energy runs over. Only where energy comes in three speeds.
  Ref<Engine::Object> CooldownParticles;
  std::vector<Ref<Engine::Image>> ImagesForGrayScale, ImagesToTransparence;  // While it can't be played.
  Ref<Engine::Object> UseEffect;                                             // Where it is played.
  std::string PopUpSfx;                                                      // It can be played from now on.
  float Lift = 22;                                                           // How far it rises then.
  FIELDS(Button, ImgUnitIcon, Cancel, PnlCost, LblCostText, LblLevelText, LblUsageCount, LblName, ImgCostIcon, FrameImg,
         UltimateFrameImg, BackgroundImg, PlateImg, Shadow, UltimateShadow, Light, CooldownOverlay, InactiveOverlay,
         CooldownParticles, ImagesForGrayScale, ImagesToTransparence, UseEffect, PopUpSfx, Lift)

  bool SfxEnabled = true;
  bool ShakeEnabled = false;  // It can hardly wait: the energy is full.

  void SetCost(int cost);
  void SetLevel(const std::string& text) {
    if (LblLevelText) LblLevelText->SetText(text);
  }
  void SetRemainingUses(int count);  // Below 0 is without end.
  void SetUnitIcon(Ref<const Engine::Sprite> picture) { ImgUnitIcon->SetPicture(picture); }
  void SetRarity(const std::string& rarity);
  void ShowCost(bool show);
  void SetAvailable(bool available);
  virtual void SetChargeState(float charge);  // From 0 to 1.

  void SetToCancelMode(bool set);
  void SetCancelModeActive(bool active);
  void SetToInActiveMode(bool set);
  void SetFrameTransparent(bool transparent);

  void PlayPressAnimation();
  void CreatePressParticle(Vector3 position);  // In the world of the screen.
  void PlayRejectAnimation();                  // It can't be played now: it shakes its head.

  // It stands still where it is put, and swings there from where it was seen last.
  void AnimateFrom(Vector3 position, float scale);
  void SetDragOffset(Vector2 offset) { dragOffset = offset; }  // A finger draws at it.

  void Created() override;
  void Frame() override;

private:
  // How the card stands beside its own place.
  struct Pose {
    Vector2 At;
    float Scale = 1;
    float Rotation = 0;
  };
  Pose TargetPose() const;
  bool IsPlayable() const { return Button->IsEnabled() && Button->IsInteractable(); }
  void Show(const Pose& shown);

  Pose pose, speed;
  Vector2 dragOffset;
  bool isPressed = false;
  bool isAvailableShown = false;
  double wiggleEnd = 0, nextShake = 0;
  float shake = 0;
  int lastCost = -1;
  int lastUses = -2;
  float cooldownOverlayFullHeight = 0;
};

}  // namespace App::Ui
