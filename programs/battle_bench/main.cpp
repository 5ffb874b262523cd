// Measures a battle with many units. For details and goals, see `battle_bench --help`.

#include <algorithm>
#include <chrono>
#include <cstdio>
#include <thread>
#include <vector>

#include "../../tests/allocations.h"
#include "../../tests/folder.h"
#include "../bench_arguments.h"
#include "../memory_usage.h"
#include "battle/view/battle_visual.h"
#include "battle/view/scenario_session.h"
#include "engine/draw/camera.h"
#include "engine/draw/graphics.h"
#include "engine/draw/scene_renderer.h"
#include "engine/host/host.h"
#include "engine/system/program_folder.h"
#include "engine/system/thread_cpu_time.h"
#include "figure/visual.h"
#include "res/sound_manager.h"
#include "startup/register.h"
#include "startup/root.h"
#include "ui/game.h"
#include "ui/kv_ui_config.h"

using namespace Engine;
using namespace App;

namespace {

constexpr const char* help = R"(Usage: battle_bench

Measures what a battle costs the main thread, not counting rendering. Loads a battle with eight cards on each side and
lets sixty of their units fight.

The goals:
  loading       1 s
  each frame    2 ms for the units, never more than 16 ms in total, and no allocations while nothing new appears
  images        all of them fit into texture memory
  memory        450 MB, including 100 MB for the software renderer and 90 MB that would be on the graphics card
)";

double MillisecondsSince(double start) { return (ThreadCpuTime() - start) * 1000; }

struct Cost {
  // Milliseconds per frame. On a busy machine, `Best` is the most reliable value.
  double Best = 0, Median = 0, Worst = 0;
  double Allocations = 0;
};

Cost Measure(Host& host, int frames) {
  SceneRenderer::Current()->ShouldPaintScreen = true;
  host.RunFrames(5);  // The first frames also load images.
  Graphics& graphics = *SceneRenderer::Current()->Graphics;
  std::vector<double> times;
  times.reserve(size_t(frames));
  size_t allocationsBefore = allocations;
  for (int frame = 0; frame < frames; ++frame) {
    double driverBefore = graphics.DriverSeconds;
    double start = ThreadCpuTime();
    host.RunFrames(1);
    // The drawing time isn't counted, because it depends on the graphics driver.
    double drawingTime = (graphics.DriverSeconds - driverBefore) * 1000;
    times.push_back(MillisecondsSince(start) - drawingTime);
  }
  Cost cost{.Allocations = double(allocations - allocationsBefore) / frames};
  std::ranges::sort(times);
  cost.Best = times[times.size() / 20];  // Ignores the fastest 5 %, which may be outliers.
  cost.Median = times[times.size() / 2];
  cost.Worst = times.back();
  SceneRenderer::Current()->ShouldPaintScreen = false;
  return cost;
}

}  // namespace

int main(int count, char** arguments) {
  if (count > 1) ShowHelp(help, arguments[1]);
  Folder device;  // A temporary folder, so that the player's own data isn't touched.
  // A small screen, because it renders faster.
  Host host({.Width = 320, .Height = 180, .IsHeadless = true, .Content = ContentFolders()});
  RegisterGame(host.World);
  // Replaces the session that plays the player's own battles.
  host.World.Classes.Add<Vis::ScenarioSession>("BattleSession");
  Vis::ScenarioSession::Scenario = std::make_shared<Battle::Scenario>(
      Battle::Scenario::Load(ProgramFolder() + "/source_content/../tests/battle/view/crowd.json"));
  SceneRenderer::Current()->Graphics->ShouldCountPixels = true;
  Root::Start.DataFolder = device.Path;
  Root::Instance();  // Creates the game's services, but doesn't start the game, so load its sounds here.
  Game().SoundManager->LoadSoundDef();

  Ref<Vis::BattleSession> session;
  for (const char* round : {"first", "second"}) {
    host.World.LoadScene(Ui::KvUiConfig::Scene::Game);
    double start = ThreadCpuTime();
    int frames = 0;
    for (bool isLoaded = false; !isLoaded; ++frames) {
      host.RunFrames(1);
      Ref<Vis::BattleSession> currentSession = host.World.Get<Vis::BattleSession>();
      // The session of the first battle still exists when the second one starts to load.
      bool isNewSession = currentSession && currentSession != session;
      isLoaded = isNewSession && currentSession->BattleLogic() && currentSession->BattleLogic()->PlayTime > 0;
      if (isLoaded) session = currentSession;
    }
    std::printf("loading the %s battle: %d frames, %.0f ms of CPU time\n", round, frames, MillisecondsSince(start));
  }

  auto print = [&](const Cost& cost) {
    Vis::BattleVisualManager& bodies = session->BattleVisual()->Manager;
    auto units = std::ranges::count_if(bodies.VisualEntities(),
                                       [](const auto& body) { return body->Type == Vis::VisType::Unit; });
    std::printf("%td units: %.3f ms per frame (min. %.3f, max. %.3f), %.2f allocations\n", units, cost.Median,
                cost.Best, cost.Worst, cost.Allocations);
  };
  Cost withoutUnits = Measure(host, 20);
  print(withoutUnits);
  constexpr int framesPerSecond = 30;
  host.RunFrames(25 * framesPerSecond);  // Until there are many units.
  const Graphics& graphics = *SceneRenderer::Current()->Graphics;
  int callsBefore = graphics.DrawCalls, uploadsBefore = graphics.ImagesUploaded;
  double pixelsBefore = graphics.PixelsDrawn;
  constexpr int frames = 600;
  Cost withUnits = Measure(host, frames);
  print(withUnits);
  std::printf("of this for the units: %.3f ms (min. %.3f)\n", withUnits.Median - withoutUnits.Median,
              withUnits.Best - withoutUnits.Best);
  std::this_thread::sleep_for(std::chrono::seconds(1));  // Wait for the software renderer, which lags behind.
  std::printf(
      "memory: %.0f MB (max. %.0f); images: %d uploaded, %d didn't fit; per frame: %d draw calls, overdraw %.1f\n",
      MemoryUsage("VmRSS"), MemoryUsage("VmHWM"), graphics.ImagesUploaded - uploadsBefore, graphics.MaxUnplaced,
      (graphics.DrawCalls - callsBefore) / frames,
      (graphics.PixelsDrawn - pixelsBefore) / frames / Screen.Width / Screen.Height);
}
