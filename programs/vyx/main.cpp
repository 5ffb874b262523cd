// The game.
//
//   vyx [--scene NAME | --battle SCENARIO.json | --kiosk] [--size 1280x720] [--headless [--blind]] [--frames N]
//   [--screenshot FILE] [--script FILE] [--events] [--times]
//       [--server ADDRESS] [--signingKey TEXT] [--databaseKey TEXT] [--data FOLDER]
//       [--services FILE] [--system NAME] [--live] [--tools]
//   vyx --check
//
// --headless runs without a window, each frame 1/30 s after the last; with --live it takes as long as that says, so
// that two programs can play a match; --blind paints nothing and takes no pictures, which is ten times as fast. After N
// frames the program ends. A script plays it like a person, takes pictures and ends with an error when something isn't
// as it says: engine/host/script.h tells its commands, to which this program adds "windows": all open windows with
// their layer and order, and "events": all that the screens have told each other since it was last asked, as "type
// param". --events prints that as it happens, --times how long each step of the start takes, and in the end what took
// long to load. The folder of --data holds what this device knows of the player; another player or another server needs
// one of their own. --services plays advertisers, social networks and the like by a file (services/doubles.h); else
// there are none. --system "Android 14" lets this device be a phone.
// --battle shows a battle that battle_run would play, without a server; --kiosk lets two people play at one keyboard. A
// script has "battle pause", "battle resume", "battle speed 0.5" and "battle autoplay" then, and "battle" tells how it
// stands. "versus l01_t01_pve01" opens the way into a mission, "match" waits for an opponent in real time. "scenario
// FILE" lets the game play itself by a test scenario (tools/test_scenario.h), "cheat WinGame" does what testers' codes
// do, and "server delay 3 4000 buy_coins" lets the local server misbehave three times (server/faults.cpp). "asleep 9"
// puts the phone away for nine hours, "date -4" sets its clock four seconds back. "play FILE" plays another script in
// between. "listen", "heard" and "loudness" tell what sounds (listener.h). --tools brings what people test and tune the
// game with (src/tools). --check reads all templates, scenes and animations and tells what is wrong with them, and
// which texts are missing.

#include <fmt/format.h>

#include <cstdio>
#include <cstdlib>
#include <string>
#include <string_view>

#include "app/start_times.h"
#include "base/files.h"
#include "battle_tool.h"
#include "engine/draw/graphics.h"
#include "engine/draw/stage.h"
#include "engine/host/host.h"
#include "engine/host/script.h"
#include "engine/system/clock.h"
#include "engine/system/device.h"
#include "engine/system/http.h"
#include "engine/system/log.h"
#include "gallery.h"
#include "kiosk/register.h"
#include "listener.h"
#include "res/resource_manager.h"
#include "res/text_check.h"
#include "root/register.h"
#include "root/root.h"
#include "services/doubles.h"
#include "tools/register.h"
#include "ui/ui_manager.h"
#include "ui/window_samples.h"

#ifdef NDEBUG
constexpr bool HasDoubles = false;  // What players get knows only the real store.
#else
constexpr bool HasDoubles = true;
#endif

static std::string MisbehaveServer(const Engine::Script::Words& words) {
  std::string url = App::Root::Start.Server.Url + "/fault?";
  constexpr const char* names[] = {"do=", "&times=", "&with=", "&action="};
  for (size_t i = 0; i < words.size() && i < std::size(names); i++) url += names[i] + words[i];
  Engine::Http http;
  auto call = http.Start({.Url = url});
  while (!call->IsDone) http.Update();
  return "";
}

// The scene that begins the game is there, and the game isn't: one of its own files is damaged. `why` names it.
static void TellWhatIsDamaged(Engine::Host& host, const std::string& why) {
  bool isGerman = Engine::Device.Language() == "German";
  host.Tell((isGerman ? "Das Spiel kann nicht starten, denn ein Teil davon ist beschädigt. Installiere es neu: Was dir "
                        "gehört, geht nicht verloren.\n\n"
                      : "The game can't start, for a part of it is damaged. Install it again: what you own isn't "
                        "lost.\n\n") +
            why);
  std::quick_exit(1);  // What has half begun can't end well.
}

// The phone lies on the table for some hours, or something else covers the game for a moment.
static std::string PutAway(Engine::World& world, const Engine::Script::Words& words) {
  world.Focus(false);
  world.Pause(true);
  if (int hours = std::atoi(words.empty() ? "" : words[0].c_str()); hours > 0) {
    MisbehaveServer({"later", "1", std::to_string(hours)});
    Engine::Clock::Advance(3600.0 * hours);
  }
  world.Pause(false);
  world.Focus(true);
  return "";
}

// Somebody sets the device's date, and no time passes.
static std::string SetDate(const Engine::Script::Words& words) {
  double seconds = words.empty() ? 0 : std::atof(words[0].c_str()), sinceStart = Engine::Clock::RealSeconds();
  Engine::Clock::RunByHand(Engine::Clock::UtcMilliseconds() + static_cast<int64_t>((seconds - sinceStart) * 1000));
  Engine::Clock::Advance(sinceStart);
  return "";
}

int main(int count, char** arguments) {
  Engine::HostOptions options;
  options.Content = {CONTENT_DIR, BUILT_CONTENT_DIR};
  std::string scene = "Intro", battle, screenshot, script, services;
  int frames = 0;
  bool isCheck = false, hasEvents = false, isKiosk = false, hasTools = false;
  for (int i = 1; i < count; ++i) {
    std::string_view name = arguments[i];
    const char* value = i + 1 < count ? arguments[i + 1] : "";
    if (name == "--headless" || name == "--check") {
      options.IsHeadless = true;
      if (name == "--check") isCheck = true, options.HasPictures = false;
      continue;
    }
    if (name == "--blind") {
      options.HasPictures = false;
      continue;
    }
    if (name == "--kiosk") {
      isKiosk = true;
      continue;
    }
    if (name == "--tools") {
      hasTools = true;
      continue;
    }
    if (name == "--live") {
      options.KeepsPace = true;
      continue;
    }
    if (name == "--events") {
      hasEvents = true;
      continue;
    }
    if (name == "--times") {
      App::StartTimes::AreShown = true;
      continue;
    }
    ++i;
    if (name == "--scene") scene = value;
    else if (name == "--battle") battle = value;
    else if (name == "--size") std::sscanf(value, "%dx%d", &options.Width, &options.Height);
    else if (name == "--frames") frames = std::atoi(value);
    else if (name == "--screenshot") screenshot = value;
    else if (name == "--script") script = value;
    else if (name == "--services" && HasDoubles) services = value;
    else if (name == "--system") Engine::Device.PlayedSystem = value;
    else if (name == "--server") App::Root::Start.Server.Url = value;
    else if (name == "--data") App::Root::Start.DataFolder = value;
    else if (const Field* key =
                 name.ends_with("Key") ? Fields::Of<App::ServerController>().Find(name.substr(2)) : nullptr) {
      key->Type->Read(key->In(&App::Root::Start.Server), Json(value), {});
    } else {
      std::fprintf(stderr, "vyx: \"%s\" is not an option.\n", arguments[i - 1]);
      return 2;
    }
  }

  App::Root::Start.CountsLiving = hasTools || !script.empty();
  try {
    Engine::Host host(options);
    App::RegisterGame(host.World);
    RegisterGallery(host.World);
    App::RegisterKiosk(host.World);
    App::RegisterTools(host.World);
    if (isCheck) {
      bool isFine = host.World.Templates.CheckAll().empty();
      for (const auto& problems : {Lib::Res::CheckTexts(host.World.Assets), Lib::Res::CheckLabelStyles(host.World)}) {
        for (const std::string& problem : problems) std::fprintf(stderr, "error: %s\n", problem.c_str());
        isFine &= problems.empty();
      }
      return isFine ? 0 : 1;
    }
    std::string events;
    Lib::Ui::Evt::EventDispatcher::Trace.Add([&](const Lib::Ui::Evt::Event& event) {
      if (!script.empty()) events += event.Describe() + "\n";
      if (hasEvents) std::puts(event.Describe().c_str());
    });
    Lib::Res::ResourceLoadObserver loads;
    if (App::StartTimes::AreShown)
      Lib::Res::ResourceManager::ObjectLoadAction.Add<&Lib::Res::ResourceLoadObserver::OnObserve>(&loads);
    App::StartTimes::Done("program");
    static std::string firstError;  // The log outlives all this.
    Engine::Logged.Add([&](const std::string& text, const std::string&, Engine::Severity severity) {
      if (firstError.empty() && severity >= Engine::Severity::Error) firstError = text;
    });
    host.World.SceneLoaded.Add([&](const std::string& name) {
      if (name == "Intro" && !App::Root::HasBegun()) TellWhatIsDamaged(host, firstError);
    });
    if (!battle.empty()) ShowBattle(host.World, battle);
    else if (isKiosk) App::StartKiosk(host.World);
    else host.World.LoadScene(scene);
    if (!services.empty() || hasTools) host.RunFrames(1);  // They hang below the scene's "Game".
    if (!services.empty())
      App::Doubles::Start(Json::Parse(IOUtils::LoadText(services), services), App::Root::Start.DataFolder);
    Engine::Script player(host);
    if (hasTools) App::StartTools(host.World, player);
    player.Tools["events"] = [&events](auto&) { return std::exchange(events, {}); };
    player.Tools["windows"] = [](auto&) {
      Ref<Lib::Ui::UiManager> ui = Lib::Ui::UiManager::Current();
      return ui ? ui->WindowManager.Describe() : "";
    };
    player.Tools["open"] = [](const Engine::Script::Words& words) {  // A window by its name, with its sample.
      auto sample = Lib::Ui::WindowSamples.find(words.at(0));
      Lib::Ui::UiManager::Current()->WindowManager.OpenWindow(
          words[0], sample == Lib::Ui::WindowSamples.end() ? std::any() : sample->second(), {.AddBg = true});
      return std::string();
    };
    player.Tools["battle"] = LeadBattle;
    player.Tools["versus"] = OpenVersus;
    player.Tools["match"] = FindMatch;
    player.Tools["effect"] = FilmEffect;
    player.Tools["region"] = ShowRegion;
    player.Tools["cheat"] = App::Cheat;
    player.Tools["server"] = MisbehaveServer;
    player.Tools["asleep"] = [&host](const Engine::Script::Words& words) { return PutAway(host.World, words); };
    player.Tools["date"] = SetDate;
    player.Tools["listen"] = Listen;
    player.Tools["heard"] = TellHeard;
    player.Tools["loudness"] = MeasureLoudness;
    player.Tools["play"] = [&player](const Engine::Script::Words& words) {
      player.RunFile(words.at(0));
      return std::string();
    };
    player.Tools["scenario"] = App::LeadScenarios;
    auto takeScreenshot = [&] {
      if (!screenshot.empty()) host.SaveScreenshot(screenshot);
    };
    if (!script.empty()) {
      try {
        player.RunFile(script);
      } catch (...) {
        takeScreenshot();  // So that one sees why.
        throw;
      }
      const Engine::Graphics* card = Engine::Stage::Current()->Card;
      if (card && card->MostLeftOut > 0)
        throw Error(fmt::format("{} pictures found no place on the graphics card", card->MostLeftOut));
    } else if (frames > 0) host.RunFrames(frames);
    else {
      for (int frame = 0; frame < 2; frame++) host.NextFrame();  // The scene comes with the first.
      App::StartTimes::Done("first picture");
      host.Run();
    }
    takeScreenshot();
    std::fputs(loads.Print(0.002f).c_str(), stdout);
  } catch (const std::exception& error) {
    std::fprintf(stderr, "vyx: %s\n", error.what());
    return 1;
  }
}
