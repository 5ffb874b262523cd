#pragma once

#include <string>

#include "base/vector.h"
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

// Shows a container only while there is something in it.
class ContainerActivator final : public Engine::Component {
public:
  Ref<Engine::Object> Container;
  FIELDS(Required(Container))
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
