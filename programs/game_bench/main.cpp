// Measures what the game costs a phone: memory, images and frames. For details and goals, see `game_bench --help`.

#include <chrono>
#include <cstdio>
#include <optional>

#include "../../tests/allocations.h"
#include "../../tests/folder.h"
#include "../bench_arguments.h"
#include "base/numbers.h"
#include "engine/canvas/label.h"
#include "engine/host/host.h"
#include "engine/system/data_folder.h"
#include "engine/system/http.h"
#include "engine/system/program_folder.h"
#include "res/async_resource_factory.h"
#include "res/register.h"
#include "res/resource_manager.h"
#include "startup/root.h"

using namespace Engine;

// With "game" as the first argument, main runs MeasureGame alone; otherwise it runs MeasureCards,
// MeasureScreens and MeasureMap in turn. MeasureCards loads the images with one card, fills a pool
// with 110 copies, and then takes, fills, draws and returns them in five rounds, so that the
// rounds can be compared. It opens the folder in App::Root::Start.DataFolder, which main therefore
// has to set beforehand. The times of the cards are printed, but not compared with the goals in
// the help text.
static constexpr const char* help = R"(Usage: game_bench [SCREENSHOT.png]
       game_bench game [MOVES]

Measures what the game costs a phone.

Without "game", measures how fast screens appear and how much time each frame takes:
- cards: 110 of them are taken from their pool and filled, as in the team editor. This should fit into a frame of 33
  ms. Finding templates and sprites that are already loaded must not allocate memory.
- a leaderboard with 1,000 players in a window above the lobby
- the world map: 300 ms for a region with 30 missions, and 2 ms per frame while the player drags it, not counting
  rendering
SCREENSHOT.png is where to save an image of the cards.

With "game", plays the whole game: the start, each section of the lobby, a battle on each kind of battlefield, and then
MOVES random moves. 6000 moves take an hour. The goals:
  memory        350 MB in the lobby, 450 MB in any battle, and at most 50 MB more after an hour. This includes 100 MB for
                the software renderer and 90 MB that would be on the graphics card.
  each frame    at most 16 ms of work on the main thread
  images        all of them fit into texture memory
)";

// Returns elapsed time rather than CPU time, so waiting and drawing count too. MeasureScreens and
// MeasureMap use the CPU time of their thread instead, so their numbers can't be compared directly
// with these. steady_clock isn't affected when the system time is changed.
template <class Work>
static double Milliseconds(const Work& work) {
  auto start = std::chrono::steady_clock::now();
  work();
  return std::chrono::duration<double, std::milli>(std::chrono::steady_clock::now() - start).count();
}

// These have no header, so a change to the parameters of one of them has to be repeated here, or
// the program doesn't link.
void MeasureScreens();
void MeasureMap();
void MeasureGame(int moves);

// Fills a list with cards from a pool, as the team editor does. Also counts the memory allocations when looking up
// resources that are already loaded.
static void MeasureCards(const char* screenshotPath) {
  HostOptions options;
  options.IsHeadless = true;
  options.Content = ContentFolders();
  Host host(options);
  Lib::Res::RegisterResources(host.World);
  host.World.Assets.AddText("Prefabs/PooledCard.json",
                            R"({"card": "princess", "RarityColors": null, "PoolableGameObject": {}})");
  host.World.Assets.AddText("Prefabs/Screen.json", R"({"children": [
    {"name": "Camera", "at": [0, 0, -10], "Camera": {}},
    {"name": "Canvas", "Canvas": {"Camera": "/Camera"}, "children": [
      {"name": "List", "anchor": "fill", "Grid": {"Cell": [200, 270], "Gap": [24, 24]}}]}]})");

  HttpClient http;
  DataFolder folder(App::Root::Start.DataFolder);
  auto resources = Lib::Res::ResourceManager::CreateInstance(http, folder);
  auto factory = Object::New("AsyncFactory")->Add<App::AsyncResourceFactory>();
  Ref<Object> list = resources->Instantiate("Prefabs/Screen")->Find("List"),
              card = resources->LoadPrefab("Prefabs/PooledCard");
  // Show one card first to load the images. In the game, some of the images are already loaded when the editor opens.
  Ref<Object> firstCard = resources->Instantiate(card);
  firstCard->SetParent(list, KeepTransform::Local);
  std::printf("first frame of the first card: %.1f ms\n", Milliseconds([&] { host.RunFrames(1); }));
  firstCard->DestroyNow();
  std::printf("filling the pool with 110 cards: %.1f ms\n",
              Milliseconds([&] { resources->ObjectPool->CreatePool(card, 110); }));

  const char* icons[] = {"princess", "guard", "ninja", "fairy", "troll", "genie", "zombie", "robot", "farmer"};
  for (int round = 0; round < 5; round++) {
    std::vector<Ref<Object>> cards;
    double fillTime = Milliseconds([&] {
      for (int i = 0; i < 110; i++) {
        Ref<Object> copy = cards.emplace_back(resources->Instantiate(card));
        copy->SetParent(list, KeepTransform::Local);
        // Varies the texts, so that the cards differ: card 20 shows "ninja", cost 3 and "Lv 8",
        // since 20 % 9 is 2 and 20 % 13 is 7.
        copy->FindPath("Name")->Get<Label>()->SetText(icons[i % 9]);
        copy->FindPath("Cost/Text")->Get<Label>()->SetText(std::to_string(1 + i % 9));
        copy->FindPath("Level/Text")->Get<Label>()->SetText("Lv " + std::to_string(1 + i % 13));
        Ref<Image> portrait = copy->FindPath("Picture/Image")->Get<Image>();
        // The callback holds its own copy of the reference, because `portrait` ends with this
        // iteration and the sprite may arrive later.
        factory->GetShopItemIcon(
            icons[i % 9], [portrait](Ref<const Sprite> sprite) { portrait->SetSprite(sprite); }, portrait);
      }
    });
    double frameTime = Milliseconds([&] { host.RunFrames(1); });
    // The cards are still in the list here. After the next step, the image would no longer show
    // them.
    if (round == 0 && screenshotPath) host.SaveScreenshot(screenshotPath);
    double returnTime = Milliseconds([&] {
      for (const Ref<Object>& copy : cards) resources->DestroyGameObject(copy);
    });
    std::printf("110 cards: taken from the pool and filled in %.1f ms, first frame %.1f ms, returned in %.1f ms\n",
                fillTime, frameTime, returnTime);
    // This frame isn't timed, so that work left over from returning the cards isn't added to the
    // next round.
    host.RunFrames(1);
  }

  // Loads the template before the counting starts. The nine icons were already requested in the
  // rounds above, so the loop should count only lookups.
  resources->PrefabCache.Cache("Prefabs/Screen");
  size_t allocationsBefore = allocations;
  for (int i = 0; i < 1000; i++) {
    resources->LoadPrefab("Prefabs/Screen");
    resources->Load<const Sprite>(icons[i % 9]);
  }
  std::printf("finding 1000 loaded templates and sprites: %zu allocations\n", allocations - allocationsBefore);
}

int main(int count, char** arguments) {
  if (count > 1 && arguments[1] == std::string_view("game")) {
    // MOVES may be left out and is then 0. If it isn't a number, `moves` is empty. MeasureGame may
    // only be reached with a value, so ShowHelp must not return.
    std::optional<int> moves = count > 2 ? ParseInt(arguments[2]) : 0;
    if (!moves || count > 3) ShowHelp(help, arguments[count - 1]);
    MeasureGame(*moves);
    return 0;
  }
  const char* screenshotPath = ParseScreenshotPath(count, arguments, help);
  Folder device;  // A temporary folder, so that the player's own data isn't touched.
  App::Root::Start.DataFolder = device.Path;
  MeasureCards(screenshotPath);
  MeasureScreens();
  MeasureMap();
}
