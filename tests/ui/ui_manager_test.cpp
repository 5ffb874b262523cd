/*
 * Exercises the UI manager as a whole: blocking of input, the back key, the timer tick, buttons,
 * and the dispatch of UI events. MakeButton puts buttons on a panel or window, and each click
 * leaves the button's name in the notes. Tests send input or events, then compare these notes with
 * the trace of UI events and the log. Reading notes, trace or log also empties it, so each check
 * covers only what has happened since the one before.
 */
#include "ui/ui_manager.h"

#include <gtest/gtest.h>

#include "ui/actions.h"
#include "ui/button.h"
#include "ui/main_frame.h"
#include "ui_test.h"

namespace {

using namespace Lib::Ui;
using Engine::Object;

// Lets a test switch a lesson on and off. The manager gets only its address, so it has to exist
// for as long as keys are pressed.
struct FakeTutorial final : ITutorial {
  bool IsLessonActive() const override { return isLessonActive; }
  bool isLessonActive = false;
};

struct UiManagerTest : UiTest {
  UiManagerTest() { Start(); }
  // Creates a button that notes its name when it is clicked.
  Ref<Comp::CButton> MakeButton(const std::string& name, Ref<Object> on, const char* component = "BackButton") {
    world.Assets.AddText("Prefabs/Test/" + name + ".json",
                         std::string(R"({"size": [200, 100], "Image": {}, ")") + component + R"(": {}})");
    Ref<Object> made = Instantiate(world.Templates.Load("Prefabs/Test/" + name), on);
    Ref<Comp::CButton> button = made->Get<Comp::CButton>();
    button->Clicked.Add([name] { Note(name); });
    return button;
  }
};

}  // namespace

TEST_F(UiManagerTest, BlocksInputDuringServerRequest) {
  MakeButton("Buy", ui->SceneCanvas->BottomPanel, "Button");
  Comp::NetActionLoading& busy = *ui->SceneCanvas->NetActionLoading;
  Engine::Time.Scale = 0;  // As in a paused battle.
  // Touches are blocked from the start, but the dark background and the wheel appear only after
  // about three seconds: not yet at 2.8, but at 3.1. That time has to run although the game's time
  // stands still.
  ui->ShowNetActionLoading(false, "a", true);
  Tap(0, 0);
  EXPECT_EQ(Notes(), "");
  Wait(2.8);
  EXPECT_EQ(busy.BgImage->Color.a, 0);
  EXPECT_FALSE(busy.LoadingWheelImg->IsEnabled());
  Wait(0.3);
  EXPECT_FLOAT_EQ(busy.BgImage->Color.a, 150 / 255.f);
  EXPECT_TRUE(busy.LoadingWheelImg->IsEnabled());
  Engine::Time.Scale = 1;

  // Requests are told apart by name. Ending "a" and then one without a name leaves "b" pending,
  // and only its own end lifts the block.
  ui->ShowNetActionLoading(false, "b");
  ui->HideNetActionLoading("a");
  ui->HideNetActionLoading();
  EXPECT_TRUE(busy.IsActive());
  ui->HideNetActionLoading("b");
  EXPECT_FALSE(busy.IsActive());
  Tap(0, 0);
  EXPECT_EQ(Notes(), "Buy");
}

TEST_F(UiManagerTest, LogsWhatBlocksInputTooLong) {
  AddPlainWindow("Message");
  AddPlainWindow("Window");
  ui->ShowNetActionLoading(false, "OpenChest");
  ui->WindowManager.OpenWindow("Message", {}, {.ToFrontLayer = true});
  ui->WindowManager.OpenWindow("Window");  // Opens behind the message, which the player still has to answer.
  Wait(40);
  EXPECT_EQ(TakeLog(), "");
  ui->WindowManager.CloseWindow("Message");
  // The wait is counted from the moment the message closes, not from the request: 34 seconds later
  // there is no report yet, and after 36 there is one. The 40 seconds before were the player's own
  // time.
  Wait(34);
  EXPECT_EQ(TakeLog(), "");
  Wait(2);
  EXPECT_EQ(TakeLog(), "touch input is still blocked, waiting for: OpenChest \n");
}

TEST_F(UiManagerTest, BackKeyReachesTopWindow) {
  AddPlainWindow("Window");
  Ref<Object> window = ui->WindowManager.OpenWindow("Window")->Owner();
  // Locked can't be used and Other isn't a back button, so the key has to pass over both and find
  // Close.
  Ref<Comp::CButton> close = MakeButton("Close", window), locked = MakeButton("Locked", window);
  MakeButton("Other", window, "Button");
  locked->SetInteractable(false);
  TakeTrace();
  Press(Engine::Key::Back);
  EXPECT_EQ(Notes(), "Close");
  EXPECT_EQ(TakeTrace(), "");  // The back key doesn't send Click events.

  FakeTutorial tutorial;
  tutorial.isLessonActive = true;
  ui->Tutorial = &tutorial;
  // During a lesson the key does nothing unless the button allows it with BackKeyInTutorial.
  Press(Engine::Key::Back);
  EXPECT_EQ(Notes(), "");
  close->BackKeyInTutorial = true;
  Press(Engine::Key::Back);
  EXPECT_EQ(Notes(), "Close");
}

TEST_F(UiManagerTest, HiddenWindowIgnoresBackKey) {
  AddPlainWindow("Card");
  MakeButton("Close", ui->WindowManager.OpenWindow("Card")->Owner());
  // Windows named in the list are hidden but stay open, so Card can still be asked to close.
  ui->WindowManager.CloseAllWindows({"Card"});  // As if the player had gone to the shop.
  FakeTutorial tutorial;
  tutorial.isLessonActive = true;
  ui->Tutorial = &tutorial;
  Press(Engine::Key::Back);
  EXPECT_TRUE(ui->WindowManager.IsOpen("Card"));
  tutorial.isLessonActive = false;
  // The key closes the hidden window itself and doesn't click its button, which the player can't
  // see. The notes therefore stay empty.
  Press(Engine::Key::Back);
  EXPECT_FALSE(ui->WindowManager.IsOpen("Card"));
  EXPECT_EQ(Notes(), "");
}

TEST_F(UiManagerTest, BackKeyIgnoresWindowThatIsStillLoading) {
  AddWindow("Question", R"({"WindowController": {}, "Window": {"CustomOpenAnim": true}, "anchor": "fill"})");
  Ref<WindowController> question = ui->WindowManager.OpenWindow("Question");
  // The canvas is off here as in the test with the hidden card, but this window is still on its
  // way to being shown, so the key must not close it.
  question->Get<Engine::Canvas>()->SetEnabled(false);
  Press(Engine::Key::Back);
  EXPECT_TRUE(ui->WindowManager.IsOpen("Question"));
}

TEST_F(UiManagerTest, TicksOncePerSecondWithoutCatchingUp) {
  ui->OnTimerTick.Add([] { Note("tick"); });
  Wait(0.9);
  EXPECT_EQ(Notes(), "");
  // A frame of three seconds gives one tick, and the rest is dropped: two more frames make 0.8
  // seconds without a tick, and the third reaches 1.2 and ticks.
  Frames(1, 3);
  EXPECT_EQ(Notes(), "tick");
  Frames(2, 0.4);
  EXPECT_EQ(Notes(), "");
  Frames(1, 0.4);
  EXPECT_EQ(Notes(), "tick");
}

TEST_F(UiManagerTest, ReportsButtonEvents) {
  Ref<Comp::CButton> button = MakeButton("Fight", ui->SceneCanvas->BottomPanel, "Button");
  Tap(0, 0);
  EXPECT_EQ(TakeTrace(), "Click Fight\n");
  // The button is already interactable, so this call changes nothing and sends no event.
  button->SetInteractable(true);
  button->SetInteractable(false);
  button->SetEnabled(false);
  Tap(0, 0);
  EXPECT_EQ(TakeTrace(), "ChangeInteractable Fight False\nChangeEnabled Fight False\n");
  button->SetEnabled(true);
  button->SetInteractable(true);
  // Handlers of Clicked run before the event is sent. This one makes the button unusable, which
  // suppresses Click, although the handler that notes the name has run.
  button->Clicked.Add([&] { button->SetInteractable(false); });
  TakeTrace();
  Tap(0, 0);
  EXPECT_EQ(TakeTrace(), "ChangeInteractable Fight False\n");  // No Click event is sent.
  EXPECT_EQ(Notes(), "Fight Fight");
}

TEST_F(UiManagerTest, LobbyCanBeHidden) {
  MakeButton("Fight", ui->SceneCanvas->BottomPanel);
  // The second button is moved up by 300 so that each tap can hit only one of the two.
  MakeButton("Window", ui->SceneCanvas->TopPanel)->Owner()->SetLocalPosition({0, 300});
  auto tapBoth = [&] {
    Tap(0, 0);
    Tap(0, 300);
    return Notes();
  };
  ui->SceneCanvas->DisableMainframeAndHud();
  EXPECT_EQ(tapBoth(), "Window");
  ui->SceneCanvas->EnableMainframeAndHud();
  EXPECT_EQ(tapBoth(), "Fight Window");
}

TEST_F(UiManagerTest, GrayscaleRestoresColors) {
  world.Assets.AddText("Prefabs/Test/Grey.json", R"({"Image": {"Color": "#ff0000"}, "Button": {}, "children": {
    "Icon": {"Image": {"Color": "#00ff0080"}}, "Separator": {"Image": {"Color": "#0000ff"}}}})");
  Ref<Object> object = Instantiate(world.Templates.Load("Prefabs/Test/Grey"), ui->SceneCanvas->BottomPanel);
  // An empty name stands for the object itself.
  auto color = [&](const char* name) { return (*name ? object->Find(name) : object)->Get<Engine::Image>()->Color; };
  Color red = color(""), green = color("Icon"), blue = color("Separator");
  Ref<Comp::CButton> button = object->Get<Comp::CButton>();
  // Children named in the list keep their colours. The others turn grey but keep their alpha, here
  // 0x80 for the icon.
  button->SetGrayscale(nullptr, true, {"Separator"});
  EXPECT_EQ(color("Icon"), (Color{120 / 255.f, 120 / 255.f, 120 / 255.f, green.a}));
  EXPECT_EQ(color("Separator"), blue);
  button->SetGrayscale(nullptr, false, {"Separator"});
  EXPECT_EQ(color(""), red);
  EXPECT_EQ(color("Icon"), green);
}

TEST_F(UiManagerTest, ActionRunsAfterItsEvent) {
  world.Assets.AddText("Prefabs/Test/Acts.json", R"({"children": {"Lamp": {}, "Switch": {
    "ActionEnabler": {"Name": "off", "Type": "Click", "Param": "BtnOk", "GameObjects": ["/Lamp"], "Delay": 0.5}}}})");
  Ref<Object> object = Instantiate(world.Templates.Load("Prefabs/Test/Acts"));
  // An event with another parameter must not start the action. The wait is longer than its delay
  // of 0.5 seconds, so a wrong start would show.
  Evt::Event{Evt::Types::Click, "BtnNo"}.Send();
  Wait(0.6);
  EXPECT_TRUE(object->Find("Lamp")->IsActive());
  Evt::Event{Evt::Types::Click, "BtnOk"}.Send();
  Wait(0.4);
  EXPECT_TRUE(object->Find("Lamp")->IsActive());
  Wait(0.2);
  EXPECT_FALSE(object->Find("Lamp")->IsActive());
  EXPECT_EQ(TakeTrace(), "Click BtnNo\nClick BtnOk\nActionFinished off\n");
}

TEST_F(UiManagerTest, GeneralHandlersRunBeforeSpecificOnes) {
  struct Once : Tracked {
    // Removes itself while the event is being dispatched. The handlers after it must still get
    // their turn, and the second event must not reach it.
    void OnEvent(const Evt::Event& event) {
      Note("once:" + event.Describe());
      Evt::Event::Unregister<&Once::OnEvent>(this);
    }
  } once;
  // It is added first but is still the last to run, because handlers for one type come after those
  // for any event.
  ui->EventDispatcher.ForType(Evt::Types::Click).Add([](const std::string& param) { Note("click:" + param); });
  Evt::Event::Register<&Once::OnEvent>(&once);
  ui->EventDispatcher.Any.Add([](const Evt::Event& event) { Note("any:" + event.Param); });
  Evt::Event{Evt::Types::Click, "Ok"}.Send();
  Evt::Event{Evt::Types::UiDrop, "Slot"}.Send();
  EXPECT_EQ(Notes(), "once:Click Ok any:Ok click:Ok any:Slot");
}

TEST_F(UiManagerTest, EventsAreIgnoredWithoutUi) {
  // Sending must not depend on a manager being there. The event is simply lost and leaves no
  // trace.
  ui->Owner()->DestroyNow();
  Evt::Event{Evt::Types::Click, "BtnOk"}.Send();
  EXPECT_EQ(TakeTrace(), "");
  EXPECT_FALSE(UiManager::Current());
}
