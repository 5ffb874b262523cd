#pragma once

#include <vector>

#include "engine/core/collider.h"
#include "engine/core/object.h"
#include "engine/draw/sprite_renderer.h"

// A row or column of sprites in the world that the player can scroll within a border.
namespace App::Ui {

// The scrolled content: a row or column of items. The box collider on its object has the combined size of all items.
class ScrollObject final : public Engine::Component {
public:
  enum class ScrollObjType { SOT_HORIZONTAL, SOT_VERTICAL };

  ScrollObjType Type = ScrollObjType::SOT_HORIZONTAL;
  float HorizontalMargin = 0;
  float VerticalMargin = 0;
  float Spacing = 0;
  FIELDS(Type, HorizontalMargin, VerticalMargin, Spacing)
  Ref<Engine::BoxCollider> ObjectSize;

  void AddItem(Engine::Object& item);
  void RemoveItem(Engine::Object& item);  // The other items keep their positions.

  void Created() override;

private:
  void CalculateBoxCollider();

  Vector3 lastItemPosition;
  std::vector<Ref<Engine::SpriteRenderer>> sprites;
};
ENUM_NAMES(ScrollObject::ScrollObjType, SOT_HORIZONTAL, SOT_VERTICAL)

// Lets the player scroll a ScrollObject within a border, which is defined by this object's box collider. Content that
// is larger than the border always fills it, while smaller content stays inside. With Inertia, the content keeps moving
// for a while after a quick swipe.
class ScrollComponent final : public Engine::Component {
public:
  RequiredRef<App::Ui::ScrollObject> ScrollObject;
  Ref<Engine::Object> TestSpriteRes;  // If set, twenty copies of it are added at the start.
  bool ScrollInX = false;
  bool ScrollInY = false;
  bool Inertia = false;
  float InertiaDuration = 1;
  float InertiaSpeed = 1;
  float DecelerationRate = 0.9f;  // The speed is multiplied by this factor every frame.
  FIELDS(ScrollObject, TestSpriteRes, ScrollInX, ScrollInY, Inertia, InertiaDuration, InertiaSpeed, DecelerationRate)

  void Init(const Ref<Engine::Object>& item, int count);
  void DefaultScrollPosition();

  void Created() override;
  void Started() override;
  void PointerDown() override;
  void PointerUp(bool isStillOver) override;
  void Frame() override;

private:
  void ScrollTo(Vector3 position);

  Ref<Engine::BoxCollider> scrollBorder;
  Vector3 inputStartPos;
  Vector3 scrollObjectStartPos;
  Vector3 inertiaDeltaPos;
  double inputStartTime = 0;
  double inertiaEnd = 0;
  float swipeTime = 0;
  bool touchStarted = false;
};

}  // namespace App::Ui
