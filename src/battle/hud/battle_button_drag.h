#pragma once

#include "engine/core/coroutine.h"
#include "ui/drag.h"

namespace Engine {
class Camera;
}

namespace App::Ui {

class BattleButtonController;

// Lets the player drag a card onto the battlefield. Most units are summoned when the card is released there, or after a
// tap. A spell can be aimed as soon as the drag starts. On the field, its range is shown, and it is cast where the
// finger is released. If the player holds the card for a while and returns it to the hand, the spell is cancelled.
// Units that have to be placed are aimed like spells.
class BattleButtonDrag final : public Engine::Component {
public:
  void Init(float dragThreshold, float tapThreshold);
  void EnableDrag(bool enable);  // Ends the current drag, if there is one.
  void HideIndicator();
  bool IsDragging() const { return dragging; }

  void Frame() override;
  void Destroyed() override;

private:
  void BeginDragAction(Lib::Ui::DragComponent& drag, const Engine::PointerEvent& event);
  void DragAction(Lib::Ui::DragComponent& drag, const Engine::PointerEvent& event);
  void EndDragAction(Lib::Ui::DragComponent& drag, const Engine::PointerEvent& event);
  bool CanBePlayed() const;
  bool CanBeTap() const;
  bool IsOnField(const Engine::PointerEvent& event) const;
  void UnDrag();
  void ShowIndicator(const Engine::PointerEvent& event);
  void UseReleasedCard(const Engine::PointerEvent& event);
  Engine::Coroutine DelayDrop(Engine::PointerEvent event);
  Ref<Engine::Camera> FieldCamera() const;

  // A touch can only be a tap while it is below both limits. After that, the card follows the finger even if the finger
  // has hardly moved.
  static constexpr int tapFrames = 10;
  static constexpr double tapSeconds = 2 / 3.;
  float dragThreshold = 0;  // The height of the zone that belongs to the hand, as a fraction of the screen's height.
  // If the finger moves further than this, the card follows it. A squared distance in the canvas's world units.
  float tapThreshold = 0;
  float effectRange = 1;
  bool isPlaceable = false;  // The player has to choose a position.

  Ref<BattleButtonController> card;
  Ref<Lib::Ui::DragComponent> drag;
  Ref<Engine::Object> indicator;
  Vector3 startPos, lastPos;
  float originalScale = 1;
  float lastScale = 1;
  int framesFromTap = 0;  // The number of movements since the drag began.
  double dragStartTime = 0;
  bool tapRegister = false;  // True when the card follows the finger.
  bool dragging = false;
  bool cancelNext = false;  // Cancel the spell in the next frame.
};

}  // namespace App::Ui
