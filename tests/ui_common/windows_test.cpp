/*
 * Drives the pop-up windows the way a player would and checks what they show and which callbacks
 * run. A test opens a window, lets simulated time pass with Wait so that it can appear or close,
 * then taps, clicks or presses Back. Callbacks and replaced hooks write words to a shared log
 * through Note, and Notes joins them with spaces in the order they happened. Reading the log also
 * empties it, so a later Notes in the same test covers just what came after the previous one.
 */
#include "data/user.h"
#include "engine/system/device.h"
#include "engine/system/web_view.h"
#include "ui_common/message_windows.h"
#include "ui_common/ui_message_box.h"
#include "ui_common_test.h"

using namespace App::Ui;

namespace {

bool IsOpen(const char* window) { return Lib::Ui::UiManager::Current()->WindowManager.IsOpen(window); }

// Records the calls a web window makes instead of showing a page, so their order can be read from
// the log.
struct Page final : Engine::WebView {
  void SetMargins(int left, int top, int right, int bottom) override {
    // Logs relations rather than pixels: margins 20, 100, 20, 50 give "margins 0 1", meaning equal
    // sides and space both above and below.
    WorldTest::Note("margins " + std::to_string(left - right) + " " + std::to_string(top > 0 && bottom > 0));
  }
  void Load(const std::string& address) override { WorldTest::Note("load " + address); }
  void SetVisible(bool isVisible) override { WorldTest::Note(isVisible ? "show" : "hide"); }
};

}  // namespace

TEST_F(UiCommonTest, MessagesAreQueued) {
  UiMessageBox::OpenMessage("One", "First", [] { WorldTest::Note("first"); });
  UiMessageBox::OpenMessage(
      "", "Second", [] { WorldTest::Note("second"); }, true);
  UiMessageBox::OpenMessage("", "Third");
  Wait(0.5);
  EXPECT_EQ(TextOf("LblMessage"), "First");
  EXPECT_TRUE(IsVisible("Title"));
  Tap(-900, -500);  // A tap outside has the same effect as "OK".
  // Read without a Wait, because the callback runs on the tap itself.
  EXPECT_EQ(Notes(), "first");
  Wait(1);
  EXPECT_EQ(TextOf("LblMessage"), "Second");
  EXPECT_FALSE(IsVisible("Title"));
  ui->LoadScene("MapScene");  // The message survives the scene change.
  Wait(1.5);
  Press(Engine::Key::Back);
  EXPECT_EQ(Notes(), "second");
  Wait(1);
  EXPECT_EQ(TextOf("LblMessage"), "Third");
  Click("BtnMessageOk");
  Wait(1);
  EXPECT_FALSE(IsOpen("MessageWindow"));
}

// The same message can be requested twice: by a tap that came too late, and by the window that closes for the same
// reason.
TEST_F(UiCommonTest, RepeatedMessagesAreMerged) {
  for (const char* text : {"This round is over", "This round is over", "Another thing"})
    UiMessageBox::OpenMessage("", text);
  // A request with its own callback is not merged, or "heard" would be lost. Four requests
  // therefore show three windows: the first two become one, then "Another thing", then this one.
  UiMessageBox::OpenMessage("", "This round is over", [] { WorldTest::Note("heard"); });
  for (const char* text : {"This round is over", "Another thing", "This round is over"}) {
    Wait(1);
    EXPECT_EQ(TextOf("LblMessage"), text);
    Click("BtnMessageOk");
  }
  EXPECT_EQ(Notes(), "heard");
  Wait(1);
  EXPECT_FALSE(IsOpen("MessageWindow"));
}

TEST_F(UiCommonTest, ImportantMessageStaysUntilConfirmed) {
  UiMessageBox::OpenMessage(
      "", "No connection", [] { WorldTest::Note("again"); }, true);
  ui->WindowManager.CloseAllWindows();  // As if the player had gone to the shop at that moment.
  Wait(0.5);
  Click("BtnMessageOk");
  EXPECT_EQ(Notes(), "again");
}

TEST_F(UiCommonTest, MessageWindowsTranslateTextKeys) {
  UiMessageBox::OpenMessage("STR_LOCKED", "STR_NO_SERVER", {}, false, -1, "STR_RETRY");
  Wait(0.5);
  EXPECT_EQ(TextOf("Text"), "Still locked");
  EXPECT_EQ(TextOf("LblMessage"), "We can't reach the game right now. Try again in a moment.");
  EXPECT_EQ(world.Find("BtnMessageOk")->FindInChildren<Engine::Label>()->Text(), "Try again");
}

TEST_F(UiCommonTest, YesActsBeforeClosingAndNoAfter) {
  auto note = [](const char* what) {
    // IsOpen is evaluated when the callback runs, not when it is built, so the word tells whether
    // the window was still there at that moment.
    return [=] { WorldTest::Note(std::string(what) + (IsOpen("QuestionWindow") ? " open" : " closed")); };
  };
  for (const char* button : {"BtnOK", "BtnCancel"}) {
    UiMessageBox::OpenYesNoMessage("Sure?", "STR_LEAVE", note("yes"), note("no"));
    Wait(0.5);
    Click(button);
    Wait(0.5);
  }
  EXPECT_EQ(Notes(), "yes open no closed");
  UiMessageBox::OpenYesNoMessage("Sure?", "STR_LEAVE", note("yes"), note("no"));
  Wait(0.5);
  // Unlike a plain message, a question ignores a tap outside; Back counts as "No".
  Tap(-900, -500);
  EXPECT_TRUE(IsOpen("QuestionWindow"));
  Press(Engine::Key::Back);
  EXPECT_EQ(Notes(), "no closed");
}

// The title and the character extend beyond the panel, and the title looks like a button.
TEST_F(UiCommonTest, TapsOnTitleAndCharacterDontCloseWindow) {
  ui->WindowManager.OpenWindow("QuitWindow");
  Wait(1);
  Ref<Engine::Object> panel = world.Find("QuitWindow")->Find("Panel");
  // Half the panel's height: for a panel 600 high, edge is 300 and the taps land at 340 and 420,
  // above the panel.
  float edge = panel->Get<Engine::Rectangle>()->Size().y / 2;
  Tap(0, edge + 40);
  Tap(0, edge + 120);
  EXPECT_TRUE(IsOpen("QuitWindow"));
  // Same height as the previous tap but off to the side, where nothing belonging to the window
  // catches it.
  Tap(300, edge + 120);
  EXPECT_FALSE(IsOpen("QuitWindow"));
}

TEST_F(UiCommonTest, NotEnoughResourcesOpensMatchingShopCategory) {
  world.SceneName = App::Ui::KvUiConfig::Scene::Map;
  auto openShop =
      std::exchange(UiMessageBox::OpenShop, [](const std::string& category, const std::any&) { Note(category); });
  // A cost short of both currencies leads to the gems category, the same as a hard-only cost.
  for (App::Db::Cost cost : {App::Db::Cost{.Soft = 5}, {.Hard = 5}, {.Soft = 5, .Hard = 5}}) {
    UiMessageBox::OpenNotEnoughResources(cost);
    Wait(0.5);
    Click("BtnOK");
    Wait(0.5);
  }
  UiMessageBox::OpenShop = openShop;
  EXPECT_EQ(Notes(), "CoinsShopCategory GemsShopCategory GemsShopCategory");
}

TEST_F(UiCommonTest, ConfirmedActionCanWaitForWindowToClose) {
  for (bool waits : {false, true}) {
    // Without the flag "done" is logged during the click, before "pressed"; with it, "done" comes
    // during the Wait that follows.
    ui->WindowManager.OpenWindow("ConfirmationWindow", ConfirmationParams{.OkAction = [] { WorldTest::Note("done"); },
                                                                          .Text = "Sure?",
                                                                          .ActionAfterCloseAnim = waits});
    Wait(0.5);
    Click("BtnOK");
    Note("pressed");
    Wait(0.5);
  }
  EXPECT_EQ(Notes(), "done pressed pressed done");
}

TEST_F(UiCommonTest, WebPagesOpenInWindowOrBrowser) {
  auto open = [&] {
    ui->WindowManager.OpenWindow("WebViewWindow", std::string("https://a.b/terms"));
    Wait(1);
  };
  std::string opened;
  auto before = std::exchange(Engine::Device.OpenUrl, [&](const std::string& address) { opened = address; });
  open();
  EXPECT_EQ(opened, "https://a.b/terms");
  EXPECT_FALSE(IsOpen("WebViewWindow"));
  // The replacement hook refers to a local string, so it must not outlive this test.
  Engine::Device.OpenUrl = before;

  Engine::WebView::Make = [] { return std::make_unique<Page>(); };
  open();
  std::string notes = Notes();
  EXPECT_TRUE(notes.starts_with("margins") && notes.ends_with("show load https://a.b/terms")) << notes;
  // One paused frame is enough to hide the page and close its window.
  world.Pause(true);
  Frames(1);
  world.Pause(false);
  EXPECT_EQ(Notes(), "hide");
  EXPECT_FALSE(IsOpen("WebViewWindow"));
  Engine::WebView::Make = nullptr;
}
