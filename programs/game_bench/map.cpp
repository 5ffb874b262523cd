// Measures how long a region of the world map takes to appear, and what a frame costs while the player drags it.

#include <algorithm>
#include <cstdio>
#include <vector>

#include "../vyx/gallery.h"
#include "base/json.h"
#include "engine/core/input.h"
#include "engine/core/templates.h"
#include "engine/draw/graphics.h"
#include "engine/draw/scene_renderer.h"
#include "engine/host/host.h"
#include "engine/system/program_folder.h"
#include "engine/system/thread_cpu_time.h"
#include "map/world_map.h"
#include "startup/register.h"
#include "ui/main_frame.h"
#include "ui/ui_manager.h"

using namespace Engine;

template <class Work>
static double MeasureCpuMs(const Work& work) {
  const Graphics* graphics = SceneRenderer::Current()->Graphics;
  double driverBefore = graphics ? graphics->DriverSeconds : 0;
  double start = ThreadCpuTime();
  work();
  double cpuSeconds = ThreadCpuTime() - start;
  // The drawing time isn't counted, because it depends on the graphics driver.
  double drawingSeconds = graphics ? graphics->DriverSeconds - driverBefore : 0;
  return 1000 * (cpuSeconds - drawingSeconds);
}

// Adds missions to the meadow, so that there are more missions on its path than on any path in the real game.
static void AddTestMissions(Assets& assets) {
  constexpr int addedMissions = 18;
  Json missions;
  std::string slots;
  for (int i = 0; i < addedMissions; i++) {
    missions.Set("more" + std::to_string(i),
                 Json::Object({{"League", 1}, {"Region", 1}, {"Order", 100 + i}, {"Type", "Main"}}));
    int x = i % 9 - 4, y = i / 9;  // Two rows of nine missions.
    slots += R"({"MapSlot": {}, "at": [)" + std::to_string(x) + ", " + std::to_string(y) + "]}, ";
  }
  Json world = Json::Parse(assets.Read("Data/gamedb", ".json"));
  world.Merge(Json::Object({{"Missions", missions}}));
  assets.AddText("Data/gamedb.json", world.Write());
  const std::string path = "Prefabs/Map/Leagues/Meadow", insertAfter = R"("PvpSlotsRoot", "children": [)";
  std::string meadow = assets.Read(path, ".json");
  assets.AddText(path + ".json", meadow.insert(meadow.find(insertAfter) + insertAfter.size(), slots));
}

// Measures how long regions take to appear. The first region is measured again at the end, when some of its resources
// have already been loaded.
static void MeasureRegions(Host& host, App::Map::WorldMap& map) {
  for (const App::Map::LeagueTierPair& regionId : {App::Map::LeagueTierPair{1, 1}, {1, 2}, {1, 1}}) {
    double buildTime = MeasureCpuMs([&] { map.Show(regionId); }), frameTime = MeasureCpuMs([&] { host.RunFrames(1); });
    std::printf("region %d with %zu pins: created in %.1f ms, first frame %.1f ms\n", regionId.TierIndex,
                map.Region()->GetMissions().size(), buildTime, frameTime);
    host.RunFrames(200);  // Let the map come to rest before the next region is measured.
  }
}

static void MeasureDragging(Host& host, bool hasGraphics) {
  std::vector<double> times;
  for (int i = 0; i < 120; i++) {
    Vector2 touchPosition{400 + 6.F * float(i % 60), 400};  // Returns to the start after 60 frames.
    if (i == 0) Input.Press(0, touchPosition);
    else Input.Move(0, touchPosition);
    times.push_back(MeasureCpuMs([&] { host.RunFrames(1); }));
  }
  std::sort(times.begin(), times.end());
  std::printf("dragging the map%s: %.3f ms per frame (95 %% below %.3f ms)\n", hasGraphics ? ", with graphics" : "",
              times[times.size() / 2], times[times.size() * 19 / 20]);
}

static void MeasureMapInLobby(bool hasGraphics) {
  HostOptions options;
  options.IsHeadless = true;
  options.HasGraphics = hasGraphics;
  options.Content = ContentFolders();
  Host host(options);
  App::RegisterGame(host.World);
  RegisterGallery(host.World);
  AddTestMissions(host.World.Assets);
  // Loading the map's scene would replace the gallery's lobby. As a prefab, the map can be added to the lobby.
  host.World.Assets.AddText("Prefabs/Map.json", host.World.Assets.Read("Scenes/MapScene", ".json"));
  SceneRenderer::Current()->ShouldPaintScreen = true;
  host.World.LoadScene("Gallery/Lobby");
  host.RunFrames(10);
  Lib::Ui::UiManager& ui = *Lib::Ui::UiManager::Current();
  ui.ShowMainFrame("Cards");
  host.RunFrames(2);
  ui.GetController<Lib::Ui::MainFrameController>()->OpenContent("PveContent");
  Ref<App::Map::WorldMap> map =
      Instantiate(host.World.Templates.Load("Prefabs/Map"))->FindInChildren<App::Map::WorldMap>();
  MeasureRegions(host, *map);
  MeasureDragging(host, hasGraphics);
}

void MeasureMap() {
  for (bool hasGraphics : {false, true}) MeasureMapInLobby(hasGraphics);
}
