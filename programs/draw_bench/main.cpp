// Measures the cost of rendering a full frame. See `draw_bench --help`.

#include <algorithm>
#include <cstdio>
#include <vector>

#include "../../tests/allocations.h"
#include "../bench_arguments.h"
#include "engine/core/animator.h"
#include "engine/draw/camera.h"
#include "engine/draw/graphics.h"
#include "engine/draw/scene_renderer.h"
#include "engine/draw/sprite_renderer.h"
#include "engine/host/host.h"
#include "engine/system/program_folder.h"
#include "engine/system/thread_cpu_time.h"
#include "figure/figure.h"
#include "figure/paths.h"
#include "figure/register.h"
#include "motion/register.h"

namespace {

using namespace Engine;

// Builds a fixed scene in a headless host and measures it twice with the same function, first with
// walking figures and then with all animators stopped. Driver time, draw calls and allocations are
// running totals, so the cost of a frame or a series is the difference between two readings. The
// scene isn't rebuilt in between, so the two results differ only by what the animation costs.
constexpr const char* help = R"(Usage: draw_bench [SCREENSHOT.png]

Measures what a full frame costs: the main thread's time without that of the graphics driver, the draw calls and the
memory allocations. The scene has 2,000 objects: 60 walking figures of 16 kinds, 150 trees, a canvas with widgets on top
of them, and idle objects. It is measured a second time with everything at rest.

SCREENSHOT.png is where to save an image of the scene.
)";

// Counts each object and everything below it. An empty list gives 0, which ends the recursion.
int CountObjects(const std::vector<Ref<Object>>& objects) {
  int count = 0;
  for (const Ref<Object>& object : objects) count += 1 + CountObjects(object->Children());
  return count;
}

void CreateScene(World& world) {
  const char* kinds[] = {"Peasant1", "Knight1", "Archer1", "Wolf1",    "Goblin1",  "Ogre1",   "Dragon1",     "Crab1",
                         "Fairy1",   "Golem1",  "Zombie1", "Unicorn1", "Captain1", "Rocket1", "Blacksmith1", "Cactus1"};
  Ref<Object> camera = Object::New("Camera");
  camera->SetPosition({0, 0, -10});
  camera->Add<Camera>()->Size = 5.4f;
  for (int i = 0; i < 60; ++i) {
    // Makes five rows of twelve. Figure 30, for example, is in row 2 and column 6, at x = 9 - 8.2
    // = 0.8 and y = 2.8 - 3.6 = -0.8.
    int row = i / 12, column = i % 12;
    Vector3 position(float(column) * 1.5f - 8.2f, 2.8f - float(row) * 1.8f);
    Ref<Object> unit =
        Instantiate(world.Templates.Load(std::string(App::Paths::UnitVisualDir) + kinds[i % 16]), position);
    // Draw lower rows in front of higher ones.
    for (const auto& part : unit->FindAllInChildren<App::Vis::Figure>()) part->Order += row * 100;
    unit->Get<Animator>()->Trigger("Move");
  }
  Ref<Sprite> tree = world.Assets.Load<Sprite>("tree");
  for (int i = 0; i < 150; ++i) {
    Ref<Object> object = Object::New("Tree");
    // The 150 trees make seven full rows of 20 and one of 10. Their z of 1 puts them further from
    // the camera, which is at -10, than the figures.
    int row = i / 20, column = i % 20;
    object->SetPosition({float(column) - 9.5f, 4.5f - float(row) * 0.2f, 1});
    object->SetLocalScale(0.3f);
    object->Add<SpriteRenderer>()->Sprite = tree;
  }
  // Only the canvas is copied, not the whole scene around it. It has to be there before the loop
  // below, which fills the world up to 2,000 objects however many the canvas brings.
  Instantiate(world.Templates.Load("Scenes/Gallery/Widgets")->Find("Canvas"));
  while (CountObjects(world.Roots()) < 2000) Object::New("Marker");  // These draw nothing.
}

}  // namespace

int main(int count, char** arguments) {
  const char* screenshotPath = ParseScreenshotPath(count, arguments, help);
  HostOptions options;
  options.IsHeadless = true;
  options.Content = ContentFolders();
  Host host(options);
  App::RegisterMotion(host.World);
  App::RegisterFigure(host.World);
  CreateScene(host.World);
  Graphics& graphics = *SceneRenderer::Current()->Graphics;
  // Painting stays forced for both measurements. The second one is meant to show the cost of a
  // full frame too, although nothing moves in it.
  SceneRenderer::Current()->ShouldPaintScreen = SceneRenderer::Current()->ShouldAlwaysRepaint = true;

  auto measure = [&](const char* title) {
    host.RunFrames(10);  // The first frames also load images and render glyphs.
    constexpr int frames = 200;
    // Read after the frames above, so that loading images and glyphs isn't counted.
    size_t allocationsBefore = allocations;
    int callsBefore = graphics.DrawCalls;
    std::vector<double> times;
    for (int i = 0; i < frames; ++i) {
      double driverBefore = graphics.DriverSeconds;
      double start = ThreadCpuTime();
      host.RunFrames(1);
      double cpuSeconds = ThreadCpuTime() - start;
      double drawingSeconds = graphics.DriverSeconds - driverBefore;  // Not counted: it depends on the graphics driver.
      times.push_back((cpuSeconds - drawingSeconds) * 1000);
    }
    size_t allocationCount = allocations - allocationsBefore - 1;  // The benchmark itself allocates, too.
    std::sort(times.begin(), times.end());
    // Of the 200 sorted times, index 100 is the median and index 198 the second slowest.
    double median = times[frames / 2], maximum = times[frames - 2];  // The maximum ignores one outlier.
    // Draw calls are divided as integers, so 399 calls in 200 frames are printed as 1. Allocations
    // keep a decimal, because even a few in a whole series are of interest.
    std::printf("%s: %d objects, %d drawn; per frame: %.2f ms (max. %.2f ms), %d draw calls, %.1f allocations\n", title,
                CountObjects(host.World.Roots()), SceneRenderer::Current()->DrawnCount, median, maximum,
                (graphics.DrawCalls - callsBefore) / frames, double(allocationCount) / frames);
  };
  measure("60 walking figures");
  // Saved before the animators are stopped, so the image shows the figures walking.
  if (screenshotPath) host.SaveScreenshot(screenshotPath);
  for (const Ref<Animator>& animator : host.World.GetAll<Animator>()) animator->Speed = 0;
  measure("everything at rest");
}
