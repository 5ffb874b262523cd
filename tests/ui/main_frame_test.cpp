/*
 * Checks how the main frame opens, hides and closes its sections, and how buttons, the Back key
 * and preloading take part in this. The fixture writes prefabs for the frame and for sections A
 * and B, whose Section component notes each call it gets. A click or ShowMainFrame reaches the
 * configured callback, which notes the state of the button and calls OpenContent, and this in turn
 * calls the sections. The tests compare the order of these notes, while TakeTrace gives the events
 * that were sent.
 */
#include "ui/main_frame.h"

#include <gtest/gtest.h>

#include "engine/core/input.h"
#include "engine/draw/particles.h"
#include "ui/ui_cache.h"
#include "ui_test.h"

namespace {

using namespace Lib::Ui;
using Engine::Object;

// Notes each call, for example "Cards.Open".
class Section final : public MainFrameMiddleController {
public:
  void Load() override { NoteCall("Load"); }
  void Open() override { NoteCall("Open"); }
  void Refresh() override { NoteCall("Refresh"); }
  void Close() override { NoteCall("Close"); }
  // The open section receives this before the switch, so a tap on B while A is open gives
  // "A.PressB".
  void OnButtonPress(MainFrameButton& button) override { NoteCall("Press" + button.Id()); }

private:
  void NoteCall(const std::string& call) { UiTest::Note(Name() + "." + call); }
};

struct MainFrameTest : UiTest {
  MainFrameTest() {
    world.Classes.Add<Section>("TestSection");
    std::string folder = "Prefabs/Ui/Components/Menu/MainFrame/";
    world.Assets.AddText(folder + "MainFrame.json", R"({"anchor": "fill", "MainFrameController": {"View": "."},
      "MainFrameView": {"ButtonList": "Bar/*", "MainButtonsPanel": "Bar", "ButtonsContainer": "Bar"}, "children": {
        "ReturnButton": {"active": false, "Button": {}, "MainFrameButton": {"NotSelectable": true}},
        "Bar": {"children": {"A": {"Button": {}, "MainFrameButton": {}}, "B": {"Button": {}, "MainFrameButton": {}}, "Shut": {"Button": {}, "MainFrameButton": {}}}}, "MiddlePanel": {"anchor": "fill"}}})");
    // The file name has to equal the id of the button, because that id is what OpenContent is
    // given.
    for (const char* name : {"A", "B"}) {
      world.Assets.AddText(folder + name + ".json", R"({"TestSection": {}, "MainFrameMiddleView": {}, "children": {
        "Fixed": {"size": [200, 100], "Image": {}, "BackButton": {}}, "Inner": {"Canvas": {}}, "Hidden": {"Canvas": {"enabled": false}}, "Dust": {"ParticleSystem": {}}}})");
    }
    UiConfig config = App::Ui::KvUiConfig::Create();
    // This also runs for a locked button and calls OpenContent even then, so OpenContent itself
    // has to leave the current section alone.
    config.OnMainButtonSelected = [](MainFrameButton& button, MainFrameController& of) {
      Note(button.Interactable ? "open" : "locked");
      of.OpenContent(button.Id());
    };
    Start(std::move(config));
    ui->DoPostInit();
    frame = ui->GetController<MainFrameController>();
    frame->SetButtonInteractable("Shut", false);
  }
  void Click(const char* button) { frame->Owner()->Find(button)->Get<Engine::Button>()->Click(); }
  Ref<Object> FindPart(const char* section, const char* part) { return frame->MiddlePanel->Find(section)->Find(part); }
  Ref<MainFrameController> frame;
};

}  // namespace

TEST_F(MainFrameTest, SwitchesBetweenSections) {
  ui->ShowMainFrame("A");
  EXPECT_EQ(Notes(), "open A.Load A.Open");
  Click("B");
  EXPECT_EQ(Notes(), "A.PressB open A.Close B.Load B.Open");
  Click("B");
  EXPECT_EQ(Notes(), "");  // It is already open.
  // A was kept when it was closed, so it is refreshed instead of loaded again.
  Click("A");
  EXPECT_EQ(Notes(), "B.PressA open B.Close A.Refresh A.Open");
  // A direct call bypasses the button and refreshes a section that is already open, which a click
  // doesn't do.
  frame->OpenContent("A");
  EXPECT_EQ(Notes(), "A.Refresh A.Open");
  // The Loaded event is sent at each opening, even if the section was only refreshed.
  EXPECT_EQ(TakeTrace(),
            "MainFrameSectionLoaded A\nMainFrameSectionClosed A\nMainFrameSectionLoaded B\n"
            "MainFrameSectionClosed B\nMainFrameSectionLoaded A\nMainFrameSectionLoaded A\n");

  Click("Shut");  // A locked button doesn't open a section.
  EXPECT_EQ(Notes(), "locked");
  EXPECT_EQ(frame->GetActiveButtonId(), "A");
  EXPECT_EQ(frame->GetMiddleContent()->Name(), "A");
}

TEST_F(MainFrameTest, SwitchingSectionsDebouncesTaps) {
  using Engine::Input;
  ui->ShowMainFrame("A");
  // Clears what the first opening may have set, so that the checks see only the calls below.
  Input.DebounceTaps(0);
  frame->OpenContent("A");
  EXPECT_EQ(Input.DebounceTimeLeft(), 0);
  frame->OpenContent("B");
  EXPECT_EQ(Input.DebounceTimeLeft(), 0.5f);
  Input.DebounceTaps(1);  // As after closing a window.
  frame->OpenContent("A");
  // The longer remaining time wins: 1 second isn't cut to the usual 0.5.
  EXPECT_EQ(Input.DebounceTimeLeft(), 1);
}

TEST_F(MainFrameTest, HiddenSectionsKeepTheirState) {
  ui->ShowMainFrame("A");
  ui->ShowMainFrame("B");
  EXPECT_FALSE(FindPart("A", "Inner")->Get<Engine::Canvas>()->IsEnabled());
  // Particles are hidden by deactivating their object, whereas a canvas is only disabled.
  EXPECT_FALSE(FindPart("A", "Dust")->IsActive());
  ui->ShowMainFrame("A");
  EXPECT_TRUE(FindPart("A", "Inner")->Get<Engine::Canvas>()->IsEnabled());
  EXPECT_FALSE(FindPart("A", "Hidden")->Get<Engine::Canvas>()->IsEnabled());  // It was disabled before.
  EXPECT_TRUE(FindPart("A", "Dust")->IsActive());

  // Sections are also hidden behind a full-screen window, and reappear when a scene change closes it.
  AddWindow("Full", R"({"WindowController": {}, "Window": {"FullScreen": true}})");
  ui->WindowManager.OpenWindow("Full");
  EXPECT_FALSE(FindPart("A", "Inner")->Get<Engine::Canvas>()->IsEnabled());
  // The window is empty, but still receives all touches.
  EXPECT_EQ(Engine::Canvas::Pick({100, 100}).Object->Name, "Full");
  world.LoadScene("Restart");
  Frames(2);
  EXPECT_FALSE(ui->WindowManager.IsOpen("Full"));
  EXPECT_TRUE(FindPart("A", "Inner")->Get<Engine::Canvas>()->IsEnabled());
}

TEST_F(MainFrameTest, BackKeyReachesVisibleSection) {
  for (const char* name : {"A", "B"}) {
    ui->ShowMainFrame(name);
    FindPart(name, "Fixed")->Get<Engine::Button>()->Clicked.Add([name] { Note(std::string("back") + name); });
  }
  Notes();
  // Both sections still exist and have a back button, but only B is visible.
  Press(Engine::Key::Back);
  EXPECT_EQ(Notes(), "backB");

  // In a battle, the frame and its sections are hidden, and the scene's own UI is active.
  world.Assets.AddText(
      "Prefabs/Ui/UiScene/UiSceneIntro.json",
      R"({"UiSceneController": {}, "UiSceneView": {}, "children": {"Pause": {"size": [200, 100], "Image": {}, "BackButton": {}}}})");
  ui->LoadScene("Intro");
  Frames(5);
  Ref<Object> pause = world.Find("Pause");
  // The scene has loaded, but its button doesn't count as active until the main frame is hidden.
  EXPECT_FALSE(ui->IsComponentActive(pause));
  ui->HideMainFrame();
  EXPECT_TRUE(ui->IsComponentActive(pause));
}

TEST_F(MainFrameTest, ReturnBarReplacesButtons) {
  frame->ShowReturnBar([] { Note("returned"); });
  // Find skips inactive objects, so the bar is only hidden here and can be found again after the
  // click.
  EXPECT_FALSE(world.Find("Bar"));
  Click("ReturnButton");
  EXPECT_EQ(Notes(), "returned");
  EXPECT_TRUE(world.Find("Bar"));
  EXPECT_FALSE(world.Find("ReturnButton"));
  frame->RemoveButton("B");
  // Removing a button twice must do no harm: of the three buttons in the bar, two remain.
  frame->RemoveButton("B");
  Frames(1);
  EXPECT_EQ(frame->View->ButtonList.size(), 2u);
}

TEST_F(MainFrameTest, UsesPreloadedSections) {
  // The first step loads the template of B as section A, so the notes show that the name comes
  // from Section and not from the path.
  world.Assets.AddText("Data/Test/Sections.json", R"({"kind": "UiCacheList", "Steps": [
    {"Template": "Prefabs/Ui/Components/Menu/MainFrame/B", "Section": "A"},
    {"Template": "Prefabs/Ui/Components/Menu/MainFrame/B", "Section": "Other", "RandomDecks": true},
    {"Template": "Prefabs/Ui/Components/Menu/MainFrame/B", "Section": "Closed"}]})");
  Ref<KvUiCache> cache = ui->Owner()->Add<KvUiCache>();
  cache->Lists = "Data/Test/";
  cache->LockedSection = "Closed";
  int ticks = 0;
  Engine::Run(ui, cache->Cache([&] { ticks++; }));
  Frames(3);
  EXPECT_TRUE(cache->Finished);
  EXPECT_EQ(ticks, 2);
  // The step for Closed loads nothing, since its section is the locked one.
  EXPECT_EQ(Notes(), "A.Load");
  ui->ShowMainFrame("A");
  // Refresh instead of Load shows that the frame uses the preloaded section.
  EXPECT_EQ(Notes(), "open A.Refresh A.Open");
}
