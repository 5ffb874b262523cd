#pragma once

#include <string>

#include "base/fields.h"
#include "engine/canvas/rectangle.h"

namespace App::Ui {

// The small world of a live event, behind its windows: a place with somebody in it, and colours of its own. It is the
// template in Prefabs/Ui/Events that has the name of the event's skin; what it calls "Front" stands before all that the
// window shows.
class EventTheme final : public Engine::Component {
public:
  RequiredRef<Engine::Object> Back;
  Ref<Engine::Object> Front;
  FIELDS(Back, Front)

  void Show(const std::string& skin);
  void ApplyColors(Engine::Object& object);  // What is painted "event" here and below gets this event's colours.

  void Started() override;
  void LateFrame() override;

private:
  void PlaceHero(float scale);

  std::string themeName;
  Ref<Engine::Rectangle> hero;     // Who waits there, if anybody.
  Vector2 heroPosition, heroSize;  // On the usual screen.
};

}  // namespace App::Ui
