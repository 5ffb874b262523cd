#include "events/register.h"

#include "events/event_controller.h"
#include "events/event_introduction.h"
#include "events/map_notif_item.h"
#include "ui/window_samples.h"

namespace App {

void RegisterEvents(Engine::World& world) {
  using namespace Ui;
  Engine::ComponentClasses& classes = world.Classes;
  classes.Add<MapNotifItemController>("MapNotifItemController");
  classes.Add<EventWorld>("EventWorld");
  classes.Add<EventView>("EventView");
  classes.Add<EventController>("EventController");
  classes.Add<StaminaController>("StaminaController");
  classes.Add<EventIntroductionController>("EventIntroductionController");

  auto& samples = Lib::Ui::WindowSamples;
  auto event = [](const char* id) { return [id] { return std::make_shared<EventModel>(id); }; };
  samples["EventIntroductionWindow"] = event("cake_run");
  samples["SoloEventWindow"] = event("cake_run");
}

}  // namespace App
