// The game. `vyx --help` lists its options and the commands for its scripts.

#include <fmt/format.h>

#include <chrono>
#include <cstdio>
#include <cstdlib>
#include <string>
#include <thread>

#include "../build_description.h"
#include "base/files.h"
#include "battle_tool.h"
#include "common/startup_timer.h"
#include "content_check.h"
#include "engine/draw/graphics.h"
#include "engine/draw/scene_renderer.h"
#include "engine/host/host.h"
#include "engine/host/script.h"
#include "engine/system/clock.h"
#include "engine/system/device.h"
#include "engine/system/http.h"
#include "engine/system/log.h"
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

static std::string InjectServerFault(const Engine::Script::Arguments& words) {
  std::string url = App::Root::Start.Server.Url + "/fault?";
  constexpr const char* names[] = {"do=", "&times=", "&with=", "&action="};
  for (size_t i = 0; i < words.size() && i < std::size(names); i++) url += names[i] + words[i];
  Engine::HttpClient http;
  auto call = http.Start({.Url = url});
  while (!call->IsDone) http.Update();
  return "";
}

// Tells the player that the game has to be reinstalled, and exits. Called if the first scene has been loaded but the
// game couldn't start, because one of its own files is damaged. `why` names the file.
static void ReportDamagedFile(Engine::Host& host, const std::string& why) {
  bool isGerman = Engine::Device.Language() == "German";
  host.ShowMessage(
      (isGerman ? "Das Spiel kann nicht starten, denn ein Teil davon ist beschädigt. Installiere es neu: Was dir "
                  "gehört, geht nicht verloren.\n\n"
                : "The game can't start, for a part of it is damaged. Install it again: what you own isn't "
                  "lost.\n\n") +
      why);
  std::quick_exit(1);  // Skip the normal shutdown, which could fail because the game has only half started.
}

// Simulates a phone that is put away for some hours, or another app that covers the game for some seconds.
static std::string SimulateSuspend(Engine::World& world, const Engine::Script::Arguments& words) {
  world.Focus(false);
  world.Pause(true);
  int time = std::atoi(words.empty() ? "" : words[0].c_str());
  if (words.size() > 1 && words[1] == "s") {
    if (Engine::Clock::IsManual()) Engine::Clock::Advance(time);
    else std::this_thread::sleep_for(std::chrono::seconds(time));
  } else if (time > 0) {
    InjectServerFault({"later", "1", std::to_string(time)});
    Engine::Clock::Advance(3600.0 * time);
  }
  world.Pause(false);
  world.Focus(true);
  return "";
}

static std::string SetDate(const Engine::Script::Arguments& words) {
  Engine::Clock::ShiftDate(int64_t(1000 * (words.empty() ? 0 : std::atof(words[0].c_str()))));
  return "";
}

// Adds the game's own commands to those of engine/host/script.h.
static void AddCommands(Engine::Script& player, Engine::World& world, std::string& events, std::string& asked,
                        std::string& log) {
  player.Tools["events"] = [&events](auto&) { return std::exchange(events, {}); };
  // Actions sent to the server, one per line.
  player.Tools["asked"] = [&asked](auto&) { return std::exchange(asked, {}); };
  player.Tools["log"] = [&log](auto&) { return std::exchange(log, {}); };
  player.Tools["windows"] = [](auto&) {
    Ref<Lib::Ui::UiManager> ui = Lib::Ui::UiManager::Current();
    return ui ? ui->WindowManager.Describe() : "";
  };
  player.Tools["places"] = FindMisplaced;
  player.Tools["link"] = FollowLink;
  player.Tools["open"] = [](const Engine::Script::Arguments& words) {  // Opens a window with its sample data.
    auto sample = Lib::Ui::WindowSamples.find(words.at(0));
    Lib::Ui::UiManager::Current()->WindowManager.OpenWindow(
        words[0], sample == Lib::Ui::WindowSamples.end() ? std::any() : sample->second());
    return std::string();
  };
  player.Tools["battle"] = ControlBattle;
  player.Tools["versus"] = OpenVersus;
  player.Tools["match"] = FindMatch;
  player.Tools["effect"] = ShowEffectCloseUp;
  player.Tools["region"] = ShowRegion;
  player.Tools["cheat"] = App::Cheat;
  player.Tools["server"] = InjectServerFault;
  player.Tools["asleep"] = [&world](const Engine::Script::Arguments& words) { return SimulateSuspend(world, words); };
  player.Tools["date"] = SetDate;
  player.Tools["listen"] = Listen;
  player.Tools["heard"] = TakeSoundLog;
  player.Tools["loudness"] = MeasureLoudness;
  player.Tools["play"] = [&player](const Engine::Script::Arguments& words) {
    player.RunFile(words.at(0));
    return std::string();
  };
  player.Tools["scenario"] = App::RunScenarios;
}

int main(int count, char** words) {
  Options options;
  if (std::optional<int> end = options.Read(count, words)) return *end;
  Engine::HostOptions window{.Width = options.Width,
                             .Height = options.Height,
                             .IsHeadless = options.Headless || options.Check,
                             .HasGraphics = !options.Blind && !options.Check,
                             .IsRealTime = options.Live,
                             .Content = {CONTENT_DIR, BUILT_CONTENT_DIR}};
  if (!options.System.empty()) Engine::Device.SystemOverride = options.System;
  App::LaunchOptions& start = App::Root::Start;
  if (!options.Server.empty()) start.Server.Url = options.Server;
  if (!options.SigningKey.empty()) start.Server.SigningKey = options.SigningKey;
  if (!options.DatabaseKey.empty()) start.Server.DatabaseKey = options.DatabaseKey;
  if (!options.SupportMail.empty()) start.Server.SupportMail = options.SupportMail;
  if (!options.Data.empty()) start.DataFolder = options.Data;
  start.ShouldDetectLeaks = options.Tools || !options.Script.empty();
  App::StartupTimer::IsEnabled = options.Times;

  static std::string log;  // For scripts. Static, because messages are still logged when the program ends.
  if (!options.Script.empty())
    Engine::Logged.Add([](const std::string& text, const std::string&, Engine::Severity) { log += text + "\n"; });
  try {
    Engine::Log(Engine::Severity::Log, DescribeBuild("Vyx"));
    Engine::Host host(window);
    App::RegisterGame(host.World);
    RegisterGallery(host.World);
    App::RegisterKiosk(host.World);
    App::RegisterTools(host.World);
    if (options.Check) {
      bool isFine = host.World.Templates.CheckAll().empty();
      for (const auto& problems :
           {Lib::Res::CheckTexts(host.World.Assets), Lib::Res::CheckStyles(host.World), CheckContent(host.World)}) {
        for (const std::string& problem : problems) std::fprintf(stderr, "error: %s\n", problem.c_str());
        isFine &= problems.empty();
      }
      return isFine ? 0 : 1;
    }
    std::string events;
    // The button that was clicked last. If the click has closed a window, such as a question, the window's name comes
    // first: "QuestionWindow/BtnOK".
    std::string last, click;
    Lib::Ui::Evt::EventDispatcher::Trace.Add([&](const Lib::Ui::Evt::Event& event) {
      if (!options.Script.empty()) events += event.Describe() + "\n";
      constexpr std::string_view closed = "WindowClose ";
      if (event.Type == Lib::Ui::Evt::Types::Click)
        click = (last.starts_with(closed) ? last.substr(closed.size()) + "/" : "") + event.Param;
      last = event.Describe();
      if (options.Events) std::puts(event.Describe().c_str());
    });
    std::string asked;
    if (!options.Script.empty())
      App::Net::ServerQueue::OnActionSent.Add(
          [&](const Json& action) { asked += action.Write() + " after " + click + "\n"; });
    Lib::Res::ResourceLoadObserver loads;
    if (App::StartupTimer::IsEnabled)
      Lib::Res::ResourceManager::ObjectLoadAction.Add<&Lib::Res::ResourceLoadObserver::OnObserve>(&loads);
    App::StartupTimer::LogStep("program");
    static std::string firstError;  // Static, because messages are still logged when the program ends.
    Engine::Logged.Add([&](const std::string& text, const std::string&, Engine::Severity severity) {
      if (firstError.empty() && severity >= Engine::Severity::Error) firstError = text;
    });
    host.World.SceneLoaded.Add([&](const std::string& name) {
      if (name == "Intro" && !App::Root::IsInitialized()) ReportDamagedFile(host, firstError);
    });
    if (!options.Battle.empty()) ShowBattle(host.World, options.Battle);
    else if (options.Kiosk) App::StartKiosk(host.World);
    else if (options.Scene != "Intro" && !host.World.Assets.Has("Scenes/" + options.Scene, ".json"))
      throw Error("there is no scene \"" + options.Scene + "\"");
    else host.World.LoadScene(options.Scene);
    // The first frame loads the scene. Fake services and tools need its object "Game" as their parent.
    if (!options.Services.empty() || options.Tools) host.RunFrames(1);
    if (!options.Services.empty())
      App::FakeServices::Start(Json::Parse(IOUtils::LoadText(options.Services), options.Services),
                               App::Root::Start.DataFolder);
    Engine::Script player(host);
    if (options.Tools) App::StartTools(host.World, player);
    AddCommands(player, host.World, events, asked, log);
    auto takeScreenshot = [&] {
      if (!options.Screenshot.empty()) host.SaveScreenshot(options.Screenshot);
    };
    if (!options.Script.empty()) {
      try {
        player.RunFile(options.Script);
      } catch (...) {
        takeScreenshot();  // To show why the script has failed.
        throw;
      }
      const Engine::Graphics* card = Engine::SceneRenderer::Current()->Graphics;
      if (card && card->MaxUnplaced > 0)
        throw Error(fmt::format("{} pictures found no place on the graphics card", card->MaxUnplaced));
    } else if (options.Frames > 0) host.RunFrames(options.Frames);
    else {
      for (int frame = 0; frame < 2; frame++) host.NextFrame();  // The first frame loads the scene.
      App::StartupTimer::LogStep("first picture");
      host.Run();
    }
    takeScreenshot();
    std::fputs(loads.Print(0.002f).c_str(), stdout);
  } catch (const std::exception& error) {
    std::fprintf(stderr, "vyx: %s\n", error.what());
    return 1;
  }
}
