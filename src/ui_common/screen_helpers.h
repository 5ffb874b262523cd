#pragma once

#include <optional>
#include <string>

#include "engine/canvas/rectangle.h"
#include "engine/core/component_class.h"

// Small components for templates.
namespace App::Ui {

// Enlarges a background image until it covers the screen, whatever the screen's aspect ratio.
class BackgroundScaler final : public Engine::Component {
public:
  void Created() override;
  void Frame() override;

private:
  Vector2 originalSize;
};

// Changes its object's layout on screens with an aspect ratio other than 16:9. Only set the values that change. Between
// 16:9 (4:3 for OnHalfScreens) and the derived class's aspect ratio, the layout is interpolated.
class AspectLayout : public Engine::Component {
public:
  std::optional<Engine::Anchors> Anchor;
  std::optional<Vector2> At, Size;
  std::optional<Vector2> Gap;  // Gap of the object's Row or Grid. A Row only uses x.
  float Scale = 1;             // Multiplied by the object's own scale, so that mirrored objects stay mirrored.
  FIELDS(Anchor, At, Size, Gap, Scale)

  void Created() override;
  void Frame() override { ApplyLayout(); }

protected:
  virtual float AspectBlend() const = 0;  // 0 for the original layout, 1 for the changed one.

private:
  void ApplyLayout();
  void AdjustGap(float blendChange);

  struct {
    Engine::Anchors Anchor;
    Vector2 At, Size, Gap;
    Vector3 Scale;
  } original;  // The layout at 16:9.
  float appliedBlend = 0;
};

class OnTablets final : public AspectLayout {  // For screens with an aspect ratio of 4:3.
  float AspectBlend() const override;
};

class OnHalfScreens final : public AspectLayout {  // For half a desktop screen (960x1050). No effect at 4:3 or wider.
  float AspectBlend() const override;
};

class OnLongPhones final : public AspectLayout {  // For screens with an aspect ratio of 2:1 or more.
  float AspectBlend() const override;
};

// Shows a container only while it isn't empty.
class ContainerActivator final : public Engine::Component {
public:
  RequiredRef<Engine::Object> Container;
  FIELDS(Container)
  void Frame() override;
};

// A button that opens a section of the lobby.
class ContentOpener final : public Engine::Component {
public:
  std::string ContentName;     // The section, such as "ShopContent".
  std::string ActivateButton;  // ID of the button to select on the lobby's bar, or empty.
  FIELDS(ContentName, ActivateButton)
  CALLABLE(Open)

  void Open();
  void Created() override;
};

// Placeholder for showing heroes in the player's room with augmented reality, which isn't supported on any device.
namespace ARKitDemo {
inline bool IsSupported() { return false; }
void Open();
}  // namespace ARKitDemo

}  // namespace App::Ui
