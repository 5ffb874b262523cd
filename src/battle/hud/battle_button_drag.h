#pragma once

#include "engine/core/coroutine.h"
#include "ui/drag.h"

namespace Engine {
class Camera;
}

namespace App::Ui {

class BattleButtonController;

// Lets the player drag a card onto the battlefield. Most units are summoned when the card is released there, or after a
// tap. Spells, and units that have to be placed, are aimed: a ring around the finger shows their range, and they are
// used where the finger is released. If the player takes the card back to the hand, this is cancelled, unless the touch
// was only a tap.
class BattleButtonDrag final : public Engine::Component {
public:
  void Init(float dragThreshold, float tapThreshold);
  void EnableDrag(bool enable);  // Ends the current drag, if there is one.
  void HideIndicator();
  bool IsDragging() const { return isDragging; }

  void Frame() override;
  void Destroyed() override;

private:
  void BeginDragAction(Lib::Ui::DragComponent& drag, const Engine::PointerEvent& event);
  void DragAction(Lib::Ui::DragComponent& drag, const Engine::PointerEvent& event);
  void EndDragAction(Lib::Ui::DragComponent& drag, const Engine::PointerEvent& event);
  bool CanBePlayed() const;
  bool CanStillBeTap() const;
  bool IsOnField(const Engine::PointerEvent& event) const;
  void UnDrag();
  void ShowIndicator(const Engine::PointerEvent& event);
  void UseReleasedCard(const Engine::PointerEvent& event);
  Engine::Coroutine DelayDrop(Engine::PointerEvent event);
  Ref<Engine::Camera> GetFieldCamera() const;

  // A touch can only be a tap while it is below both limits. After that, the card follows the finger even if the finger
  // has hardly moved.
  static constexpr int tapFrames = 10;
  static constexpr double tapSeconds = 2 / 3.;
  // The height at which the area with the player's cards ends and the battlefield begins, as a fraction of the screen's
  // height. To play a card by dragging it, the player has to release it above this height.
  float dragThreshold = 0;
  // If the finger moves further than this, the card follows it. A squared distance in the canvas's world units.
  float tapThreshold = 0;
  float effectRange = 1;
  bool isPlaceable = false;  // The player has to choose a position.

  Ref<BattleButtonController> card;
  Ref<Lib::Ui::DragComponent> drag;
  Ref<Engine::Object> indicator;
  Vector3 startPos, lastPos;
  float initialScale = 1;
  float lastScale = 1;
  int framesFromTap = 0;  // The number of movements since the drag began.
  double dragStartTime = 0;
  bool tapRegister = false;  // True once the card follows the finger, because the touch isn't a tap any more.
  bool isDragging = false;
  bool cancelNext = false;  // Cancel the spell in the next frame.
};

}  // namespace App::Ui
