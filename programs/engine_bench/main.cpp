// Measures how fast objects are created and destroyed. See `engine_bench --help`.

#include <chrono>
#include <cstdio>

#include "../bench_arguments.h"
#include "engine/host/host.h"
#include "engine/system/program_folder.h"

namespace {

using namespace Engine;

// Generates the template of a card as JSON, loads it once, and then creates and destroys 110
// copies of it in each of three rounds. Loading, copying and destroying are timed separately, and
// the host runs without graphics, so drawing plays no part.
constexpr const char* help = R"(Usage: engine_bench

Measures how fast objects are created and destroyed. The team editor shows 110 cards of 40 objects each when it opens,
and players shouldn't have to wait for it.
)";

// Runs the work once and returns the wall-clock time. Results leave the work through captured
// variables, as with the card in main.
template <class Work>
double Milliseconds(const Work& work) {
  auto start = std::chrono::steady_clock::now();
  work();
  return std::chrono::duration<double, std::milli>(std::chrono::steady_clock::now() - start).count();
}

std::string CardTemplateJson() {
  // Leaves the list of children open, so that the loops can append to it. With 5 children here, 12
  // stars and 6 counters, the card has 23 direct children.
  std::string text = R"({"button": "", "size": [220, 300], "children": [
    {"block": "tile blue", "name": "Frame", "anchor": "fill"}, {"image": "dragon", "name": "Portrait", "size": [160, 160]},
    {"label": "Dragon", "name": "Title", "anchor": "top wide"}, {"badge": "3", "name": "Cost"}, {"bar": 0.5, "name": "Copies"},)";
  for (int i = 0; i < 12; i++) text += R"({"image": "star", "name": "Star", "size": [20, 20]},)";
  for (int i = 0; i < 6; i++) text += R"({"counter": "12", "icon": "trophy", "name": "Value"},)";
  return text + "]}";  // Templates may contain trailing commas.
}

int CountObjects(const Object& object) {
  int count = 1;
  for (const Ref<Object>& child : object.Children()) count += CountObjects(*child);
  return count;
}

}  // namespace

int main(int count, char** arguments) {
  if (count > 1) ShowHelp(help, arguments[1]);
  HostOptions options;
  options.IsHeadless = true;
  options.HasGraphics = false;
  options.Content = ContentFolders();
  Host host(options);
  // Has to come before the template is loaded. The text is stored with the extension, but the
  // template is requested without it.
  host.World.Assets.AddText("Prefabs/Card.json", CardTemplateJson());

  Ref<Object> card;
  double loadTime = Milliseconds([&] { card = host.World.Templates.Load("Prefabs/Card"); });
  std::printf("loading the template of a card with %d objects: %.2f ms\n", CountObjects(*card), loadTime);
  for (const char* round : {"first round", "second round", "third round"}) {
    Ref<Object> list = Object::New("List");
    double copyTime = Milliseconds([&] {
      for (int i = 0; i < 110; i++) Instantiate(card, list);
    });
    // Lets the new cards go through a frame before they are destroyed. This frame is part of
    // neither time.
    host.RunFrames(1);
    double destroyTime = Milliseconds([&] { list->DestroyNow(); });
    std::printf("creating 110 cards: %.2f ms, destroying them: %.2f ms (%s)\n", copyTime, destroyTime, round);
  }
}
