#pragma once

#include <string>
#include <vector>

#include "base/event.h"
#include "engine/core/collider.h"
#include "engine/core/coroutine.h"
#include "engine/draw/camera.h"
#include "engine/draw/sprite_renderer.h"

namespace App::Vis {

// A picture in the world that can be pressed. It swells, its outline (its first child) shines, and who only wanted to
// push the map doesn't press it.
class SpriteButton final : public Engine::Component {
public:
  Event<> ClickAction;  // Then the UI event Click follows, with the object's name.
  bool Enabled() const { return box->IsEnabled(); }
  void Enable(bool enable) { box->SetEnabled(enable); }

  bool IgnoreClickIfScrolling = true;
  int ScrollPixelTreshold = 15;  // How far a finger may stray, on a screen of 326 dots an inch.
  FIELDS(Named("ClickAction", calls), IgnoreClickIfScrolling, ScrollPixelTreshold, Named("BumpScale", bumpScale),
         Named("BumpDuration", bumpDuration), Named("AlwaysShine", alwaysShine))

  void Created() override;
  void PointerDown() override;
  void PointerUp(bool isStillOver) override;

private:
  // What its template says that a click does: an operation that clips can call, too.
  struct Operation {
    Ref<Engine::Object> On;  // None is the button itself.
    std::string Call, Text;
    FIELDS(On, Call, Text)
  };
  std::vector<Operation> calls;
  void Click();
  float GetScrollTresholdSqr() const;
  Engine::Coroutine Bump(bool down);

  float bumpScale = 1.1f;
  float bumpDuration = 0.1f;
  bool alwaysShine = false;
  Ref<Engine::BoxCollider> box;
  Ref<Engine::SpriteRenderer> outline;
  Vector3 originalScale;
  Vector2 touchDownPos;
  bool touchDownTriggered = false;
  bool isReleasing = false;
  Engine::CoroutineHandle bump;
};

// Puts a picture into a corner of a camera's view, or into its middle, when it is made.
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

// Tells when its picture comes into the sight of any camera, and when it leaves it.
class SpriteVisibility final : public Engine::Component {
public:
  Event<SpriteVisibility&> BecameVisibleAction, BecameInvisibleAction;
  bool IsVisible() const { return Get<Engine::SpriteRenderer>()->IsVisible(); }
  void Init() { VisibilityChanged(IsVisible()); }  // Tells how it is now.
  void VisibilityChanged(bool isSeen) override { (isSeen ? BecameVisibleAction : BecameInvisibleAction)(*this); }
};

// Whether a part of the scenery can ever be seen from a field between these two ends.
struct SpriteRendererCuller {
  static bool IsVisible(const Rect& bounds, float xMin, float xMax) {
    float width = xMax - xMin;
    return bounds.x + bounds.width >= xMin - (width / 2) && bounds.x <= xMax + (width * 0.75f);
  }
};

}  // namespace App::Vis
