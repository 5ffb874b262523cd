#pragma once

#include "engine/core/coroutine.h"
#include "ui/drag.h"

namespace Engine {
class Camera;
}

namespace App::Ui {

class BattleButtonController;

// Lets the player drag a card onto the battlefield. Most units are summoned when their card is dropped there or tapped.
// Spells and units that need a position are aimed: a ring on the lane shows their range, and they are used where the
// card is dropped. Dragging the card back to the hand cancels them. If the card is only tapped, they wait to be aimed.
class BattleButtonDrag final : public Engine::Component {
public:
  void Init(float dragThreshold, float tapThreshold);
  void EnableDrag(bool enable);  // Also ends the current drag, if any.
  void HideIndicator();
  bool IsDragging() const { return isDragging; }

  void Frame() override;
  void Destroyed() override;

private:
  void BeginDragAction(Lib::Ui::DragComponent& drag, const Engine::PointerEvent& event);
  void DragAction(Lib::Ui::DragComponent& drag, const Engine::PointerEvent& event);
  void EndDragAction(Lib::Ui::DragComponent& drag, const Engine::PointerEvent& event);
  void EndEarlyDrag(Lib::Ui::DragComponent& drag, const Engine::PointerEvent& event);
  bool CanBePlayed() const;
  bool CanStillBeTap() const;
  bool IsOnField(const Engine::PointerEvent& event) const;
  void UnDrag();
  void ShowIndicator(const Engine::PointerEvent& event);
  void UseReleasedCard(const Engine::PointerEvent& event);
  Engine::Coroutine DelayDrop(Engine::PointerEvent event);
  Ref<Engine::Camera> GetFieldCamera() const;

  // A touch stops counting as a tap once it reaches either of these limits. From then on, the card follows the finger,
  // even if the finger has hardly moved.
  static constexpr int tapFrames = 10;
  static constexpr double tapSeconds = 2 / 3.;
  // The boundary between the hand and the battlefield, as a fraction of the screen height. Dragged cards are only
  // played if they are released above it.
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
  int framesFromTap = 0;  // The number of movement events since the drag began.
  double dragStartTime = 0;
  bool tapRegister = false;  // True once the touch is no longer a tap, so the card follows the finger.
  bool isDragging = false;
  bool cancelNext = false;  // The spell will be cancelled next frame.
};

}  // namespace App::Ui
