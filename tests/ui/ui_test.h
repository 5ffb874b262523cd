#pragma once

#include <unistd.h>

#include "../engine/core/world_test.h"
#include "engine/canvas/register.h"
#include "engine/core/input.h"
#include "engine/draw/register.h"
#include "engine/draw/scene_renderer.h"
#include "engine/sound/register.h"
#include "engine/system/data_folder.h"
#include "engine/system/http.h"
#include "framework/register.h"
#include "res/register.h"
#include "res/resource_manager.h"
#include "res/sound_manager.h"
#include "ui/kv_ui_config.h"
#include "ui/main_frame.h"
#include "ui/register.h"
#include "ui/ui_manager.h"

// Provides the whole UI framework with the game's own content, on a screen of 1920 x 1080. The units of its canvas are
// pixels.
struct UiTest : WorldTest {
  // Stubs for classes from higher layers that templates use.
  struct Face final : Engine::Component {};
  struct Effect final : Engine::Component {
    float Duration = 0;
    FIELDS(Duration)
  };
  UiTest() {
    using namespace Engine;
    Screen = {1920, 1080};
    world.Assets.AddFolder(SOURCE_DIR "/content");
    world.Assets.AddFolder(BINARY_DIR "/content");
    RegisterDraw(world);
    RegisterCanvas(world);
    Kelvar::RegisterFramework(world);
    RegisterSound(world);
    Lib::Res::RegisterResources(world);
    Lib::Ui::RegisterUi(world);
    world.Classes.Add<Lib::Ui::MainFrameHudController>("MainHudController");
    world.Classes.Add<Face>("UiPlayerIconController");
    world.Classes.Add<Effect>("BaseEffect");
    for (const char* badge :
         {"CardsNotifController", "ShopNotifController", "QuestsNotifController", "QxArenaNotifController"})
      world.Classes.Add<Engine::IgnoreTouches>(badge);
    world.Classes.Add<Lib::Ui::UiSceneController>("MapSceneController");
    world.Classes.Add<Lib::Ui::MainFrameMiddleController>("LandingController");
    for (const char* scene : {"Intro", "MapScene", "Game", "Restart"})
      world.Assets.AddText("Scenes/" + std::string(scene) + ".json", "{}");
    logging = Logged.Add([this](const std::string& text, const std::string& where, Severity) {
      // UiResources refers to these templates, but they need classes from higher layers.
      if (text.starts_with("Prefabs/Ui/Components/Rewards/")) return;
      log += text + " " + where + "\n";
    });
  }
  ~UiTest() override {
    Engine::Logged.Remove(logging);
    EXPECT_EQ(log, "");
    std::filesystem::remove_all(root);
  }

  void Start(Lib::Ui::UiConfig config = App::Ui::KvUiConfig::Create()) {
    Lib::Ui::UiContext services;
    services.PersistentData = &data;
    services.ResourceManager = Lib::Res::ResourceManager::CreateInstance(http, folder);
    services.ResourceManager->Owner()->Keep();
    services.SoundManager = Lib::Snd::SoundManager::CreateInstance();
    services.SoundManager->Owner()->Keep();
    ui = services.ResourceManager->Instantiate<Lib::Ui::UiManager>("Prefabs/Lib/Ui/UiManager");
    ui->Owner()->Keep();
    ui->Init(std::move(config), services);
    ui->EventDispatcher.Any.Add([this](const Lib::Ui::Evt::Event& event) { trace += event.Describe() + "\n"; });
    Frames(1);
  }

  void AddWindow(const std::string& name, const std::string& text) {
    world.Assets.AddText("Prefabs/Ui/Windows/" + name + ".json", text);
  }
  // Adds a window that opens and closes with an animation.
  void AddAnimatedWindow(const std::string& name, const std::string& more = "{}") {
    world.Assets.AddText("Prefabs/Test/Animated.json", R"({
      "anchor": "fill", "WindowController": {}, "Window": {"OpenAnim": "Open", "CloseAnim": "Close", "CloseByTapOutside": true},
      "Animator": {"Animation": "Animations/Ui/Window"}, "children": {"Panel": {"size": [600, 600], "Image": {}}}})");
    Json text = Json::Parse(more);
    text.Set("is", "Prefabs/Test/Animated");
    AddWindow(name, text.Write());
  }
  void AddPlainWindow(const std::string& name) {
    AddWindow(name, R"({"WindowController": {}, "Window": {}, "anchor": "fill"})");
  }
  void Wait(double seconds) {
    for (double t = 0; t < seconds; t += 0.02) Frames(1, 0.02);
  }
  std::string TakeTrace() { return std::exchange(trace, ""); }
  std::string TakeLog() { return std::exchange(log, ""); }
  void Press(Engine::Key key) {
    Engine::Input.PressKey(key);
    Frames(1, 0.02);
    Engine::Input.ReleaseKey(key);
    Frames(1, 0.02);
  }
  void Tap(float x, float y) {  // The position is relative to the centre of the screen.
    Engine::Input.Press(0, {960 + x, 540 + y});
    Frames(1, 0.02);
    Engine::Input.Release(0, {960 + x, 540 + y});
    Frames(1, 0.02);
  }

  Engine::SceneRenderer sceneRenderer{world};  // Draws nothing.
  Engine::HttpClient http;
  // Each test needs its own folder, because several run at once.
  const std::filesystem::path root =
      std::filesystem::path(testing::TempDir()) / ("ui_test_" + std::to_string(getpid()));
  Engine::DataFolder folder{root};
  App::PersistentData data;
  Ref<Lib::Ui::UiManager> ui;
  std::string trace;  // All UI events.
  std::string log;    // All log messages. A test has to call TakeLog if it expects any.
  Subscription logging = {};
};
