#include "tools/register.h"

#include "framework/service_locator.h"
#include "res/resource_manager.h"
#include "tools/console_pages.h"
#include "ui/text_ext.h"

namespace App {
namespace {

// Below "Game", which outlives restarts; what the pages look at doesn't.
void OpenConsole(Engine::World& world) {
  using namespace Dbg::Con;
  Ref<ConsoleWindow> console = ConsoleWindow::CreateInstance();
  if (Ref<Kelvar::AGame> game = Kelvar::AGame::Instance()) console->Owner()->SetParent(game->Owner());
  console->AddSubWindow<DebugConsoleSubWindow>("Log");
  console->AddSubWindow<FpsSubWindow>("FPS");
  auto languages = console->AddSubWindow<LocalizationSubWindow>("Language");
  auto pools = console->AddSubWindow<ObjectPoolSubWindow>("Pools");
  auto connect = [languages, pools](const std::string&) {
    languages->Init(Lib::Ui::Texts());
    if (Ref<Lib::Res::ResourceManager> resources = Lib::Res::ResourceManager::Current()) pools->DataProvider = resources->ObjectPool;
  };
  connect("");
  world.SceneLoaded.Add(&*console, connect);
}

}  // namespace

void RegisterTools(Engine::World& world) {
  RegisterScenarios(world);
  using namespace Dbg::Con;
  Engine::ComponentClasses& classes = world.Classes;
  classes.Add<ConsoleWindow>("ConsoleWindow");
  classes.Add<DebugConsoleSubWindow>("DebugConsoleSubWindow");
  classes.Add<FpsSubWindow>("FpsSubWindow");
  classes.Add<LocalizationSubWindow>("LocalizationSubWindow");
  classes.Add<ObjectPoolSubWindow>("ObjectPoolSubWindow");
}

void StartTools(Engine::World& world) { OpenConsole(world); }

}  // namespace App
