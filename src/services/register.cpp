#include "services/register.h"

#include "services/diagnostics.h"
#include "services/frame_rate_monitor.h"

namespace App {

void RegisterServices(Engine::World& world) {
  world.Classes.Add<Vis::FrameMeasure, SmartlookManager, ZoomDataCollector>();
}

}  // namespace App
