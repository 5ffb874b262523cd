// The game. `vyx --help` lists its options and the commands for its scripts.

#include <fmt/format.h>
#include <fmt/ranges.h>

#include <chrono>
#include <cstdio>
#include <cstdlib>
#include <functional>
#include <set>
#include <string>
#include <thread>

#include "../build_description.h"
#include "base/files.h"
#include "battle_tool.h"
#include "common/startup_timer.h"
#include "content_check.h"
#include "engine/crash/crash_report.h"
#include "engine/draw/graphics.h"
#include "engine/draw/scene_renderer.h"
#include "engine/host/host.h"
#include "engine/host/script.h"
#include "engine/system/clock.h"
#include "engine/system/device.h"
#include "engine/system/http.h"
#include "engine/system/log.h"
#include "engine/system/log_file.h"
#include "engine/system/program_folder.h"
#include "gallery.h"
#include "kiosk/register.h"
#include "listener.h"
#include "lobby_check.h"
#include "net/server_queue.h"
#include "options.h"
#include "res/resource_manager.h"
#include "res/text_check.h"
#include "services/fake_services.h"
#include "startup/register.h"
#include "startup/root.h"
#include "tools/register.h"
#include "ui/ui_manager.h"
#include "ui/window_samples.h"

static std::string InjectServerFault(const Engine::Script::Arguments& arguments) {
  std::string url = App::Root::Start.Server.Url + "/fault?";
  constexpr const char* fields[] = {"do=", "&times=", "&with=", "&action="};
  for (size_t i = 0; i < arguments.size() && i < std::size(fields); i++) url += fields[i] + arguments[i];
  Engine::HttpClient http;
  auto call = http.Start({.Url = url});
  while (!call->IsDone) http.Update();
  return "";
}

// Tells the player that the game has to be reinstalled, and exits. Called if the first scene has been loaded but the
// game couldn't start, because one of its own files is damaged. `why` is the first error in the log.
static void ReportDamagedFile(Engine::Host& host, const std::string& why) {
  std::string message =
      "The game can't start because one of its files is damaged. Please reinstall it. Your progress won't be lost.";
  if (Engine::Device.Language() == "German")
    message =
        "Das Spiel kann nicht starten, weil eine seiner Dateien beschädigt ist. Bitte installiere es neu. Dein "
        "Spielstand bleibt dabei erhalten.";
  host.ShowMessage(message + "\n\n" + why);
  std::quick_exit(1);  // Skip the normal shutdown, which could fail because the game is only partly initialised.
}

// Simulates putting the phone away for a few hours, or another app covering the game for a few seconds.
static std::string SimulateSuspend(Engine::World& world, const Engine::Script::Arguments& arguments) {
  world.Focus(false);
  world.Pause(true);
  int duration = std::atoi(arguments.empty() ? "" : arguments[0].c_str());
  bool isInSeconds = arguments.size() > 1 && arguments[1] == "s";
  if (isInSeconds && Engine::Clock::IsManual()) {
    Engine::Clock::Advance(duration);
  } else if (isInSeconds) {
    std::this_thread::sleep_for(std::chrono::seconds(duration));
  } else if (duration > 0) {
    InjectServerFault({"later", "1", std::to_string(duration)});  // The server's clock has to move forward, too.
    Engine::Clock::Advance(3600.0 * duration);
  }
  world.Pause(false);
  world.Focus(true);
  return "";
}

static std::string ShiftDate(const Engine::Script::Arguments& arguments) {
  Engine::Clock::ShiftDate(int64_t(1000 * (arguments.empty() ? 0 : std::atof(arguments[0].c_str()))));
  return "";
}

// Everything that has happened since a script last asked for it, one entry per line. Static, because messages are still
// logged during shutdown.
static struct {
  std::string Log;
  std::string Events;              // UI events.
  std::string Requests;            // Actions sent to the server, each with the last click before it.
  std::set<std::string> TextKeys;  // Text keys that were shown instead of translated texts, each with its label.
} recorded;

static void RecordForScript() {
  Engine::Logged.Add(
      [](const std::string& text, const std::string&, Engine::Severity) { recorded.Log += text + "\n"; });

  // `lastClick` is the name of a button. If the click closed a window, such as a question, it is prefixed with the
  // window's name: "QuestionWindow/BtnOK".
  static std::string lastEvent, lastClick;
  Lib::Ui::Evt::EventDispatcher::Trace.Add([](const Lib::Ui::Evt::Event& event) {
    constexpr std::string_view closed = "WindowClose ";
    if (event.Type == Lib::Ui::Evt::Types::Click) {
      std::string closedWindow = lastEvent.starts_with(closed) ? lastEvent.substr(closed.size()) + "/" : "";
      lastClick = closedWindow + event.Param;
    }
    lastEvent = event.Describe();
    recorded.Events += lastEvent + "\n";
  });
  App::Net::ServerQueue::OnActionSent.Add(
      [](const Json& action) { recorded.Requests += action.Write() + " after " + lastClick + "\n"; });
}

// Adds the game's own commands to those in engine/host/script.h. See `vyx --help`.
static void AddCommands(Engine::Script& script, Engine::World& world) {
  using Arguments = Engine::Script::Arguments;
  script.Tools["log"] = [](auto&) { return std::exchange(recorded.Log, {}); };
  script.Tools["events"] = [](auto&) { return std::exchange(recorded.Events, {}); };
  script.Tools["requests"] = [](auto&) { return std::exchange(recorded.Requests, {}); };
  script.Tools["windows"] = [](auto&) {
    Ref<Lib::Ui::UiManager> ui = Lib::Ui::UiManager::Current();
    return ui ? ui->WindowManager.Describe() : "";
  };
  script.Tools["lobby"] = CheckLobby;
  script.Tools["link"] = FollowLink;
  script.Tools["open"] = [](const Arguments& arguments) {
    auto sample = Lib::Ui::WindowSamples.find(arguments.at(0));
    Lib::Ui::UiManager::Current()->WindowManager.OpenWindow(
        arguments[0], sample == Lib::Ui::WindowSamples.end() ? std::any() : sample->second());
    return std::string();
  };
  script.Tools["battle"] = ControlBattle;
  script.Tools["versus"] = OpenVersus;
  script.Tools["match"] = FindMatch;
  script.Tools["effect"] = ShowEffectCloseUp;
  script.Tools["region"] = ShowRegion;
  script.Tools["cheat"] = App::Cheat;
  script.Tools["server"] = InjectServerFault;
  script.Tools["sleep"] = [&world](const Arguments& arguments) { return SimulateSuspend(world, arguments); };
  script.Tools["date"] = ShiftDate;
  script.Tools["listen"] = Listen;
  script.Tools["sounds"] = TakeSoundLog;
  script.Tools["loudness"] = MeasureLoudness;
  script.Tools["play"] = [&script](const Arguments& arguments) {
    script.RunFile(arguments.at(0));
    return std::string();
  };
  script.Tools["scenario"] = App::RunScenarios;
}

static void ApplyLaunchOptions(const Options& options) {
  if (!options.System.empty()) Engine::Device.SystemOverride = options.System;
  App::LaunchOptions& launch = App::Root::Start;
  if (!options.Server.empty()) launch.Server.Url = options.Server;
  if (!options.SigningKey.empty()) launch.Server.SigningKey = options.SigningKey;
  if (!options.DatabaseKey.empty()) launch.Server.DatabaseKey = options.DatabaseKey;
  if (!options.SupportMail.empty()) launch.Server.SupportMail = options.SupportMail;
  launch.Server.RewardsPage = options.RewardsPage;
  launch.Server.DropChancesPage = options.DropChancesPage;
  if (!options.Data.empty()) launch.DataFolder = options.Data;
  launch.Commit = CommitDescription;
  launch.ShouldDetectLeaks = options.Tools || !options.Script.empty();
  App::StartupTimer::IsEnabled = options.Times;
}

// Checks the game's content and prints the errors. Returns true if there are none.
static bool CheckAllContent(Engine::World& world) {
  bool isFine = world.Templates.CheckAll().empty();
  for (const auto& problems : {Lib::Res::CheckTexts(world.Assets), Lib::Res::CheckStyles(world), CheckContent(world)}) {
    for (const std::string& problem : problems) std::fprintf(stderr, "error: %s\n", problem.c_str());
    isFine &= problems.empty();
  }
  return isFine;
}

static void LoadFirstScene(Engine::World& world, const Options& options) {
  if (!options.Battle.empty()) return ShowBattle(world, options.Battle);
  if (options.Kiosk) return App::StartKiosk(world);
  if (options.Scene != "Intro" && !world.Assets.Has("Scenes/" + options.Scene, ".json"))
    throw Error("there is no scene \"" + options.Scene + "\": content/Scenes contains all scenes");
  world.LoadScene(options.Scene);
}

// Runs a script. Throws an Error if something isn't as the script expects, or if images or texts were missing from the
// screen.
static void RunScript(Engine::Script& script, const std::string& file, const std::function<void()>& takeScreenshot) {
  try {
    script.RunFile(file);
  } catch (...) {
    takeScreenshot();  // To show why the script failed.
    throw;
  }
  if (!recorded.TextKeys.empty())
    throw Error(fmt::format("players would have seen these text keys:\n  {}", fmt::join(recorded.TextKeys, "\n  ")));
  const Engine::Graphics* graphics = Engine::SceneRenderer::Current()->Graphics;
  if (graphics && graphics->MaxUnplaced > 0)
    throw Error(fmt::format("{} visible images weren't drawn, because texture memory was full", graphics->MaxUnplaced));
}

int main(int count, char** arguments) {
  Options options;
  if (std::optional<int> exitCode = options.Read(count, arguments)) return *exitCode;
  ApplyLaunchOptions(options);
  if (!options.Check) Engine::LogFile::Open(App::Root::Start.DataFolder);
  Engine::ReportCrashes(
      {.Program = DescribeBuild("Vyx"), .LogFile = Engine::LogFile::Descriptor(), .HasExceptionMessage = true});
  if (!options.Script.empty()) RecordForScript();
  try {
    Engine::Log(Engine::Severity::Log, DescribeBuild("Vyx"));
    Engine::Host host({.Width = options.Width,
                       .Height = options.Height,
                       .IsHeadless = options.Headless || options.Check,
                       .HasGraphics = !options.Blind && !options.Check,
                       .IsRealTime = options.Live,
                       .Content = Engine::ContentFolders()});
    App::RegisterGame(host.World);
    RegisterGallery(host.World);
    App::RegisterKiosk(host.World);
    App::RegisterTools(host.World);
    if (options.Check) return CheckAllContent(host.World) ? 0 : 1;

    if (options.Events)
      Lib::Ui::Evt::EventDispatcher::Trace.Add(
          [](const Lib::Ui::Evt::Event& event) { std::puts(event.Describe().c_str()); });
    Lib::Res::ResourceLoadObserver loadTimes;
    if (options.Times)
      Lib::Res::ResourceManager::ObjectLoadAction.Add<&Lib::Res::ResourceLoadObserver::OnObserve>(&loadTimes);
    App::StartupTimer::LogStep("program");
    static std::string firstError;  // Static, because messages are still logged during shutdown.
    Engine::Logged.Add([&](const std::string& text, const std::string&, Engine::Severity severity) {
      if (firstError.empty() && severity >= Engine::Severity::Error) firstError = text;
    });
    host.World.SceneLoaded.Add([&](const std::string& name) {
      if (name == "Intro" && !App::Root::IsInitialized()) ReportDamagedFile(host, firstError);
    });

    LoadFirstScene(host.World, options);
    // The first frame loads the scene. Fake services and tools need its object "Game" as their parent.
    if (!options.Services.empty() || options.Tools) host.RunFrames(1);
    if (!options.Services.empty())
      App::FakeServices::Start(Json::Parse(IOUtils::LoadText(options.Services), options.Services),
                               App::Root::Start.DataFolder);
    Engine::Script script(host);
    if (options.Tools) App::StartTools(host.World, script);
    AddCommands(script, host.World);
    if (!options.Script.empty()) {
      host.World.AfterDraw.Add([] {
        for (std::string& key : FindVisibleTextKeys()) recorded.TextKeys.insert(std::move(key));
      });
    }

    auto takeScreenshot = [&] {
      if (!options.Screenshot.empty()) host.SaveScreenshot(options.Screenshot);
    };
    if (!options.Script.empty()) {
      RunScript(script, options.Script, takeScreenshot);
    } else if (options.Frames > 0) {
      host.RunFrames(options.Frames);
    } else {
      for (int frame = 0; frame < 2; frame++) host.NextFrame();  // The first frame loads the scene.
      App::StartupTimer::LogStep("first frame");
      host.Run();
    }
    takeScreenshot();
    constexpr float minSeconds = 0.002f;  // Only list files that were slower than this.
    std::fputs(loadTimes.Print(minSeconds).c_str(), stdout);
  } catch (const std::exception& error) {
    Engine::Log(Engine::Severity::Log, std::string("vyx: ") + error.what());
    return 1;
  }
}
