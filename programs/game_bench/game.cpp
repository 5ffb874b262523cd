// Runs the whole game on a new device with its own server. Measures the main memory, texture memory and main-thread
// time of each scene. Can then play at random to check that memory usage doesn't keep growing.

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
#include "engine/system/program_folder.h"
#include "engine/system/thread_cpu_time.h"
#include "server/game_server.h"
#include "startup/register.h"
#include "startup/root.h"
#include "ui/game.h"
#include "ui/kv_ui_config.h"
#include "ui/ui_manager.h"

using namespace Engine;

namespace {

// Runs the server in a separate process, so that its memory isn't counted.
class ServerProcess {
public:
  explicit ServerProcess(const std::filesystem::path& folder) {
    int pipeEnds[2];
    if (pipe(pipeEnds)) throw Error("Can't create a pipe to the server's process");
    process = fork();
    if (process == 0) {
      Server::GameServer server({.Port = 0,
                                 .Data = folder / "server.db",
                                 .World = ProgramFolder() + "/content/Data/gamedb.json",
                                 .Texts = ProgramFolder() + "/content/Texts",
                                 .Pictures = folder,
                                 .FirstMission = "l03_t01_pvp01",
                                 .Tools = "on"});
      int port = server.Port();
      if (write(pipeEnds[1], &port, sizeof port) == sizeof port) server.Run();
      _exit(0);
    }
    if (read(pipeEnds[0], &port, sizeof port) != sizeof port)
      throw Error("The server's process ended before it was ready");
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

// Collects statistics about the frames since the last printed line.
class FrameCosts {
public:
  explicit FrameCosts(World& world) : world(world) {
    world.AfterDraw.Add<&FrameCosts::EndFrame>(this);
    Start();
  }
  ~FrameCosts() { world.AfterDraw.Remove<&FrameCosts::EndFrame>(this); }

  void Print(const std::string& what) {
    std::this_thread::sleep_for(std::chrono::seconds(1));  // Wait for the software renderer, which lags behind.
    const Graphics& graphics = *SceneRenderer::Current()->Graphics;
    int frames = std::max(1, Time.Frame > firstFrame ? int(Time.Frame - firstFrame) : 1);
    std::printf(
        "%-14s %4.0f MB (max. %4.0f), visible images %3.0f MB; most uploads in a frame: %4d images, %5.1f MB, "
        "%5.1f ms; %2d layers evicted, %d of %zu images didn't fit; %3d draw calls, overdraw %4.1f, longest frame "
        "%5.1f ms\n",
        what.c_str(), MemoryUsage("VmRSS"), MemoryUsage("VmHWM"), double(maxVisiblePixels) * 4 / 1e6, maxUploads,
        double(maxUploadBytes) / 1e6, 1000 * longestWait, TextureAtlas::Instance().EvictionCount - startEvictions,
        maxLeftOut, TextureAtlas::Instance().Pages.size(), (graphics.DrawCalls - startDrawCalls) / frames,
        (graphics.PixelsDrawn - startPixels) / frames / Screen.Width / Screen.Height, 1000 * longestFrame);
    std::fflush(stdout);
    Start();
  }

private:
  void Start() {
    const Graphics& graphics = *SceneRenderer::Current()->Graphics;
    maxVisiblePixels = maxUploadBytes = 0;
    maxUploads = maxLeftOut = 0;
    longestFrame = longestWait = 0;
    startEvictions = TextureAtlas::Instance().EvictionCount;
    startDrawCalls = graphics.DrawCalls;
    startPixels = graphics.PixelsDrawn;
    firstFrame = Time.Frame;
    StartFrame();
  }
  void StartFrame() {
    const Graphics& graphics = *SceneRenderer::Current()->Graphics;
    frameStartUploads = graphics.ImagesUploaded;
    frameStartBytes = graphics.BytesUploaded;
    frameStartUploadSeconds = graphics.UploadSeconds;
    frameStartWork = WorkSeconds(graphics);
  }
  // Returns the CPU time without rendering, plus the wall-clock time spent waiting for images to be uploaded.
  static double WorkSeconds(const Graphics& graphics) {
    return ThreadCpuTime() - graphics.DriverSeconds + graphics.UploadSeconds;
  }
  void EndFrame() {
    const Graphics& graphics = *SceneRenderer::Current()->Graphics;
    int64_t visiblePixels = 0;
    for (const TextureAtlas::Page& page : TextureAtlas::Instance().Pages) {
      if (page.Layer >= 0 && page.LastSeenFrame == Time.Frame)
        visiblePixels += int64_t(page.PaddedWidth()) * page.PaddedHeight();
    }
    maxVisiblePixels = std::max(maxVisiblePixels, visiblePixels);
    maxUploads = std::max(maxUploads, graphics.ImagesUploaded - frameStartUploads);
    maxUploadBytes = std::max(maxUploadBytes, graphics.BytesUploaded - frameStartBytes);
    longestWait = std::max(longestWait, graphics.UploadSeconds - frameStartUploadSeconds);
    longestFrame = std::max(longestFrame, WorkSeconds(graphics) - frameStartWork);
    maxLeftOut = std::max(maxLeftOut, TextureAtlas::Instance().UnplacedCount);
    StartFrame();
  }

  World& world;
  int64_t maxVisiblePixels = 0, maxUploadBytes = 0, frameStartBytes = 0, firstFrame = 0;
  int maxUploads = 0, frameStartUploads = 0, maxLeftOut = 0, startEvictions = 0, startDrawCalls = 0;
  double longestFrame = 0, longestWait = 0, frameStartUploadSeconds = 0, frameStartWork = 0, startPixels = 0;
};

// One mission for each kind of battleground.
constexpr std::pair<const char*, const char*> battlegrounds[] = {
    {"forest", "l01_t01_camp03"}, {"village", "l01_t01_pve01"}, {"beach", "l01_t02_pve02"},
    {"cave", "l01_t02_pve05"},    {"snow", "l02_t01_pve02"},    {"castle", "l02_t01_pve05"},
    {"swamp", "l02_t02_pve02"},   {"volcano", "l03_t01_pve02"}};

// Returns the commands for one of the random moves. Moves 21 to 39 of every 40 are made in a battle.
std::string RandomMove(int number) {
  int step = number % 40;
  // Deterministic, so that every run makes the same moves.
  auto pseudoRandom = [number](int prime, int range) { return number * prime % range; };
  // During a battle, drag a card to a random position. Don't tap anything, because that could forfeit the battle.
  if (step > 20)
    return fmt::format("press {} 650\nmove {} {}\nrelease", 380 + pseudoRandom(7919, 500), pseudoRandom(7907, 1280),
                       200 + pseudoRandom(7901, 300));
  if (step == 13) return "key Back";
  return fmt::format("tap any {}", pseudoRandom(7919, 1000));
}

// Returns the commands that start a battle in which an AI plays for the player.
std::string StartBattle(const char* mission) {
  return fmt::format("versus {}\nplay {}/source_content/../tests/play/steps/fight.txt\nbattle autoplay\n", mission,
                     ProgramFolder());
}

// The commands that end a battle.
constexpr const char* winBattle = "battle win\nbattle speed 20\nwait for OkButton\nbattle speed 1\nwait 4";

// Closes all windows and opens the map.
void ReturnToLobby(Script& script) {
  Lib::Ui::UiManager::Current()->WindowManager.CloseAllWindows();
  Lib::Ui::UiManager::Current()->LoadScene(std::string(App::Ui::KvUiConfig::Scene::Map));
  script.Run("wait 3\nwait for UiSceneMap\nwait 2");
}

// Makes random moves. Of every 40 moves, the 20th starts a battle and the 40th ends it.
void PlayAtRandom(World& world, Script& script, FrameCosts& costs, int moves) {
  int battles = 0;
  for (int i = 1; i <= moves; ++i) {
    // Continue if a random tap has quit the game, because a phone would only move it to the background.
    world.HasQuit = false;
    int step = i % 40;
    if (step == 20) {
      RunGuarded("starting a battle", [&] {
        ReturnToLobby(script);
        App::Player().Profile.Cards.CurrentTeam = 0;  // The other teams may be empty.
        script.Run(StartBattle(battlegrounds[size_t(i / 40) % std::size(battlegrounds)].second));
        ++battles;
      });
    } else if (step == 0) {
      RunGuarded("ending a battle", [&] {
        script.Run(winBattle);
        ReturnToLobby(script);
      });
      costs.Print(fmt::format("{} moves", i));
    } else {
      RunGuarded("a random move", [&] { script.Run(RandomMove(i) + "\nwait 0.6"); });
    }
  }
  std::printf("%d battles\n", battles);
}

}  // namespace

void MeasureGame(int moves) {
  std::filesystem::path folder = std::filesystem::temp_directory_path() / fmt::format("game_bench_{}", getpid());
  std::filesystem::create_directories(folder);
  {
    ServerProcess server(folder);
    HostOptions options;
    options.IsHeadless = true;
    options.Content = ContentFolders();
    Host host(options);
    App::RegisterGame(host.World);
    App::Root::Start = {.DataFolder = folder / "client", .Server = {.Url = server.Url()}};
    SceneRenderer::Current()->ShouldPaintScreen = true;
    Script script(host);
    script.Tools["region"] = ShowRegion;
    script.Tools["versus"] = OpenVersus;
    script.Tools["battle"] = ControlBattle;
    script.Tools["play"] = [&script](const Script::Arguments& words) {
      script.RunFile(words.at(0));
      return std::string();
    };
    SceneRenderer::Current()->Graphics->ShouldCountPixels = true;
    FrameCosts costs(host.World);
    script.Run("wait 0.5");
    costs.Print("nothing");
    auto measure = [&](const std::string& what, const std::string& commands) {
      // If the script fails, save a screenshot.
      if (!RunGuarded(what, [&] { script.Run(commands); }))
        RunGuarded(what, [&] { host.SaveScreenshot("build/game_bench.png"); });
      costs.Print(what);
    };
    measure("start", "scene Intro\nwait for BtnAgree\nwait 0.5\ntap BtnAgree\nwait for UiSceneMap\nwait 3");
    measure("lobby", "wait for PromoRewardWindow\nwait 0.5\ntap BtnOK\nwait 2");
    measure("shop", "tap Shop\nwait 2");
    measure("cards", "tap Cards\nwait 2");
    measure("arena", "tap QxArena\nwait 2");
    measure("clan", "key Back\nwait 0.5\ntap Clans\nwait 2");
    measure("profile", "tap Profile\nwait 2");
    measure("map", "key Back\nwait 0.5\ntap Battle\nwait 3");
    for (const char* region : {"1 1", "1 2", "2 1", "2 2", "3 1"})
      measure(fmt::format("region {}", region).c_str(), fmt::format("region {}\nwait 3", region).c_str());
    for (auto [battleground, mission] : battlegrounds) {
      measure(battleground, StartBattle(mission) + "wait 20\n" + winBattle);
      ReturnToLobby(script);
    }
    if (moves > 0) PlayAtRandom(host.World, script, costs, moves);
  }
  std::filesystem::remove_all(folder);
}
