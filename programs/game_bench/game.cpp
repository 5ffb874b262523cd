// Runs the whole game on a new device with a server of its own. Measures what each scene needs in memory and on the
// graphics card, and what it costs the main thread. Then plays at random to check that memory doesn't keep growing.

#include <fmt/format.h>
#include <malloc.h>
#include <sys/wait.h>
#include <unistd.h>

#include <algorithm>
#include <chrono>
#include <csignal>
#include <cstdio>
#include <filesystem>
#include <string>
#include <thread>

#include "../memory_usage.h"
#include "../vyx/battle_tool.h"
#include "engine/draw/camera.h"
#include "engine/draw/graphics.h"
#include "engine/draw/scene_renderer.h"
#include "engine/draw/texture_atlas.h"
#include "engine/host/host.h"
#include "engine/host/script.h"
#include "engine/system/thread_cpu_time.h"
#include "server/game_server.h"
#include "startup/register.h"
#include "startup/root.h"
#include "ui/game.h"
#include "ui/kv_ui_config.h"
#include "ui/ui_manager.h"

using namespace Engine;

namespace {

// Runs the server in a process of its own, so that its memory isn't counted.
class ServerProcess {
public:
  explicit ServerProcess(const std::filesystem::path& folder) {
    int ends[2];
    if (pipe(ends)) throw Error("No pipe to the server.");
    process = fork();
    if (process == 0) {
      Server::GameServer server({.Port = 0,
                                 .Data = folder / "server.db",
                                 .World = BUILT_CONTENT_DIR "/Data/gamedb.json",
                                 .Texts = BUILT_CONTENT_DIR "/Texts",
                                 .Pictures = folder,
                                 .FirstMission = "l03_t01_pvp01",
                                 .Tools = "on"});
      int port = server.Port();
      if (write(ends[1], &port, sizeof port) == sizeof port) server.Run();
      _exit(0);
    }
    if (read(ends[0], &port, sizeof port) != sizeof port) throw Error("The server doesn't start.");
  }
  ~ServerProcess() {
    kill(process, SIGTERM);
    waitpid(process, nullptr, 0);
  }
  std::string Url() const { return fmt::format("http://127.0.0.1:{}", port); }

private:
  pid_t process = 0;
  int port = 0;
};

// Collects what the frames have cost since the last printed line.
class Costs {
public:
  explicit Costs(World& world) : world(world) {
    world.AfterDraw.Add<&Costs::EndFrame>(this);
    Start();
  }
  ~Costs() { world.AfterDraw.Remove<&Costs::EndFrame>(this); }

  void Print(const std::string& what) {
    std::this_thread::sleep_for(std::chrono::seconds(1));  // Wait for the software renderer, which runs behind.
    const Graphics& card = *SceneRenderer::Current()->Graphics;
    int frames = std::max(1, Time.Frame > firstFrame ? int(Time.Frame - firstFrame) : 1);
    std::printf(
        "%-14s %4.0f MB (peak %4.0f), seen %3.0f MB, worst frame %4d pictures %5.1f MB %5.1f ms waiting, "
        "%2d layers emptied, %d left out of %zu, %3d calls, drawn over %4.1f times, longest frame %5.1f ms\n",
        what.c_str(), MemoryUsage("VmRSS"), MemoryUsage("VmHWM"), double(maxVisiblePixels) * 4 / 1e6, maxUploads,
        double(maxUploadBytes) / 1e6, 1000 * longestWait, TextureAtlas::Instance().EvictionCount - emptied, maxLeftOut,
        TextureAtlas::Instance().Pages.size(), (card.DrawCalls - startDrawCalls) / frames,
        (card.PixelsDrawn - startPixels) / frames / Screen.Width / Screen.Height, 1000 * longestFrame);
    std::fflush(stdout);
    Start();
  }

private:
  void Start() {
    const Graphics& card = *SceneRenderer::Current()->Graphics;
    maxVisiblePixels = maxUploadBytes = 0;
    maxUploads = maxLeftOut = 0;
    longestFrame = longestWait = 0;
    emptied = TextureAtlas::Instance().EvictionCount;
    startDrawCalls = card.DrawCalls;
    startPixels = card.PixelsDrawn;
    firstFrame = Time.Frame;
    StoreCounters();
  }
  void StoreCounters() {
    const Graphics& card = *SceneRenderer::Current()->Graphics;
    uploadsStart = card.PicturesUploaded;
    bytes = card.BytesUploaded;
    wait = card.UploadSeconds;
    workStart = WorkSeconds(card);
  }
  // The processor time without rendering, but including the wait for images that had to be uploaded first.
  static double WorkSeconds(const Graphics& card) { return ThreadCpuTime() - card.DriverSeconds + card.UploadSeconds; }
  void EndFrame() {
    const Graphics& card = *SceneRenderer::Current()->Graphics;
    int64_t seen = 0;
    for (const TextureAtlas::Page& page : TextureAtlas::Instance().Pages) {
      if (page.Layer >= 0 && page.LastSeenFrame == Time.Frame)
        seen += int64_t(page.PaddedWidth()) * page.PaddedHeight();
    }
    maxVisiblePixels = std::max(maxVisiblePixels, seen);
    maxUploads = std::max(maxUploads, card.PicturesUploaded - uploadsStart);
    maxUploadBytes = std::max(maxUploadBytes, card.BytesUploaded - bytes);
    longestWait = std::max(longestWait, card.UploadSeconds - wait);
    longestFrame = std::max(longestFrame, WorkSeconds(card) - workStart);
    maxLeftOut = std::max(maxLeftOut, TextureAtlas::Instance().UnplacedCount);
    StoreCounters();
  }

  World& world;
  int64_t maxVisiblePixels = 0, maxUploadBytes = 0, bytes = 0, firstFrame = 0;
  int maxUploads = 0, uploadsStart = 0, maxLeftOut = 0, emptied = 0, startDrawCalls = 0;
  double longestFrame = 0, longestWait = 0, wait = 0, workStart = 0, startPixels = 0;
};

// One mission for each kind of battleground.
constexpr std::pair<const char*, const char*> places[] = {{"forest", "l01_t01_camp03"}, {"village", "l01_t01_pve01"},
                                                          {"beach", "l01_t02_pve02"},   {"cave", "l01_t02_pve05"},
                                                          {"snow", "l02_t01_pve02"},    {"castle", "l02_t01_pve05"},
                                                          {"swamp", "l02_t02_pve02"},   {"volcano", "l03_t01_pve02"}};

}  // namespace

void MeasureGame(int moves) {
  std::filesystem::path folder = std::filesystem::temp_directory_path() / fmt::format("game_bench_{}", getpid());
  std::filesystem::create_directories(folder);
  {
    ServerProcess server(folder);
    HostOptions options;
    options.IsHeadless = true;
    options.Content = {CONTENT_DIR, BUILT_CONTENT_DIR};
    Host host(options);
    App::RegisterGame(host.World);
    App::Root::Start = {.DataFolder = folder / "client", .Server = {.Url = server.Url()}};
    SceneRenderer::Current()->PaintsScreen = true;
    Script script(host);
    script.Tools["region"] = ShowRegion;
    script.Tools["versus"] = OpenVersus;
    script.Tools["battle"] = ControlBattle;
    script.Tools["play"] = [&script](const Script::Arguments& words) {
      script.RunFile(words.at(0));
      return std::string();
    };
    SceneRenderer::Current()->Graphics->CountsPixels = true;
    Costs costs(host.World);
    script.Run("wait 0.5");
    costs.Print("nothing");
    auto after = [&](const std::string& what, const std::string& play) {
      if (!RunGuarded(what, [&] { script.Run(play); }))
        RunGuarded(what, [&] { host.SaveScreenshot("build/game_bench.png"); });
      costs.Print(what);
    };
    after("start", "scene Intro\nwait for BtnAgree\nwait 0.5\ntap BtnAgree\nwait for UiSceneMap\nwait 3");
    after("lobby", "wait for PromoRewardWindow\nwait 0.5\ntap BtnOK\nwait 2");
    after("shop", "tap Shop\nwait 2");
    after("cards", "tap Cards\nwait 2");
    after("arena", "tap QxArena\nwait 2");
    after("clan", "key Back\nwait 0.5\ntap Clans\nwait 2");
    after("profile", "tap Profile\nwait 2");
    after("map", "key Back\nwait 0.5\ntap Battle\nwait 3");
    for (const char* region : {"1 1", "1 2", "2 1", "2 2", "3 1"})
      after(fmt::format("region {}", region).c_str(), fmt::format("region {}\nwait 3", region).c_str());
    auto intoFight = [](const char* mission) {
      return fmt::format("versus {}\nplay " CONTENT_DIR "/../tests/play/steps/fight.txt\nbattle autoplay\n", mission);
    };
    const std::string win = "battle win\nbattle speed 20\nwait for OkButton\nbattle speed 1\nwait 4";
    auto toLobby = [&] {  // Closes whatever windows are open by then.
      Lib::Ui::UiManager::Current()->WindowManager.CloseAllWindows();
      Lib::Ui::UiManager::Current()->LoadScene(std::string(App::Ui::KvUiConfig::Scene::Map));
      script.Run("wait 3\nwait for UiSceneMap\nwait 2");
    };
    for (auto [place, mission] : places) {
      after(place, intoFight(mission) + "wait 20\n" + win);
      toLobby();
    }
    int fights = 0;
    for (int i = 1; i <= moves; ++i) {
      // If a random tap has quit the game, play on: on a phone, players find it as they left it.
      host.World.HasQuit = false;
      int step = i % 40;
      std::string move = fmt::format("tap any {}", i * 7919 % 1000);
      if (step == 20) {
        RunGuarded("a fight", [&] {
          toLobby();
          App::Player().Profile.Cards.CurrentTeam = 0;  // The other teams may be empty.
          script.Run(intoFight(places[size_t(i / 40) % std::size(places)].second));
          ++fights;
        });
      } else if (step > 20) {  // Drags cards to random positions. Taps nothing, because that could forfeit the battle.
        move = fmt::format("press {} 650\nmove {} {}\nrelease", 380 + i * 7919 % 500, i * 7907 % 1280,
                           200 + i * 7901 % 300);
      } else if (step % 13 == 0) {
        move = "key Back";
      }
      if (step == 0)
        RunGuarded("the end of a fight", [&] {
          script.Run(win);
          toLobby();
        });
      else if (step != 20) RunGuarded("a move", [&] { script.Run(move + "\nwait 0.6"); });
      if (step == 0) costs.Print(fmt::format("{} moves", i));
    }
    if (moves > 0) std::printf("%d fights\n", fights);
  }
  std::filesystem::remove_all(folder);
}
