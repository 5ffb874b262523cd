#pragma once

#include "engine/core/coroutine.h"
#include "ui/drag.h"

namespace Engine {
class Camera;
}

namespace App::Ui {

class BattleButtonController;

// Lets the player drag a card onto the battlefield. A unit is called when the card is let go there, or after a short
// touch. A spell waits for its aim from the moment when it is taken up, shows on the field what it would reach, and
// falls where the finger leaves; held for a while and brought back, it is taken back.
class BattleButtonDrag final : public Engine::Component {
public:
  void Init(float dragThreshold, float tapThreshold);
  void EnableDrag(bool enable);  // Ends a drag that is under way.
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
  void UseAtFinger(const Engine::PointerEvent& event);
  Engine::Coroutine DelayDrop(Engine::PointerEvent event);
  Ref<Engine::Camera> FieldCamera() const;

  static constexpr int tapFrames = 10;  // Fewer moves than this are a tap. After as many it follows the finger anyway.
  static constexpr double tapSeconds = 2 / 3.;
  float dragThreshold = 0;  // How high the hand's zone is, as a part of the screen.
  float tapThreshold = 0;   // Squared distance in the world of the screen at which the card comes off.
  float effectRange = 1;
  bool isPlaceable = false;  // It has to be aimed.

  Ref<BattleButtonController> card;
  Ref<Lib::Ui::DragComponent> drag;
  Ref<Engine::Object> indicator;
  Vector3 startPos, lastPos;
  float originalScale = 1;
  float lastScale = 1;
  int framesFromTap = 0;
  double dragStartTime = 0;
  bool tapRegister = false;  // The card follows the finger.
  bool dragging = false;
  bool cancelNext = false;  // In the next frame.
};

}  // namespace App::Ui
