// How fast a screen full of cards appears: the team editor takes 110 card widgets from their pool and fills them, all in
// one frame of 33 ms. And what the screens cost then, apart from painting them: a leaderboard of 1,000 players in its
// window above the lobby with its cards, of which nothing may be laid out again while nothing changes.
//
//   res_bench

#include <algorithm>
#include <chrono>
#include <cstdio>
#include <filesystem>
#include <vector>

#include "../vyx/gallery.h"
#include "engine/canvas/label.h"
#include "engine/canvas/layout.h"
#include "engine/canvas/scroll_view.h"
#include "engine/host/host.h"
#include "engine/system/data_folder.h"
#include "engine/system/http.h"
#include "res/async_resource_factory.h"
#include "res/resource_manager.h"
#include "root/register.h"
#include "ui/ui_manager.h"

using namespace Engine;

// Measures elapsed time on a clock that never jumps back. `work` runs right here, so only what it
// does before it returns counts.
template <class Work>
static double Milliseconds(const Work& work) {
  auto start = std::chrono::steady_clock::now();
  work();
  return std::chrono::duration<double, std::milli>(std::chrono::steady_clock::now() - start).count();
}

// Runs in the pass with pictures only. It has five rounds take the same 110 cards, fill them, draw
// one frame and hand them back, and times each of these steps separately.
static void FillWithCards(Host& host) {
  // Registers both prefabs as text, so that they can be loaded below by their paths without the
  // extension.
  host.World.Assets.AddText("Prefabs/PooledCard.json", R"({"card": "princess", "RarityColors": null, "PoolableGameObject": {}})");
  host.World.Assets.AddText("Prefabs/Screen.json", R"({"children": [
    {"name": "Camera", "at": [0, 0, -10], "Camera": {}},
    {"name": "Canvas", "Canvas": {"Camera": "/Camera"}, "children": [
      {"name": "List", "anchor": "fill", "Grid": {"Cell": [150, 200], "Gap": [8, 8]}}]}]})");

  Http http;
  DataFolder folder(std::filesystem::temp_directory_path() / "res_bench");
  auto res = Lib::Res::ResourceManager::CreateInstance(http, folder);
  auto factory = Object::New("AsyncFactory")->Add<App::AsyncResourceFactory>();
  Ref<Object> list = res->Instantiate("Prefabs/Screen")->Find("List"), card = res->LoadPrefab("Prefabs/PooledCard");
  // The pool holds as many cards as one round takes. Keep this number equal to that of the loop
  // below, or the rounds no longer measure a pool that is just large enough.
  std::printf("making the pool: %.1f ms\n", Milliseconds([&] { res->ObjectPool->CreatePool(card, 110); }));

  const char* people[] = {"princess", "guard", "ninja", "fairy", "troll", "genie", "zombie", "robot", "farmer"};
  for (int round = 0; round < 5; round++) {
    std::vector<Ref<Object>> cards;
    double taking = Milliseconds([&] {
      for (int i = 0; i < 110; i++) {
        Ref<Object> made = cards.emplace_back(res->Instantiate(card));
        made->SetParent(list, KeepPlace::InParent);
        // Names and costs repeat after nine cards: card 10 gets "guard" and the cost 2.
        made->FindPath("Name")->Get<Label>()->SetText(people[i % 9]);
        made->FindPath("Cost/Text")->Get<Label>()->SetText(std::to_string(1 + i % 9));
        Ref<Image> portrait = made->FindPath("Picture/Who")->Get<Image>();
        // The callback captures the portrait by value, because the local variable is gone after
        // this iteration.
        factory->GetShopItemIcon(people[i % 9], [portrait](Ref<const Sprite> sprite) { portrait->SetPicture(sprite); }, portrait);
      }
    });
    double drawing = Milliseconds([&] { host.RunFrames(1); });
    double returning = Milliseconds([&] { for (const Ref<Object>& one : cards) res->DestroyGameObject(one); });
    std::printf("110 cards taken and filled: %.1f ms, their first frame: %.1f ms, handed back: %.1f ms\n", taking, drawing, returning);
    // This frame isn't timed. It keeps work that is left over from handing the cards back out of
    // the next round's numbers.
    host.RunFrames(1);
  }
}

// Without pictures it tells the time, with them what was worked out again.
static void ShowLobby(Host& host, bool hasPictures) {
  host.World.LoadScene("Gallery/Lobby");
  // The frames after each step let the scene, then the cards, then the window settle, so that
  // their setup isn't counted below.
  host.RunFrames(10);
  Ref<Lib::Ui::UiManager> ui = Lib::Ui::UiManager::Current();
  ui->ShowMainFrame("Cards");
  host.RunFrames(10);
  ui->WindowManager.OpenWindow("GalleryLadderWindow", {}, {.AddBg = true});
  host.RunFrames(20);
  Ref<ScrollView> list = ui->WindowManager.GetActualWindow()->Owner()->GetBelow<ScrollView>();

  for (float speed : {0.f, 3000.f}) {
    // Ten frames are enough to count what is made again, but a median and a worst time need many
    // more.
    std::vector<double> times(hasPictures ? 10 : 1000);
    // Both counters keep running through the whole program, so only their growth since here
    // belongs to this loop.
    int placed = Layout::Placed, built = Graphic::Built;
    for (double& time : times) {
      // Set before every frame, so that the list starts each one at full speed, whatever the last
      // frame did to its velocity.
      if (speed > 0) list->Velocity = {0, speed};
      time = Milliseconds([&] { host.RunFrames(1); });
    }
    std::sort(times.begin(), times.end());
    const char* what = speed > 0 ? "a window with a list that flies along" : "a window above the lobby";
    if (hasPictures) std::printf("%s: %d layouts and %d pictures made again in %zu frames\n", what, Layout::Placed - placed, Graphic::Built - built, times.size());
    else std::printf("%s: %.3f ms a frame, at worst %.3f ms\n", what, times[times.size() / 2], times.back());
  }
}

int main() {
  // Each pass has a host of its own, which is destroyed before the next one starts. The times come
  // first, then the counts.
  for (bool hasPictures : {false, true}) {
    HostOptions options;
    options.IsHeadless = true;
    options.HasPictures = hasPictures;
    options.Content = {CONTENT_DIR, BUILT_CONTENT_DIR};
    Host host(options);
    App::RegisterGame(host.World);
    RegisterGallery(host.World);
    if (hasPictures) FillWithCards(host);
    ShowLobby(host, hasPictures);
  }
}
