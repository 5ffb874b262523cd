/*
 * Sets up the developer tools in two phases: RegisterTools adds the component classes to the
 * world's registry, and StartTools creates the tools below one "Tools" object. The console comes
 * first, then the settings are loaded, and they decide which remote loggers and which mail account
 * are set up. The script commands are added after that, as lambdas that call into the tools.
 * Reports from the test manager go to the chat, which stays silent unless the settings name a
 * host.
 */
#include "tools/register.h"

#include "base/files.h"
#include "framework/service_locator.h"
#include "res/resource_manager.h"
#include "startup/root.h"
#include "tools/console_pages.h"
#include "tools/frame_capture.h"
#include "tools/load_testers.h"
#include "tools/profiler.h"
#include "tools/remote_log.h"
#include "tools/tech_specs.h"
#include "tools/test_lab.h"
#include "tools/test_scenario.h"
#include "tools/test_video.h"
#include "tools/text_size_checker.h"
#include "tools/tool_settings.h"
#include "tools/visual_sound_tester.h"
#include "ui/text_ext.h"

namespace App {
namespace {

// The pages survive a restart of the game, but the objects they inspect don't, so the pages are connected to the new
// objects whenever a scene has been loaded.
void CreateConsole(Engine::World& world, const Ref<Engine::Object>& tools) {
  using namespace Dbg::Con;
  Ref<ConsoleWindow> console = ConsoleWindow::CreateInstance();
  console->Owner()->SetParent(tools);
  console->AddSubWindow<DebugConsoleSubWindow>("Log");
  console->AddSubWindow<FpsSubWindow>("FPS");
  auto languages = console->AddSubWindow<LocalizationSubWindow>("Language");
  auto pools = console->AddSubWindow<ObjectPoolSubWindow>("Pools");
  // Holds its own references to the two pages, because it runs again long after CreateConsole has
  // returned.
  auto connectPages = [languages, pools](const std::string&) {
    languages->Init(Lib::Ui::Texts());
    // Without a resource manager, the page keeps the provider it had.
    if (Ref<Lib::Res::ResourceManager> resources = Lib::Res::ResourceManager::Current())
      pools->DataProvider = resources->ObjectPool;
  };
  // The first scene is already loaded at this point, so its event won't come any more. Later
  // scenes arrive through SceneLoaded.
  connectPages("");
  world.SceneLoaded.Add(&*console, connectPages);
  console->Owner()->SetActive(false);
  // The switch sits on the tools object, not on the console's own object, which has just been
  // deactivated.
  tools->Add<ConsoleSwitch>()->Console = console;
}

// The handler is added even if no host is set; its lists are then empty and nothing is sent. With
// both hosts set, an exception goes to the chat and then to the collector, but an ordinary error
// only to the collector.
void CreateRemoteLoggers(const ToolSettings& settings, const Ref<Engine::Object>& tools) {
  auto handler = tools->Add<Log::LogHandler>();
  if (!settings.Chat.Host.empty()) {
    SlackConfig::Url = settings.Chat.Host + "/api/chat.postMessage";
    SlackConfig::Token = settings.Chat.Token;
    auto chat = tools->Add<Log::SlackRemoteLogger>();
    chat->slackChannel = settings.Chat.Channel;
    handler->exceptionLoggers.push_back(chat);
  }
  if (!settings.Collector.Host.empty()) {
    auto collector = tools->Add<Log::LogglyRemoteLogger>();
    collector->host = settings.Collector.Host;
    collector->token = settings.Collector.Token;
    handler->loggers.push_back(collector);
    handler->exceptionLoggers.push_back(collector);
  }
}

// Without a tools.json in the data folder, the defaults of ToolSettings apply. Unknown keys are
// rejected, so a misspelled setting isn't silently ignored.
ToolSettings LoadSettings() {
  ToolSettings settings;
  std::string file = Root::Start.DataFolder / "tools.json";
  if (IOUtils::ExistsFile(file))
    ReadRecord(settings, Json::Parse(IOUtils::LoadText(file), file), {.ShouldRejectUnknown = true});
  return settings;
}

}  // namespace

void RegisterTools(Engine::World& world) {
  RegisterScenarios(world);
  using namespace Dbg::Con;
  Engine::ComponentRegistry& classes = world.Classes;
  classes.Add<ConsoleWindow, DebugConsoleSubWindow, ConsoleSwitch, FpsSubWindow, LocalizationSubWindow>();
  classes.Add<ObjectPoolSubWindow, TextSizeChecker, FrameCapture, TestLab, Res::LoadTester>();
  classes.Add<Ui::TestVideoController, Tests::TestScripts::VisualSoundTester, Log::LogglyRemoteLogger>();
  classes.Add<Log::SlackRemoteLogger, Log::LogHandler>();
}

void StartTools(Engine::World& world, Engine::Script& script) {
  Ref<Kelvar::AGame> game = Kelvar::AGame::Instance();
  // The object "Game" survives restarts, and so do its children.
  Ref<Engine::Object> tools = Engine::Object::New("Tools", game ? game->Owner() : nullptr);
  CreateConsole(world, tools);
  Engine::Log(Engine::Severity::Log,
              "Graphics: " + TechSpecCollector::graphicsDeviceName() + ", " + TechSpecCollector::graphicsDeviceType());
  ToolSettings settings = LoadSettings();
  CreateRemoteLoggers(settings, tools);
  // The three names bind to the members of MailServer by position, so changing the order of its
  // members changes their meaning here.
  if (const auto& [smtp, host, port] = settings.MailServer; !host.empty()) {
    Lib::KvProfiler::SetMail(settings.MailAccount.UserName, settings.MailAccount.Password, smtp, host, port);
    Mail::Account = Lib::Mail::CreateClient(settings.MailServer, settings.MailAccount);
  }
  auto capture = tools->Add<FrameCapture>();
  // The word "stop" is reserved; any other argument is passed on as the folder.
  script.Tools["capture"] = [capture](const Engine::Script::Arguments& arguments) {
    if (arguments.at(0) == "stop") capture->Stop();
    else capture->Capture(arguments[0]);
    return std::string();
  };
  script.Tools["texts"] = [](const Engine::Script::Arguments& arguments) {
    const std::string& command = arguments.at(0);
    if (command == "fill") TextSizeChecker::CheckAllTexts(TextSizeChecker::FillTextType::XXXX);
    else if (command == "names") TextSizeChecker::ShowTextFieldNames();
    else if (command == "revert") TextSizeChecker::RevertTexts();
    else TextSizeChecker::ExportMaxCharactersForVisibleLabels(command);  // Any other argument is a file name.
    return std::string();
  };
  script.Tools["load"] = [](const Engine::Script::Arguments&) {
    Ref<Engine::Object> unit = LoadTest::LoadUnits();
    return (unit ? unit->Name : std::string("nothing")) + "\n";
  };
  StartCheats(world);
  // The result is dropped, since Post() keeps the request alive. Without a chat host, SendMessage
  // returns before it builds one.
  TestManager::Reported.Add([](const std::string& channel, const std::string& text) {
    SlackBot::SendMessage(TestManager::TesterName(), channel, text);
  });
}

}  // namespace App
