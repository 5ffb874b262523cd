// Measures the main-thread time per frame, without rendering, while a window with a leaderboard of 1,000 players is
// open above the lobby's cards. While nothing changes, no layout should be updated.

#include <algorithm>
#include <cstdio>
#include <vector>

#include "../vyx/gallery.h"
#include "engine/canvas/graphic.h"
#include "engine/canvas/layout.h"
#include "engine/canvas/scroll_view.h"
#include "engine/draw/graphics.h"
#include "engine/draw/scene_renderer.h"
#include "engine/host/host.h"
#include "engine/system/program_folder.h"
#include "engine/system/thread_cpu_time.h"
#include "startup/register.h"
#include "ui/ui_manager.h"

using namespace Engine;

// Without graphics, measures only the time. With graphics, also counts updated layouts and rebuilt meshes, and
// subtracts the graphics driver's time.
static void MeasureLobby(Host& host) {
  const Graphics* graphics = SceneRenderer::Current()->Graphics;
  SceneRenderer::Current()->ShouldPaintScreen = true;
  host.World.LoadScene("Gallery/Lobby");
  host.RunFrames(10);
  Ref<Lib::Ui::UiManager> ui = Lib::Ui::UiManager::Current();
  ui->ShowMainFrame("Cards");
  host.RunFrames(10);
  ui->WindowManager.OpenWindow("GalleryLadderWindow");
  host.RunFrames(20);
  Ref<ScrollView> list = ui->WindowManager.GetActualWindow()->Owner()->FindInChildren<ScrollView>();

  for (float speed : {0.f, 3000.f}) {
    std::vector<double> times(graphics ? 30 : 1000);  // Fewer frames with graphics, because they take much longer.
    int layoutsBefore = Layout::UpdateCount, buildsBefore = Graphic::BuildCount;
    for (double& time : times) {
      if (speed > 0) list->Velocity = {0, speed};  // Set it every frame, because the list slows down by itself.
      double driverBefore = graphics ? graphics->DriverSeconds : 0;
      double start = ThreadCpuTime();
      host.RunFrames(1);
      double cpuSeconds = ThreadCpuTime() - start;
      double driverSeconds = graphics ? graphics->DriverSeconds - driverBefore : 0;
      time = 1000 * (cpuSeconds - driverSeconds);
    }
    std::sort(times.begin(), times.end());
    std::printf("%s%s: %.3f ms per frame (95 %% below %.3f ms)",
                speed > 0 ? "scrolling its list" : "a leaderboard above the lobby", graphics ? ", with graphics" : "",
                times[times.size() / 2], times[times.size() * 19 / 20]);
    if (graphics)
      std::printf("; %d layouts and %d meshes rebuilt in %zu frames", Layout::UpdateCount - layoutsBefore,
                  Graphic::BuildCount - buildsBefore, times.size());
    std::puts("");
  }
}

void MeasureScreens() {
  for (bool hasGraphics : {false, true}) {
    HostOptions options;
    options.IsHeadless = true;
    options.HasGraphics = hasGraphics;
    options.Content = ContentFolders();
    Host host(options);
    App::RegisterGame(host.World);
    RegisterGallery(host.World);
    MeasureLobby(host);
  }
}
