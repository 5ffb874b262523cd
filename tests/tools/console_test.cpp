/*
 * Operates the developer console with simulated taps and typing, and checks its tabs, its log
 * filter and its table of object pools. The fixture opens a console with two tabs, and the tests
 * compare the rows that the tabs would show.
 */
#include "tools/console_pages.h"

#include "../ui_common/ui_common_test.h"
#include "tools/register.h"

using namespace Dbg::Con;

namespace {

struct ConsoleTest : UiCommonTest {
  ConsoleTest() {
    App::RegisterTools(world);
    Engine::Logged.Remove(logging);  // These tests log on purpose.
    console = ConsoleWindow::CreateInstance();
    log = console->AddSubWindow<DebugConsoleSubWindow>("Log");
    pools = console->AddSubWindow<ObjectPoolSubWindow>("Pools");
  }
  // The input system counts y from the bottom, so Tap(100, 40) presses at y = 1040. Press and
  // release get a frame each.
  void Tap(float x, float y) {  // Measured from the upper left corner.
    Engine::Input.Press(0, {x, 1080 - y});
    Frames(1);
    Engine::Input.Release(0, {x, 1080 - y});
    Frames(1);
  }
  // Appends to the text that is already in the field.
  void Filter(const std::string& text) {
    Tap(20, 100);
    Engine::Input.Type(text);
    Frames(1);
  }
  std::string Rows() {
    std::string all;
    for (const auto& row : log->Rows(panels)) all += row.Text + ";";
    return all;
  }
  std::string Open() { return console->ActiveWindow() ? console->ActiveWindow()->Name : ""; }

  Engine::DebugGui panels{world};
  Ref<ConsoleWindow> console;
  Ref<DebugConsoleSubWindow> log;
  Ref<ObjectPoolSubWindow> pools;
};

}  // namespace

TEST_F(ConsoleTest, OneTabIsOpenAtATime) {
  EXPECT_EQ(Open(), "");
  Tap(100, 40);
  EXPECT_EQ(Open(), "Log");
  Tap(300, 40);
  EXPECT_EQ(Open(), "Pools");
  EXPECT_FALSE(log->IsVisible);
  // A tap on the open tab closes it.
  Tap(300, 40);
  EXPECT_EQ(Open(), "");
}

TEST_F(ConsoleTest, FiltersLogByTextAndNumber) {
  Tap(100, 40);
  Engine::Log(Engine::Severity::Log, "Unit came", "Spawner");
  Engine::Log(Engine::Severity::Error, "Card 7 is missing");
  EXPECT_EQ(Rows(), "1: Unit came;2: Card 7 is missing;");
  Filter("UNIT");
  EXPECT_EQ(Rows(), "1: Unit came;");
  Tap(1600, 210);  // The "+" button of the record.
  EXPECT_EQ(Rows(), "1: Unit came\nSpawner;");
  // Focuses the field without typing; the four backspaces then erase "UNIT".
  Filter("");
  for (int i = 0; i < 4; i++) {
    Engine::Input.PressKey(Engine::Key::Backspace);
    Frames(1);
    Engine::Input.ReleaseKey(Engine::Key::Backspace);
    Frames(1);
  }
  Filter("2:");
  EXPECT_EQ(Rows(), "2: Card 7 is missing;");
  Tap(350, 100);  // "CLEAR"
  Engine::Log(Engine::Severity::Log, "2: new");
  // Clearing restarts the numbers at 1 but keeps the filter "2:", which now matches the text of
  // the record.
  EXPECT_EQ(Rows(), "1: 2: new;");
}

TEST_F(ConsoleTest, ListsPools) {
  EXPECT_TRUE(pools->Table().empty());
  pools->DataProvider = ui->Context.ResourceManager->ObjectPool;
  auto table = pools->Table();
  ASSERT_FALSE(table.empty());
  EXPECT_EQ(table[0], (std::vector<std::string>{"Prefab", "Free", "Total", "Max"}));
  // One row for each pool, plus the header.
  EXPECT_EQ(table.size(), pools->DataProvider->Stats().size() + 1);
}
