#pragma once

#include <optional>
#include <string>

#include "engine/canvas/rectangle.h"
#include "engine/core/component_class.h"

// Small things that templates put on their objects.
namespace App::Ui {

// A picture behind everything grows until it covers the screen, whatever the screen's shape.
class BackgroundScaler final : public Engine::Component {
public:
  void Created() override;
  void Frame() override;

private:
  Vector2 own;
};

// Tells how its object stands on screens of another shape; only what differs. Between 16:9 and that shape it stands in
// between.
class AspectLayout : public Engine::Component {
public:
  std::optional<Engine::Anchors> Anchor;
  std::optional<Vector2> At, Size;
  std::optional<Vector2> Gap;  // Of the layout on it. A row has but one, and takes x.
  float Scale = 1;             // Times its own, so who is mirrored stays mirrored.
  FIELDS(Anchor, At, Size, Gap, Scale)

  void Created() override;
  void Frame() override { ApplyLayout(); }

protected:
  virtual float AspectBlend() const = 0;  // 0 at 16:9, 1 at the other shape.

private:
  void ApplyLayout();
  void AdjustGap(float share);

  struct {
    Engine::Anchors Anchor;
    Vector2 At, Size, Gap;
    Vector3 Scale;
  } own;  // At 16:9.
  float appliedShare = 0;
};

class OnTablets final : public AspectLayout {  // 4:3
  float AspectBlend() const override;
};

class OnHalfScreens final : public AspectLayout {  // Of a desktop: 960x1050. From 4:3 on.
  float AspectBlend() const override;
};

class OnLongPhones final : public AspectLayout {  // 2:1 and longer.
  float AspectBlend() const override;
};

// Shows a container only while there is something in it.
class ContainerActivator final : public Engine::Component {
public:
  RequiredRef<Engine::Object> Container;
  FIELDS(Container)
  void Frame() override;
};

// A button that leads to a section of the lobby.
class ContentOpener final : public Engine::Component {
public:
  std::string ContentName;     // "ShopContent".
  std::string ActivateButton;  // The one on the lobby's bar that is pressed from then on; empty for none.
  FIELDS(ContentName, ActivateButton)
  CALLABLE(Open)

  void Open();
  void Created() override;
};

// Heroes on the player's own table, through the camera. This device can't.
namespace ARKitDemo {
inline bool IsSupported() { return false; }
void Open();
}  // namespace ARKitDemo

}  // namespace App::Ui
