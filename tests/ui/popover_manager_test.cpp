/*
 * Drives tooltip popovers with simulated touches and keys and reads back the text of the bubbles
 * that exist. The fixture starts the UI, then builds a page whose positions are offsets from the
 * screen centre, so Touch and Lift add (960, 540). Both also advance a frame, so a check right
 * after them sees the result. Tests compare VisibleText after each step, while clicks shows
 * whether input got through to the button as well.
 */
#include <gtest/gtest.h>

#include "engine/core/templates.h"
#include "ui/button.h"
#include "ui/tooltip.h"
#include "ui_test.h"

namespace {

using namespace Lib::Ui;
using Engine::Object;

// Two icons with tooltips, "Ann" on the left and "Bob" on the right, in a list with a button below them.
struct PopoverManagerTest : UiTest {
  // The page is 600 high and centred, so it ends at 300 and Nothing, at 400, lies outside it.
  static constexpr Vector2 Ann = {-300, 0}, Bob = {300, 0}, Button = {0, -200}, Nothing = {0, 400};

  PopoverManagerTest() {
    Start();
    AddPlainWindow("Window");
    world.Assets.AddText("Prefabs/Test/Page.json", R"({"size": [1600, 600], "Image": {}, "ScrollView": {}, "children": {
      "Content": {"size": [1600, 1200], "children": {
        "Ann": {"at": [-300, 0], "size": [100, 100], "Image": {}, "TooltipController": {}},
        "Bob": {"at": [300, 0], "size": [100, 100], "Image": {}, "TooltipController": {}},
        "Go": {"at": [0, -200], "size": [100, 100], "Image": {}, "Button": {}}}}}})");
    ReplacePage();
  }
  // The old page has to go at once, or its icons would still lie under the new ones. The handler
  // counts in the fixture, so clicks survives the exchange.
  void ReplacePage() {
    if (page) page->DestroyNow();
    page = Engine::Instantiate(world.Templates.Load("Prefabs/Test/Page"), ui->SceneCanvas->BottomPanel);
    for (const char* name : {"Ann", "Bob"}) page->Find(name)->Get<TooltipController>()->SetText(name);
    page->Find("Go")->Get<Comp::CButton>()->Clicked.Add([this] { clicks++; });
    Frames(1);
  }
  void Touch(Vector2 at, int finger = 0) {
    Engine::Input.Press(finger, Vector2(960, 540) + at);
    Frames(1, 0.02);
  }
  void Lift(Vector2 at, int finger = 0) {
    Engine::Input.Release(finger, Vector2(960, 540) + at);
    Frames(1, 0.02);
  }
  void Tap(Vector2 at) {
    Touch(at);
    Wait(0.1);
    Lift(at);
  }
  // Joins the texts of all bubbles, so a second popover left open by mistake makes a comparison
  // with one name fail.
  std::string VisibleText() const {
    std::string all;
    for (const Ref<TooltipPopUp>& bubble : world.GetAll<TooltipPopUp>()) all += bubble->Text->Text();
    return all;
  }

  Ref<Object> page;
  int clicks = 0;
};

}  // namespace

TEST_F(PopoverManagerTest, TapShowsPopoverForAWhileAndHoldUntilRelease) {
  Tap(Ann);
  Wait(4.5);
  EXPECT_EQ(VisibleText(), "Ann");
  Wait(0.5);
  EXPECT_EQ(VisibleText(), "");

  // A finger that stays down keeps the popover open beyond the five seconds that a tap gives it.
  Touch(Ann);
  Wait(7);
  EXPECT_EQ(VisibleText(), "Ann");
  Lift(Ann);
  EXPECT_EQ(VisibleText(), "");

  // Another tap restarts the time until the popover closes. This time also passes while the game is paused.
  Engine::Time.Scale = 0;
  Tap(Ann);
  Wait(4);
  Tap(Ann);
  Wait(4);
  EXPECT_EQ(VisibleText(), "Ann");
  Wait(1);
  EXPECT_EQ(VisibleText(), "");
  Engine::Time.Scale = 1;
}

TEST_F(PopoverManagerTest, AnyOtherInputClosesPopoverAndStillWorks) {
  struct {
    const char* what;
    std::function<void()> action;
    std::string expected = "";
  } cases[] = {
      {"a touch on nothing", [&] { Touch(Nothing); }},
      {"a button", [&] { Tap(Button); }},
      {"another icon", [&] { Tap(Bob); }, "Bob"},
      {"a key", [&] { Press(Engine::Key::Space); }},
      {"a window", [&] { ui->WindowManager.OpenWindow("Window"); }},
      {"a new scene",
       [&] {
         Evt::Event{Evt::Types::SceneLoaded, "MapScene"}.Send();
       }},
      {"its page is closed", [&] { page->SetActive(false); }},
      {"its icon has no tooltip any more", [&] { page->Find("Ann")->Get<TooltipController>()->Component::Destroy(); }},
      {"its icon is gone", [&] { page->Find("Ann")->Destroy(); }},
  };
  // Each case starts with Ann's popover open and ends with a reset: the first one leaves its
  // finger down, another opens a window, and the last ones damage the page.
  for (const auto& [what, action, expected] : cases) {
    SCOPED_TRACE(what);
    Tap(Ann);
    EXPECT_EQ(VisibleText(), "Ann");
    action();
    Frames(1, 0.02);
    EXPECT_EQ(VisibleText(), expected);
    Engine::Input.Release(0, {});
    ui->WindowManager.CloseWindow("Window", true);
    ReplacePage();
    Wait(1);
  }
  // Only the case "a button" taps Go, and that tap must count although it also closes the popover.
  EXPECT_EQ(clicks, 1);
}

TEST_F(PopoverManagerTest, BackKeyClosesOnlyVisiblePopover) {
  Ref<Object> window = ui->WindowManager.OpenWindow("Window")->Owner();
  page->SetParent(window);
  page->Find("Go")->Get<Comp::CButton>()->BackKeyClick = true;
  Tap(Ann);
  Press(Engine::Key::Back);
  EXPECT_EQ(VisibleText(), "");
  EXPECT_EQ(clicks, 0);
  Press(Engine::Key::Back);
  EXPECT_EQ(clicks, 1);

  // The popover gives up by itself even under a finger, after which the back key belongs to the
  // button again.
  Touch(Ann);
  Wait(11);  // Longer than a tooltip stays open.
  EXPECT_EQ(VisibleText(), "");
  Press(Engine::Key::Back);
  EXPECT_EQ(clicks, 2);
  Lift(Ann);

  // The popover's time isn't over yet, but without its icon it must not swallow the key.
  Tap(Ann);
  page->Find("Ann")->SetActive(false);
  Press(Engine::Key::Back);
  EXPECT_EQ(clicks, 3);
}

TEST_F(PopoverManagerTest, DraggingClosesPopover) {
  Touch(Ann);
  EXPECT_EQ(VisibleText(), "Ann");
  // The content is 1200 high in a page of 600, so this movement can scroll it.
  Engine::Input.Move(0, Vector2(960, 540) + Ann + Vector2(0, 100));
  Frames(1, 0.02);
  EXPECT_EQ(VisibleText(), "");
  Lift(Ann + Vector2(0, 100));
  EXPECT_EQ(VisibleText(), "");
}

// With two fingers on the screen, the latest touch determines the popover.
TEST_F(PopoverManagerTest, SecondFingerOpensItsOwnPopover) {
  Touch(Ann, 0);
  Wait(2);
  Touch(Bob, 1);
  EXPECT_EQ(VisibleText(), "Bob");
  Lift(Ann, 0);
  // Ann's touch is now 11 seconds old and Bob's is 9, so the limit has to be counted from Bob's
  // own touch.
  Wait(9);  // Longer than Ann's popover would stay open.
  EXPECT_EQ(VisibleText(), "Bob");
  Lift(Bob, 1);
  EXPECT_EQ(VisibleText(), "");
}
