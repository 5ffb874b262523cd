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
  if (!sprite) throw Error(item.Name + " can't be scrolled: it has no sprite");
  if (Type == ScrollObjType::SOT_HORIZONTAL) lastItemPosition.x += Spacing + SizeOf(*sprite).x;
  else lastItemPosition.y += Spacing + SizeOf(*sprite).y;
  sprites.push_back(sprite);
  CalculateBoxCollider();
}

void ScrollObject::RemoveItem(Engine::Object& item) {
  std::erase(sprites, item.Get<Engine::SpriteRenderer>());
  item.Destroy();
  CalculateBoxCollider();
}

void ScrollObject::CalculateBoxCollider() {
  bool isRow = Type == ScrollObjType::SOT_HORIZONTAL;
  Vector2 size = {2 * HorizontalMargin, 2 * VerticalMargin}, first;
  if (!sprites.empty()) {
    first = SizeOf(*sprites[0]);
    float all = Spacing * float(sprites.size() - 1);
    for (const auto& sprite : sprites) all += isRow ? SizeOf(*sprite).x : SizeOf(*sprite).y;
    size += isRow ? Vector2(all, first.y) : Vector2(first.x, all);
  }
  ObjectSize->Size = size;
  ObjectSize->Offset = sprites.empty() ? Vector2()
                       : isRow         ? Vector2(size.x / 2 - first.x / 2, 0)
                                       : Vector2(0, size.y / 2 - first.y / 2);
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
  scrollObjectStartPos = ScrollObject->Owner()->Position();
  inertiaEnd = Engine::Time.Now + InertiaDuration;
}

void ScrollComponent::Frame() {
  if (touchStarted) return ScrollTo(scrollObjectStartPos + PointerInWorld() - inputStartPos);
  if (!Inertia || Engine::Time.Now >= inertiaEnd) return;
  float quickness = 5 - 10 * swipeTime;
  scrollObjectStartPos += inertiaDeltaPos * (Engine::Time.Step * InertiaSpeed * quickness);
  ScrollTo(scrollObjectStartPos);
  inertiaDeltaPos = inertiaDeltaPos * DecelerationRate;
}

// Limits the position of content with this size and offset on one axis.
static float ClampPosition(float position, float size, float offset, float min, float max) {
  float first = min + size / 2 - offset, last = max - size / 2 - offset;
  return std::clamp(position, std::min(first, last), std::max(first, last));
}

void ScrollComponent::ScrollTo(Vector3 position) {
  Engine::Object& content = *ScrollObject->Owner();
  const Engine::BoxCollider& box = *ScrollObject->ObjectSize;
  Rect border = scrollBorder->WorldBounds();
  Vector3 now = content.Position();
  content.SetPosition(
      {ScrollInX ? ClampPosition(position.x, box.Size.x, box.Offset.x, border.x, border.Max().x) : now.x,
       ScrollInY ? ClampPosition(position.y, box.Size.y, box.Offset.y, border.y, border.Max().y) : now.y, 0});
}

void ScrollComponent::DefaultScrollPosition() {
  Engine::Object& content = *ScrollObject->Owner();
  Rect border = scrollBorder->WorldBounds();
  Vector3 now = content.Position();
  Vector2 half = ScrollObject->ObjectSize->Size / 2;
  content.SetPosition({ScrollInX ? border.x + half.x : now.x, ScrollInY ? border.y + half.y : now.y, 0});
}

}  // namespace App::Ui
