/*
 * Opens and closes windows under many timings and checks their state, sorting order, events and
 * dimmed background. Windows come from templates made on the spot: plain ones open at once,
 * animated ones need time, and a window opened while another closes waits for it. Open hands the
 * request to the manager with no parameter, and tests then run frames and read Describe, the trace
 * or the background object. The waits are chosen against the length of the animations, so changed
 * clips can break them.
 */
#include "ui/window_manager.h"

#include <gtest/gtest.h>

#include "engine/draw/particles.h"
#include "ui/button.h"
#include "ui_test.h"

namespace {

using namespace Lib::Ui;
using Engine::Object;

struct WindowManagerTest : UiTest {
  WindowManagerTest() { Start(); }
  WindowManager& Windows() { return ui->WindowManager; }
  // The default turns the dimmed background off. A call with its own options replaces the default
  // as a whole, so AddBg then has the value of WindowOptions unless it is given.
  Ref<WindowController> Open(const std::string& name, WindowOptions options = {.AddBg = false}) {
    return Windows().OpenWindow(name, {}, options);
  }
};

}  // namespace

TEST_F(WindowManagerTest, StacksWindowsInOpeningOrder) {
  for (const char* name : {"A", "B", "C", "Front", "D"}) AddPlainWindow(name);
  Open("A");
  Open("B");
  Open("C");
  Open("Front", {.ToFrontLayer = true});
  Open("D");
  // Each window is 300 above the one before it on its layer. Front counts on its own layer, so D
  // follows C with 2900.
  EXPECT_EQ(Windows().Describe(),
            "A UI 2000 open\nB UI 2300 open\nC UI 2600 open\nFront UI_fg 32100 open\nD UI 2900 open\n");
  EXPECT_FALSE(Open("A"));  // It is already open.
  EXPECT_EQ(Windows().GetActualWindow()->Name(), "D");

  // B is kept in the list with its old order, but hidden until SetWindowActive shows it again.
  Windows().CloseAllWindows({"B"});
  EXPECT_EQ(Windows().Describe(), "B UI 2300 open\n");
  EXPECT_FALSE(Windows().GetWindow("B")->Get<Engine::Canvas>()->IsEnabled());
  Windows().SetWindowActive("B", true);
  EXPECT_TRUE(Windows().GetWindow("B")->Get<Engine::Canvas>()->IsEnabled());
  TakeTrace();
  Windows().CloseWindow("B");
  // The spelling of the second event is the one the code sends, so it has to stay as it is here.
  EXPECT_EQ(TakeTrace(), "WindowClose B\nWindowCloseFinisihed B\nAllWindowsClosed\n");
}

TEST_F(WindowManagerTest, UpdatesSortingOrderOfSeparateParts) {
  AddPlainWindow("Below");
  AddWindow("A",
            R"({"WindowController": {"UseCustomInit": true}, "Window": {"Cache": true}, "anchor": "fill", "children": {
    "Cover": {"Canvas": {}, "RelativeParentCanvasOrder": {"SortingOrderOffset": 5}},
    "Sparks": {"ParticleSystem": {}, "CanvasParticleSorting": {"RelativeToParentCanvas": true, "SortingOrderOffset": 2.5}}}})");
  // Runs a frame first, because the parts take over the order of their window only during an
  // update.
  auto orders = [&] {
    Frames(1);
    Ref<Object> window = Windows().GetWindow("A")->Owner();
    return std::pair(window->Find("Cover")->Get<Engine::Canvas>()->Order,
                     window->Find("Sparks")->Get<Engine::ParticleSystem>()->Order);
  };
  Open("A");
  // The window has 2000: the offset 5 gives 2005, and 2.5 gives 2002.5, which becomes 2003.
  EXPECT_EQ(orders(), std::pair(2005, 2003));
  Windows().CloseWindow("A");
  Open("Below");
  Open("A");
  // The cached window now lies above Below at 2300, so its parts must not keep the numbers from
  // the first time.
  EXPECT_EQ(orders(), std::pair(2305, 2303));
}

TEST_F(WindowManagerTest, OpensWindowAfterPreviousOneHasClosed) {
  AddAnimatedWindow("A");
  AddAnimatedWindow("B");
  Open("A");
  Wait(0.4);
  Windows().CloseWindow("A");
  EXPECT_EQ(TakeTrace(), "WindowOpen A\nWindowOpenFinished A\nWindowClose A\n");
  Ref<WindowController> b = Open("B", {.SkipAnim = true});
  ASSERT_TRUE(b);
  // B already has its place in the list while A is still closing. It gets the order 2000 as well,
  // since a closing window doesn't count for the stack.
  EXPECT_EQ(Windows().Describe(), "B UI 2000 waiting\nA UI 2000 closing\n");
  EXPECT_FALSE(b->Get<Engine::Canvas>()->IsEnabled());  // It isn't visible yet.
  EXPECT_FALSE(Open("B"));
  EXPECT_FALSE(Open("A"));
  Windows().CloseWindow("B");  // It hasn't appeared yet, so it can't be closed.
  Wait(0.6);
  // WindowOpen is sent at the request and thus before A has gone; only the end of the opening
  // comes after it.
  EXPECT_EQ(TakeTrace(), "WindowOpen B\nWindowCloseFinisihed A\nWindowOpenFinished B\n");
  EXPECT_TRUE(b->Get<Engine::Canvas>()->IsEnabled());
}

// Listeners for OpenFinished and CloseFinished still see the previous state.
TEST_F(WindowManagerTest, NotifiesBeforeStateChanges) {
  // The cache keeps the window after closing, so its state can still be read at the end.
  AddAnimatedWindow("A", R"({"Window": {"Cache": true}})");
  Ref<Window> a = Open("A")->View;
  std::vector<Window::State> states;
  auto listen = [&](Window& window) { states.push_back(window.CurrentState()); };
  a->OpenFinished.Add(listen);
  a->CloseFinished.Add(listen);
  Wait(0.4);
  EXPECT_EQ(a->CurrentState(), Window::State::Open);
  Windows().CloseWindow("A");
  Wait(0.4);
  EXPECT_EQ(a->CurrentState(), Window::State::Closed);
  EXPECT_EQ(states, std::vector({Window::State::Opening, Window::State::Closing}));
}

TEST_F(WindowManagerTest, HidesWindowUntilItsAnimationStarts) {
  // The animator of "Kept" is older, so it is updated before that of "Last".
  AddAnimatedWindow("Kept", R"({"Window": {"Cache": true}})");
  AddAnimatedWindow("Last");
  for (const char* name : {"Kept", "Last"}) {
    Open(name);
    Wait(0.4);
    Windows().CloseWindow(name);
    // Kept has to be fully closed and cached, while Last is still closing when Kept is opened
    // again and therefore has to wait.
    if (name == std::string("Kept")) Wait(0.6);
  }
  Ref<WindowController> kept = Open("Kept");
  ASSERT_TRUE(kept);
  for (int i = 0; i < 50 && !kept->Get<Engine::Canvas>()->IsEnabled(); i++) Frames(1, 0.02);
  // In the first frame in which the canvas is on, the panel must be near the start of its
  // animation. A scale close to 1 would mean that the window flashes at full size before it grows.
  EXPECT_LT(kept->Owner()->Find("Panel")->LocalScale().x, 0.9F);
}

TEST_F(WindowManagerTest, QueuesMessages) {
  AddAnimatedWindow("Message", R"({"WindowController": {"KeepsRequests": true, "DestroyOnSceneLoad": false}})");
  std::vector<int> opened;
  // This is called when a request really opens the window, not when it is queued, so the list
  // shows the order in which the messages appear.
  Windows().ActionOpenWindowCalled.Add([&](const std::string&, const std::any& param, const WindowOptions&) {
    opened.push_back(std::any_cast<int>(param));
  });
  for (int i = 1; i <= 3; i++) Windows().OpenWindow("Message", i);
  Wait(0.4);
  EXPECT_EQ(opened, std::vector({1}));
  Windows().CloseWindow("Message");
  // Joins the queue behind 2 and 3 and must not overtake them, although the window is just
  // closing.
  Windows().OpenWindow("Message", 4);  // While the first one is closing.
  Wait(0.6);
  EXPECT_EQ(opened, std::vector({1, 2}));
  // The window outlives the scene, and its waiting requests have to do so too.
  ui->LoadScene("Restart");
  Wait(0.2);
  for (int i = 0; i < 2; i++) {
    Windows().CloseWindow("Message");
    Wait(0.6);
  }
  EXPECT_EQ(opened, std::vector({1, 2, 3, 4}));
  // With a request always waiting, the screen never counts as free of windows.
  EXPECT_EQ(trace.find("AllWindowsClosed"), std::string::npos);
}

TEST_F(WindowManagerTest, ReusesCachedWindow) {
  AddAnimatedWindow("A", R"({"Window": {"Cache": true}})");
  Ref<WindowController> first = Open("A");
  Wait(0.4);
  Windows().CloseWindow("A");
  Wait(0.4);
  EXPECT_EQ(Windows().Describe(), "A UI 2000 cached\n");
  TakeTrace();
  // The same controller object comes back, and the events are those of a new window.
  EXPECT_EQ(Open("A"), first);
  Wait(0.4);
  EXPECT_EQ(TakeTrace(), "WindowOpen A\nWindowOpenFinished A\n");
}

TEST_F(WindowManagerTest, ClosesWindowsOfOldScene) {
  AddAnimatedWindow("Going");
  AddAnimatedWindow("Staying", R"({"WindowController": {"DestroyOnSceneLoad": false}})");
  Open("Going");
  Wait(0.4);
  // Going is still closing when Staying is requested, so Staying is waiting when the scene
  // changes.
  Windows().CloseWindow("Going");
  Open("Staying", {.AddBg = true});
  TakeTrace();
  world.LoadScene("Restart");
  Frames(2);
  // "Staying" doesn't have to wait for "Going", which no longer exists.
  EXPECT_EQ(Windows().Describe(), "Staying UI 2000 open\n");
  Wait(0.4);
  EXPECT_NE(TakeTrace().find("WindowOpenFinished Staying"), std::string::npos);
  EXPECT_GT(ui->SceneCanvas->WindowBackground->CurrentAlpha(), 0);  // The screen behind it is still dimmed.
  world.LoadScene("Restart");
  Frames(2);
  EXPECT_GT(ui->SceneCanvas->WindowBackground->CurrentAlpha(), 0);
}

// The clips lack the events that mark their ends.
TEST_F(WindowManagerTest, RecoversFromMissingAnimationEvents) {
  world.Assets.AddText(
      "Animations/Test/Mute.json",
      R"({"clips": {"Idle": {}, "WindowOpen": {".x": [[0, 0], [0.5, 1]]}, "WindowClose": {".x": [[0, 0], [0.5, 1]]}},
    "triggers": {"Open": "WindowOpen", "Close": "WindowClose"}})");
  AddAnimatedWindow("A", R"({"Animator": {"Animation": "Animations/Test/Mute"}})");
  AddAnimatedWindow("B");
  Open("A");
  // If this frame counted with its full five seconds, the window would be declared open at once.
  // Instead, it is still opening after a further 1.2 seconds and open after 1.7.
  Frames(1, 5);  // A single long frame doesn't count as waiting.
  Wait(1.2);
  EXPECT_EQ(Windows().GetWindow("A")->View->CurrentState(), Window::State::Opening);
  Wait(0.5);
  EXPECT_EQ(Windows().GetWindow("A")->View->CurrentState(), Window::State::Open);
  Windows().CloseWindow("A");
  Open("B");
  Wait(2);
  // B waits for A, so a close that never ended would also keep B from opening.
  EXPECT_EQ(TakeTrace(),
            "WindowOpen A\nWindowOpenFinished A\nWindowClose A\nWindowOpen B\nWindowCloseFinisihed "
            "A\nWindowOpenFinished B\n");
  std::string problems = TakeLog();
  EXPECT_NE(problems.find("the window A didn't receive OnEvent(\"OpenFinished\")"), std::string::npos) << problems;
  EXPECT_NE(problems.find("the window A didn't receive OnEvent(\"CloseFinished\")"), std::string::npos) << problems;
}

TEST_F(WindowManagerTest, ReportsUnknownWindow) {
  EXPECT_FALSE(Open("Nonsense"));
  // The name is free as far as the manager knows; that there is no template shows only when the
  // window is opened.
  EXPECT_TRUE(Windows().CanOpenWindow("Nonsense"));
  EXPECT_EQ(TakeTrace(), "");
  EXPECT_NE(TakeLog().find("There is no window \"Nonsense\""), std::string::npos);
}

TEST_F(WindowManagerTest, FailingWindowIsNotOpened) {
  struct Broken final : WindowController {
    // Open passes an empty parameter, so the cast throws, while a call with a number gets through.
    void Init(const std::any& param) override { std::any_cast<int>(param); }
  };
  world.Classes.Add<Broken>();
  AddWindow("A", R"({"Broken": {}, "Window": {}})");
  EXPECT_FALSE(Open("A"));
  EXPECT_NE(TakeLog().find("the window A"), std::string::npos);
  // The failed window's object is checked one frame later, so that a deferred destruction can take
  // effect.
  Frames(1);
  EXPECT_FALSE(world.Find("A"));
  // The failure leaves nothing behind that would block the name for a second attempt.
  EXPECT_TRUE(Windows().OpenWindow("A", 5));
}

// A window closes itself if it has nothing to show, for example because a live event is over.
TEST_F(WindowManagerTest, WindowThatClosesItselfDuringInitIsNotOpened) {
  struct Over final : WindowController {
    // Calls back into the manager while the manager is still opening this window, so the closing
    // has to work on a window that isn't fully registered as open.
    void Init(const std::any&) override { Context->WindowManager->CloseWindow(Name()); }
  };
  world.Classes.Add<Over>();
  AddWindow("A", R"({"Over": {}, "Window": {}})");
  EXPECT_FALSE(Open("A"));
  Frames(1);
  EXPECT_FALSE(world.Find("A"));
  EXPECT_EQ(TakeTrace(), "");
  EXPECT_TRUE(Windows().CanOpenWindow("A"));
}

TEST_F(WindowManagerTest, ClosesOnTapOutside) {
  AddAnimatedWindow("A");
  Open("A", {.AddBg = true});
  Tap(900, 0);  // Ignored while the window is opening.
  EXPECT_TRUE(Windows().IsOpen("A"));
  Wait(0.4);
  // The panel is 600 high and ends at 300, so 280 is still inside it, while 900 is well outside
  // its width.
  Tap(0, 280);
  EXPECT_TRUE(Windows().IsOpen("A"));
  Tap(900, 0);
  EXPECT_FALSE(Windows().IsOpen("A"));
}

// Otherwise, the second tap of a double tap would press what has just appeared under the finger.
TEST_F(WindowManagerTest, DebouncesTapsAfterWindowChanges) {
  AddWindow("World", R"({"WindowController": {}, "Window": {"FullScreen": true}, "anchor": "fill", "children": [
    {"button": "Pay", "at": [200, 0], "size": [100, 100]}, {"button": "Back", "at": [-200, 0], "size": [100, 100]}]})");
  Tap(200, 0);
  Open("World");
  Ref<Engine::Object> window = Windows().GetWindow("World")->Owner();
  // Both buttons share one handler text, and the sign of their position tells them apart: Pay is
  // at 200 and Back at -200.
  for (const Ref<Engine::Button>& button : window->FindAllInChildren<Engine::Button>())
    button->Clicked.Add([place = button->Owner()->LocalPosition().x] { Note(place > 0 ? "pay" : "back"); });
  Tap(200, 0);  // At the position of the button that has opened the window.
  EXPECT_EQ(Notes(), "");
  // Only taps near the previous one are ignored, so a button elsewhere works at once.
  Tap(-200, 0);
  EXPECT_EQ(Notes(), "back");
  Wait(0.3);
  Tap(200, 0);
  EXPECT_EQ(Notes(), "pay");

  AddWindow("Ladder", R"({"WindowController": {}, "Window": {}})");
  Open("Ladder");
  Wait(0.4);
  Tap(200, 0);
  // Discards the note of the tap before, which was needed only to set the place for the next
  // check.
  Notes();
  Windows().CloseWindow("Ladder");
  Tap(200, 0);  // Still meant for the window that is closing.
  EXPECT_EQ(Notes(), "");
  Tap(-200, 0);
  EXPECT_EQ(Notes(), "back");
}

// The window that becomes visible determines how long taps are ignored.
TEST_F(WindowManagerTest, DebounceTimeDependsOnWindowBelow) {
  AddWindow(
      "Shop",
      R"({"WindowController": {}, "Window": {}, "anchor": "fill", "children": [{"button": "Pay", "size": [100, 100]}]})");
  AddWindow("Board", R"({"is": "Prefabs/Ui/Windows/Shop", "Window": {"TapDebounce": 0.4}})");
  AddWindow("Chest", R"({"WindowController": {}, "Window": {}, "anchor": "fill", "Image": {}})");
  for (auto [name, expectedTaps] : {std::pair("Shop", 5), {"Board", 2}}) {
    Open(name)->Owner()->FindInChildren<Engine::Button>()->Clicked.Add([] { Note("heard"); });
    Open("Chest");
    Wait(1);
    // Sets the place of the last tap to that of Pay. Chest covers the button with its image, so
    // Pay doesn't hear it.
    Tap(0, 0);
    Windows().CloseWindow("Chest");
    int taps = 0;
    // A round takes about 0.24 seconds. With 0.4 seconds for Board, the tap at 0.2 is ignored and
    // the one at 0.44 is heard, which makes two. Reading the notes empties them, and the bound of
    // 20 ends the loop if no tap is ever heard.
    for (; Notes().empty() && taps < 20; taps++) {
      Wait(0.2);
      Tap(0, 0);
    }
    EXPECT_EQ(taps, expectedTaps) << name;
    Windows().CloseWindow(name);
  }
}

TEST_F(WindowManagerTest, StaysDimmedBetweenWindows) {
  for (const char* name : {"A", "B", "Message"}) AddAnimatedWindow(name);
  Ref<Comp::WindowBackground> background = ui->SceneCanvas->WindowBackground;
  // The background is a child of the window it dims, so it isn't drawn while that window's canvas
  // is off, whatever its own alpha says.
  auto visibleAlpha = [&] {
    bool isDrawn = background->Owner()->Parent()->FindInParents<Engine::Canvas>()->IsEnabled();
    return isDrawn ? background->CurrentAlpha() : 0;
  };
  Open("A", {.AddBg = true});
  Wait(0.5);
  float fullAlpha = background->CurrentAlpha();
  Windows().CloseWindow("A");
  Ref<WindowController> b = Open("B", {.AddBg = true, .ToFrontLayer = true});
  EXPECT_EQ(background->Get<Engine::Canvas>()->Layer, Engine::SortingLayer::UI);  // The closing window isn't dimmed.
  // These 0.8 seconds cover the end of A and the opening of B. The screen must not become lighter
  // in any frame between.
  for (int i = 0; i < 40; i++) {
    EXPECT_FLOAT_EQ(visibleAlpha(), fullAlpha) << i;
    Frames(1, 0.02);
  }
  EXPECT_EQ(background->Owner()->Parent(), b->Owner());
  Windows().CloseWindow("B");
  Wait(0.5);
  EXPECT_EQ(visibleAlpha(), 0);

  // A message opens and closes while another window is still opening.
  Open("A", {.AddBg = true});
  // A is still at the start of its opening, so the background is only partly dark when the message
  // takes it over and gives it back.
  Wait(0.06);
  Open("Message", {.AddBg = true});
  Windows().CloseWindow("Message");
  Wait(1);
  EXPECT_FLOAT_EQ(visibleAlpha(), fullAlpha);
}

// Two windows are waiting to open. A third one opens on top while the second one is still waiting.
TEST_F(WindowManagerTest, DimsBehindTopmostWindow) {
  for (const char* name : {"A", "B", "C", "Message"}) AddAnimatedWindow(name);
  Ref<Comp::WindowBackground> background = ui->SceneCanvas->WindowBackground;
  Open("A", {.AddBg = true});
  Wait(0.5);
  Windows().CloseWindow("A");
  Open("B", {.AddBg = true});
  Ref<WindowController> c = Open("C", {.AddBg = true});
  // Stops at the moment when B has started to open and C still waits for its turn, with a limit in
  // case B never gets there.
  for (int i = 0; i < 50 && Windows().IsWaiting("B"); i++) Frames(1, 0.02);
  ASSERT_TRUE(Windows().IsWaiting("C"));
  Ref<WindowController> message = Open("Message", {.AddBg = true});
  Wait(1);
  ASSERT_FALSE(Windows().IsWaiting("C"));
  // C has opened below the message by now and must not pull the background down to itself.
  EXPECT_EQ(background->Owner()->Parent(), message->Owner());
  Windows().CloseWindow("Message");
  Wait(1);
  EXPECT_EQ(background->Owner()->Parent(), c->Owner());

  // A window without a background doesn't become dark while it closes, even if the next window has one.
  Windows().CloseAllWindows();
  Wait(1);
  Open("A");
  Wait(0.5);
  Windows().CloseWindow("A");
  Open("B", {.AddBg = true});
  Open("C");
  // A has no background and is still closing, so the one meant for B has to stay invisible until B
  // starts.
  for (; Windows().IsWaiting("B"); Frames(1, 0.02)) EXPECT_LT(background->CurrentAlpha(), 0.01F);
}

// For example, the leaderboard of a live event opens above the event's window, which has no dimmed background.
TEST_F(WindowManagerTest, BackgroundFadesOutAboveUndimmedWindow) {
  for (const char* name : {"A", "B", "C", "D", "Next", "Plain", "Last"}) AddAnimatedWindow(name);
  Ref<Comp::WindowBackground> background = ui->SceneCanvas->WindowBackground;
  Open("A");
  Open("B", {.AddBg = true});
  Wait(0.5);
  float fullAlpha = background->CurrentAlpha(), before = fullAlpha;
  Windows().CloseWindow("B");
  // Compares each frame with the one before: the alpha may drop by less than a quarter of its full
  // value at a time, so the background fades and doesn't vanish at once.
  for (; background->CurrentAlpha() > 0; before = background->CurrentAlpha(), Frames(1, 0.02))
    EXPECT_LT(before - background->CurrentAlpha(), fullAlpha / 4);
  // The loop ends at zero without checking the last drop, so the last value above zero is checked
  // here.
  EXPECT_LT(before, fullAlpha / 4);
  Wait(0.5);

  // A window further below needs the background again.
  Ref<WindowController> b = Open("B", {.AddBg = true});
  Open("C");
  Open("D", {.AddBg = true});
  Wait(0.5);
  Windows().CloseWindow("D");
  Wait(0.5);
  // C lies between but has no background, so it returns to B, the next window below that asked for
  // one.
  EXPECT_EQ(background->Owner()->Parent(), b->Owner());
  EXPECT_FLOAT_EQ(background->CurrentAlpha(), fullAlpha);

  // The background stays in place when one window above it follows another.
  Open("D", {.AddBg = true});
  Wait(0.5);
  Windows().CloseWindow("D");
  Open("Next", {.AddBg = true});
  // The background lies one below the window it dims. If it went back to B in between, its order
  // would be less than B's and this would fail.
  for (int i = 0; i < 40; i++, Frames(1, 0.02))
    EXPECT_GT(background->Get<Engine::Canvas>()->Order, b->Get<Engine::Canvas>()->Order) << i;

  // The background never covers an open window, even if the next one is still waiting.
  for (const char* name : {"A", "B", "C"}) Windows().CloseWindow(name);
  Wait(0.5);
  Windows().CloseWindow("Next");
  Ref<WindowController> plain = Open("Plain");
  Open("Last", {.AddBg = true});
  // Last has a background but is still waiting. Once Plain is shown, the background therefore has
  // to lie below Plain.
  for (; Windows().IsWaiting("Last"); Frames(1, 0.02))
    EXPECT_TRUE(Windows().IsWaiting("Plain") ||
                background->Get<Engine::Canvas>()->Order < plain->Get<Engine::Canvas>()->Order);
}

TEST_F(WindowManagerTest, DimsScreenBehindWindow) {
  AddAnimatedWindow("A");
  AddAnimatedWindow("B");
  Ref<Comp::WindowBackground> background = ui->SceneCanvas->WindowBackground;
  Open("A", {.AddBg = true});
  EXPECT_LT(background->CurrentAlpha(), 0.01f);
  EXPECT_TRUE(background->Image->IsEnabled());  // Not visible yet, but it already blocks touches.
  Wait(0.12);
  float fullAlpha = 0xb8 / 255.f;
  EXPECT_GT(background->CurrentAlpha(), 0);
  EXPECT_LT(background->CurrentAlpha(), fullAlpha);
  Wait(0.3);
  EXPECT_FLOAT_EQ(background->CurrentAlpha(), fullAlpha);
  Open("B", {.AddBg = true});
  Wait(0.1);
  EXPECT_FLOAT_EQ(background->CurrentAlpha(), fullAlpha);  // The screen is already dark.
  // B has the order 2300, and the background lies directly below it. After B closes, it goes to
  // 1999, just below A at 2000.
  EXPECT_EQ(background->Get<Engine::Canvas>()->Order, 2299);
  Wait(0.3);
  Windows().CloseWindow("B");
  EXPECT_EQ(background->Get<Engine::Canvas>()->Order, 1999);
  Wait(0.3);
  Windows().CloseWindow("A");
  Wait(0.1);
  EXPECT_LT(background->CurrentAlpha(), fullAlpha);
  EXPECT_GT(background->CurrentAlpha(), 0);
  Wait(0.2);
  EXPECT_EQ(background->CurrentAlpha(), 0);

  Open("A", {.AddBg = true});
  world.LoadScene("Restart");  // The window is destroyed with its scene before it has opened.
  Wait(0.5);
  // An image left enabled would go on blocking touches without a window to close.
  EXPECT_FALSE(background->Image->IsEnabled());
}
