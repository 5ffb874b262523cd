#pragma once

#include <string>

#include "base/fields.h"
#include "engine/canvas/rectangle.h"

namespace App::Ui {

// The theme of a live event's windows: a background with a character, and its own colours. The template is
// "Prefabs/Ui/Events/<skin>", or AnyEvent if the event's skin has none. Its "Front" object is drawn in front of the
// window's content.
class EventTheme final : public Engine::Component {
public:
  RequiredRef<Engine::Object> Back;
  Ref<Engine::Object> Front;
  FIELDS(Back, Front)

  void Show(const std::string& skin);
  // Recolours the images in `object` whose style ends with "event", if the event defines colours for that style.
  void ApplyColors(Engine::Object& object);

  void Started() override;
  void LateFrame() override;

private:
  void PlaceHero(float backgroundScale);

  std::string themeName;
  Ref<Engine::Rectangle> hero;     // The character, or null if the theme has none.
  Vector2 heroPosition, heroSize;  // As defined in the template, for phone screens.
};

}  // namespace App::Ui
