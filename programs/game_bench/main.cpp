// Measures what the game costs a phone: memory, images and frames. The goals: at most 350 MB in the lobby and 450 MB in
// any battle, at most 50 MB more after an hour of random play, no frame with more than 16 ms of work on the main
// thread, and no image left out. These figures include 100 MB for the software renderer and 90 MB that would be on the
// graphics card.
//
//   game_bench game [MOVES]    the start, each section, a battle in each place, then MOVES random moves (game.cpp);
//                              6000 moves take an hour
//   game_bench [PICTURE.png]   how fast screens appear
//
// The latter takes 110 card widgets from their pool and fills them, as the team editor does, all in one frame of 33
// ms. Finding templates and sprites that are already loaded must not allocate memory. Then it measures the screens
// (screens.cpp) and the world map (map.cpp).

#include <chrono>
#include <cstdio>
#include <optional>

#include "../../tests/allocations.h"
#include "../../tests/folder.h"
#include "../picture.h"
#include "base/numbers.h"
#include "engine/canvas/label.h"
#include "engine/host/host.h"
#include "engine/system/data_folder.h"
#include "engine/system/http.h"
#include "res/async_resource_factory.h"
#include "res/register.h"
#include "res/resource_manager.h"
#include "startup/root.h"

using namespace Engine;

template <class Work>
static double Milliseconds(const Work& work) {
  auto start = std::chrono::steady_clock::now();
  work();
  return std::chrono::duration<double, std::milli>(std::chrono::steady_clock::now() - start).count();
}

void MeasureScreens();
void MeasureMap();
void MeasureGame(int moves);

static void MeasureCards(const char* screenshotPath) {
  HostOptions options;
  options.IsHeadless = true;
  options.Content = {CONTENT_DIR, BUILT_CONTENT_DIR};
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
  auto res = Lib::Res::ResourceManager::CreateInstance(http, folder);
  auto factory = Object::New("AsyncFactory")->Add<App::AsyncResourceFactory>();
  Ref<Object> list = res->Instantiate("Prefabs/Screen")->Find("List"), card = res->LoadPrefab("Prefabs/PooledCard");
  // Loads the images first, because the game has already shown some when the editor opens.
  Ref<Object> firstCard = res->Instantiate(card);
  firstCard->SetParent(list, KeepTransform::Local);
  std::printf("the first card of all: %.1f ms\n", Milliseconds([&] { host.RunFrames(1); }));
  firstCard->DestroyNow();
  std::printf("making the pool: %.1f ms\n", Milliseconds([&] { res->ObjectPool->CreatePool(card, 110); }));

  const char* icons[] = {"princess", "guard", "ninja", "fairy", "troll", "genie", "zombie", "robot", "farmer"};
  for (int round = 0; round < 5; round++) {
    std::vector<Ref<Object>> cards;
    double fillTime = Milliseconds([&] {
      for (int i = 0; i < 110; i++) {
        Ref<Object> copy = cards.emplace_back(res->Instantiate(card));
        copy->SetParent(list, KeepTransform::Local);
        copy->FindPath("Name")->Get<Label>()->SetText(icons[i % 9]);
        copy->FindPath("Cost/Text")->Get<Label>()->SetText(std::to_string(1 + i % 9));
        copy->FindPath("Level/Text")->Get<Label>()->SetText("Lv " + std::to_string(1 + i % 13));
        Ref<Image> portrait = copy->FindPath("Picture/Who")->Get<Image>();
        factory->GetShopItemIcon(
            icons[i % 9], [portrait](Ref<const Sprite> sprite) { portrait->SetPicture(sprite); }, portrait);
      }
    });
    double frameTime = Milliseconds([&] { host.RunFrames(1); });
    if (round == 0 && screenshotPath) host.SaveScreenshot(screenshotPath);
    double returnTime = Milliseconds([&] {
      for (const Ref<Object>& copy : cards) res->DestroyGameObject(copy);
    });
    std::printf("110 cards taken and filled: %.1f ms, their first frame: %.1f ms, handed back: %.1f ms\n", fillTime,
                frameTime, returnTime);
    host.RunFrames(1);
  }

  res->PrefabCache.Cache("Prefabs/Screen");
  size_t allocationsBefore = allocations;
  for (int i = 0; i < 1000; i++) {
    res->LoadPrefab("Prefabs/Screen");
    res->Load<const Sprite>(icons[i % 9]);
  }
  std::printf("1000 templates and sprites found: %zu allocations\n", allocations - allocationsBefore);
}

int main(int count, char** arguments) {
  std::optional<int> moves = count > 2 ? ParseInt(arguments[2]) : 0;
  if (count > 1 && std::string(arguments[1]) == "game" && moves) {
    MeasureGame(*moves);
    return 0;
  }
  const char* screenshotPath = ParsePicturePath(count, arguments);
  Folder device;  // A temporary folder, so that the player's own data isn't touched.
  App::Root::Start.DataFolder = device.Path;
  MeasureCards(screenshotPath);
  MeasureScreens();
  MeasureMap();
}
