#pragma once

#include "inbox/inbox_controller.h"
#include "kit/main_frame_handler.h"
#include "ui/event.h"

namespace App::Map {

// The world behind the lobby's section "Battle", with its leagues, regions and missions. It is empty yet.
class WorldMap final : public Engine::Component, public Ui::IWorldMap, public MessagePlace {
public:
  void Show(bool show) override { Owner()->SetActive(show); }
  void Started() override { Lib::Ui::Evt::Event{Lib::Ui::Evt::Types::MapRegionReady}.Send(); }
};

}  // namespace App::Map
