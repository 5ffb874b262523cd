#pragma once

#include <string>
#include <vector>

#include "base/event.h"
#include "engine/core/collider.h"
#include "engine/core/coroutine.h"
#include "engine/draw/camera.h"
#include "engine/draw/sprite_renderer.h"

namespace App::Vis {

// A button in the world. While pressed, it grows and highlights its outline, which is its first child. If
// IgnoreClickIfScrolling is set, a touch that moves too far, for example to scroll the map, doesn't count as a click.
class SpriteButton final : public Engine::Component {
public:
  Event<> ClickAction;  // Sent on a click, before the UI event "Click".
  bool Enabled() const { return box->IsEnabled(); }
  void Enable(bool enable) { box->SetEnabled(enable); }

  bool IgnoreClickIfScrolling = true;
  int ScrollPixelTreshold = 15;  // How far the finger may move during a click, in pixels at 326 dpi.
  FIELDS(Named("ClickAction", operations), IgnoreClickIfScrolling, ScrollPixelTreshold, Named("BumpScale", bumpScale),
         Named("BumpDuration", bumpDuration), Named("AlwaysShine", alwaysShine))

  void Created() override;
  void PointerDown() override;
  void PointerUp(bool isStillOver) override;

private:
  // A component operation (see CALLABLE) that is called on a click. Defined in the template.
  struct Operation {
    Ref<Engine::Object> On;  // Null for the button's own object.
    std::string Call, Text;
    FIELDS(On, Call, Text)
  };
  std::vector<Operation> operations;
  void Click();
  float GetScrollTresholdSqr() const;
  Engine::Coroutine AnimatePress(bool isPressing);

  float bumpScale = 1.1f;
  float bumpDuration = 0.1f;
  bool alwaysShine = false;
  Ref<Engine::BoxCollider> box;
  Ref<Engine::SpriteRenderer> outline;
  Vector3 originalScale;
  Vector2 touchDownPos;
  bool touchDownTriggered = false;
  bool isReleasing = false;
  Engine::CoroutineHandle pressAnimation;
};

// On creation, places its sprite in a corner or in the centre of a camera's view.
class SpriteAnchor final : public Engine::Component {
public:
  enum class Anchor { LeftTop, RightTop, LeftBottom, RightBottom, Center };
  Ref<Engine::Camera> Camera;
  void Init();
  void Created() override { Init(); }
  FIELDS(Camera, Named("Anchor", anchor))

private:
  Anchor anchor = Anchor::Center;
};
ENUM_NAMES(SpriteAnchor::Anchor, LeftTop, RightTop, LeftBottom, RightBottom, Center)

// Reports when its sprite becomes visible to a camera, and when it is no longer visible to any.
class SpriteVisibility final : public Engine::Component {
public:
  Event<SpriteVisibility&> BecameVisibleAction, BecameInvisibleAction;
  bool IsVisible() const { return Get<Engine::SpriteRenderer>()->IsVisible(); }
  void Init() { VisibilityChanged(IsVisible()); }  // Reports the current state.
  void VisibilityChanged(bool isVisible) override { (isVisible ? BecameVisibleAction : BecameInvisibleAction)(*this); }
};

// Determines whether part of the scenery can come into view during a battle. The field extends from `xMin` to `xMax`.
struct SpriteRendererCuller {
  static bool IsVisible(const Rect& bounds, float xMin, float xMax) {
    float width = xMax - xMin;
    return bounds.x + bounds.width >= xMin - (width / 2) && bounds.x <= xMax + (width * 0.75f);
  }
};

}  // namespace App::Vis
