// What the screens cost a frame of the main thread, apart from painting them: a leaderboard of 1,000 players in its window
// above the lobby with its cards. Nothing may be laid out again while nothing changes.

#include <algorithm>
#include <chrono>
#include <cstdio>
#include <vector>

#include "../vyx/gallery.h"
#include "engine/canvas/graphic.h"
#include "engine/canvas/layout.h"
#include "engine/canvas/scroll_view.h"
#include "engine/host/host.h"
#include "root/register.h"
#include "ui/ui_manager.h"

using namespace Engine;

// With `hasPictures` it prints how many layouts and pictures were made again, otherwise how long
// the frames took. Both are done for a list at rest first, then for one that moves.
static void ShowLobby(Host& host, bool hasPictures) {
  host.World.LoadScene("Gallery/Lobby");
  host.RunFrames(10);
  Ref<Lib::Ui::UiManager> ui = Lib::Ui::UiManager::Current();
  ui->ShowMainFrame("Cards");
  host.RunFrames(10);
  ui->WindowManager.OpenWindow("GalleryLadderWindow", {}, {.AddBg = true});
  // The window has to be open and settled before the counters are read, or its first layout would
  // count as work that was repeated.
  host.RunFrames(20);
  Ref<ScrollView> list = ui->WindowManager.GetActualWindow()->Owner()->GetBelow<ScrollView>();

  for (float speed : {0.f, 3000.f}) {
    std::vector<double> times(hasPictures ? 10 : 1000);
    // These are running totals, so the output subtracts what they were before the loop.
    int placed = Layout::Placed, built = Graphic::Built;
    for (double& time : times) {
      // Renewed for each frame, so that the list doesn't slow down during the measurement.
      if (speed > 0) list->Velocity = {0, speed};
      auto start = std::chrono::steady_clock::now();
      host.RunFrames(1);
      time = std::chrono::duration<double, std::milli>(std::chrono::steady_clock::now() - start).count();
    }
    // Once sorted, element 500 of the 1,000 times is the median and the last one is the worst.
    std::sort(times.begin(), times.end());
    const char* what = speed > 0 ? "a window with a list that flies along" : "a window above the lobby";
    if (hasPictures) std::printf("%s: %d layouts and %d pictures made again in %zu frames\n", what, Layout::Placed - placed, Graphic::Built - built, times.size());
    else std::printf("%s: %.3f ms a frame, at worst %.3f ms\n", what, times[times.size() / 2], times.back());
  }
}

void MeasureScreens() {
  for (bool hasPictures : {false, true}) {
    HostOptions options;
    options.IsHeadless = true;
    options.HasPictures = hasPictures;
    options.Content = {CONTENT_DIR, BUILT_CONTENT_DIR};
    // Made anew for each pass, so that the counts don't depend on what the timed pass left behind.
    Host host(options);
    App::RegisterGame(host.World);
    RegisterGallery(host.World);
    ShowLobby(host, hasPictures);
  }
}
