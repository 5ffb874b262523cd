/*
 * Lines up sprites in a row or column and moves the whole line within a border when the player
 * drags or swipes. ScrollObject places the items and recalculates a box with their combined size
 * after each change; ScrollComponent uses that box to limit the movement. PointerDown records the
 * starting point, Frame follows the pointer until PointerUp, and a quick swipe then adds a slowing
 * movement. Dragging and inertia both go through ScrollTo, which clamps the position.
 */
#include "ui/world_scroller.h"

#include <algorithm>

#include "engine/core/frame_time.h"
#include "engine/core/input.h"
#include "engine/core/templates.h"
#include "engine/core/world.h"
#include "engine/draw/camera.h"

namespace App::Ui {

// ScrollObject

void ScrollObject::Created() {
  ObjectSize = Owner()->GetOrAdd<Engine::BoxCollider>();
  ObjectSize->SetEnabled(false);
  // Despite its name, this is the position of the next item, so the first one is placed at the
  // margins.
  lastItemPosition = {HorizontalMargin, VerticalMargin, 0};
}

static Vector2 SizeOf(const Engine::SpriteRenderer& sprite) {
  Vector2 size = sprite.LocalBounds().Size();
  Vector3 scale = sprite.Owner()->LocalScale();
  return {size.x * scale.x, size.y * scale.y};
}

void ScrollObject::AddItem(Engine::Object& item) {
  item.SetParent(Owner());
  item.SetLocalPosition(lastItemPosition);
  Ref<Engine::SpriteRenderer> sprite = item.Get<Engine::SpriteRenderer>();
  if (!sprite) throw Error(item.Name + " can't be added to a ScrollObject: it has no SpriteRenderer");
  if (Type == ScrollObjType::SOT_HORIZONTAL) lastItemPosition.x += Spacing + SizeOf(*sprite).x;
  else lastItemPosition.y += Spacing + SizeOf(*sprite).y;
  sprites.push_back(sprite);
  CalculateBoxCollider();
}

void ScrollObject::RemoveItem(Engine::Object& item) {
  // The sprite has to leave the list before its object is destroyed, because CalculateBoxCollider
  // dereferences every entry.
  std::erase(sprites, item.Get<Engine::SpriteRenderer>());
  item.Destroy();
  CalculateBoxCollider();
}

// For a row of three items of 2 by 1 with Spacing 0.5 and no margins, the length is 1 + 6 = 7.
// Offset.x becomes 3.5 - 1 = 2.5, so the box reaches from -1 to 6.
void ScrollObject::CalculateBoxCollider() {
  ObjectSize->Size = {2 * HorizontalMargin, 2 * VerticalMargin};
  ObjectSize->Offset = {};
  // Without items, size() - 1 below would wrap around and there would be no sprites[0].
  if (sprites.empty()) return;
  bool isRow = Type == ScrollObjType::SOT_HORIZONTAL;
  float length = Spacing * float(sprites.size() - 1);
  for (const auto& sprite : sprites) length += isRow ? SizeOf(*sprite).x : SizeOf(*sprite).y;
  Vector2 first = SizeOf(*sprites[0]);
  ObjectSize->Size += isRow ? Vector2(length, first.y) : Vector2(first.x, length);
  // Items are positioned by their centres, so the box begins half an item before the origin.
  if (isRow) ObjectSize->Offset.x = ObjectSize->Size.x / 2 - first.x / 2;
  else ObjectSize->Offset.y = ObjectSize->Size.y / 2 - first.y / 2;
}

// ScrollComponent

static Vector3 PointerInWorld() {
  Ref<Engine::Object> cameraObject = Engine::World::Current().FindTagged("MainCamera");
  Ref<Engine::Camera> camera = cameraObject ? cameraObject->Get<Engine::Camera>() : nullptr;
  return camera ? camera->ToWorld(Engine::Input.Pointer(), 0) : Vector3();
}

void ScrollComponent::Created() { scrollBorder = Get<Engine::BoxCollider>(); }

void ScrollComponent::Started() {
  if (TestSpriteRes) Init(TestSpriteRes, 20);
}

void ScrollComponent::Init(const Ref<Engine::Object>& item, int count) {
  for (int i = 0; i < count; i++) ScrollObject->AddItem(*Engine::Instantiate(item));
}

void ScrollComponent::PointerDown() {
  touchStarted = true;
  inputStartPos = PointerInWorld();
  scrollObjectStartPos = ScrollObject->Owner()->Position();
  inputStartTime = Engine::Time.Now;
}

void ScrollComponent::PointerUp(bool) {
  constexpr float longestSwipe = 0.5f;
  touchStarted = false;
  swipeTime = float(Engine::Time.Now - inputStartTime);
  if (!Inertia || swipeTime >= longestSwipe) return;
  inertiaDeltaPos = PointerInWorld() - inputStartPos;
  // Frame adds the inertia to this position, so it has to start from where the drag has left the
  // content.
  scrollObjectStartPos = ScrollObject->Owner()->Position();
  inertiaEnd = Engine::Time.Now + InertiaDuration;
}

void ScrollComponent::Frame() {
  if (touchStarted) return ScrollTo(scrollObjectStartPos + PointerInWorld() - inputStartPos);
  if (!Inertia || Engine::Time.Now >= inertiaEnd) return;
  float speed = 5 - 10 * swipeTime;  // From 5 for the shortest swipe down to 0 for the longest one (longestSwipe).
  // After a swipe of 0.1 seconds, the speed is 4. With a distance of 1, a Step of 0.02 and an
  // InertiaSpeed of 1, the content moves by 0.08 in this frame.
  scrollObjectStartPos += inertiaDeltaPos * (Engine::Time.Step * InertiaSpeed * speed);
  ScrollTo(scrollObjectStartPos);
  inertiaDeltaPos = inertiaDeltaPos * DecelerationRate;
}

// Clamps the position of content with this size and offset along one axis.
static float ClampPosition(float position, float size, float offset, float min, float max) {
  // The positions at which the content touches either end. If the content is larger than the area, `first` is greater.
  float first = min + size / 2 - offset, last = max - size / 2 - offset;
  // std::clamp needs its lower limit first. In an area from 0 to 10 with no offset, content of
  // size 4 can be at 2 to 8, while content of size 20 has `first` = 10 and `last` = 0 and can be
  // at 0 to 10.
  return std::clamp(position, std::min(first, last), std::max(first, last));
}

void ScrollComponent::ScrollTo(Vector3 position) {
  Engine::Object& content = *ScrollObject->Owner();
  const Engine::BoxCollider& box = *ScrollObject->ObjectSize;
  Rect border = scrollBorder->WorldBounds();
  Vector3 target = content.Position();
  target.z = 0;
  if (ScrollInX) target.x = ClampPosition(position.x, box.Size.x, box.Offset.x, border.x, border.Max().x);
  if (ScrollInY) target.y = ClampPosition(position.y, box.Size.y, box.Offset.y, border.y, border.Max().y);
  content.SetPosition(target);
}

void ScrollComponent::DefaultScrollPosition() {
  Engine::Object& content = *ScrollObject->Owner();
  Rect border = scrollBorder->WorldBounds();
  Vector2 halfSize = ScrollObject->ObjectSize->Size / 2;
  Vector3 target = content.Position();
  target.z = 0;
  if (ScrollInX) target.x = border.x + halfSize.x;
  if (ScrollInY) target.y = border.y + halfSize.y;
  content.SetPosition(target);
}

}  // namespace App::Ui
