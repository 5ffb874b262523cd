/*
 * Checks how labels and tooltips react to the language, to touches and to the size of the screen.
 * The fixture adds one text file per language and hands its own TextManager to the UI context.
 * Make returns an object without running a frame, so tests that depend on layout or input run one
 * first. The results are read from live labels and from the bubble found in the world.
 */
#include <gtest/gtest.h>

#include "engine/core/templates.h"
#include "res/text_manager.h"
#include "ui/text_ext.h"
#include "ui/tooltip.h"
#include "ui_test.h"

namespace {

using namespace Lib::Ui;
using Engine::Object;

struct LanguageTest : UiTest {
  LanguageTest() {
    // Keys and texts take alternate lines, and both files share the same keys.
    world.Assets.AddText("Texts/Texts_English.txt", "STR_FIGHT\nFight\nSTR_HINT\nThe game's words");
    world.Assets.AddText("Texts/Texts_Japanese.txt", "STR_FIGHT\nたたかう\nSTR_HINT\nゲーム");
    Start();
    texts.Init("English", "English", {});
    ui->Context.TextManager = &texts;
  }
  Ref<Object> Make(const std::string& text) {
    std::string path = "Prefabs/Test/Made" + std::to_string(++made);
    world.Assets.AddText(path + ".json", text);
    return Engine::Instantiate(world.Templates.Load(path), ui->SceneCanvas->BottomPanel);
  }
  void SetLanguage(const std::string& language) {
    // The texts are loaded first, because ShowLanguage refreshes the labels from them.
    texts.Load(language);
    ui->ShowLanguage(language);
  }
  Lib::Res::TextManager texts{world.Assets, folder};
  int made = 0;
};

}  // namespace

TEST_F(LanguageTest, LanguageChangeUpdatesHiddenTexts) {
  Ref<Object> screen = Make(
      R"({"children": {"Title": {"Label": {"Text": "STR_FIGHT", "Style": "title", "CapitalLetters": true}}, "Ann": {"Label": {"Text": "STR_FIGHT"}}}})");
  AddWindow(
      "Cached",
      R"({"WindowController": {}, "Window": {"Cache": true}, "children": {"Text": {"Label": {"Text": "STR_FIGHT"}}}})");
  // A window with Cache outlives its closing, so its hidden label can still be checked through
  // this reference.
  Ref<Object> cached = ui->WindowManager.OpenWindow("Cached")->Owner();
  ui->WindowManager.CloseWindow("Cached");
  auto textOf = [](const Ref<Object>& on, const char* name) { return on->Find(name)->Get<Engine::Label>()->Text(); };
  auto font = [&] { return screen->Find("Title")->Get<Engine::Label>()->UsedFont()->Path; };
  EXPECT_EQ(textOf(screen, "Title"), "FIGHT");
  std::string usualFont = font();
  screen->Find("Ann")->Get<Engine::Label>()->SetText("Ann");  // A name, which isn't translated.

  TakeTrace();
  SetLanguage("Japanese");
  EXPECT_EQ(textOf(screen, "Title"), "たたかう");
  EXPECT_EQ(textOf(cached, "Text"), "たたかう");
  EXPECT_EQ(textOf(screen, "Ann"), "Ann");
  EXPECT_EQ(TakeTrace(), "LanguageChanged Japanese\n");
  EXPECT_EQ(font(), "Fonts/TitleDense");
  SetLanguage("English");
  EXPECT_EQ(textOf(cached, "Text"), "Fight");
  EXPECT_EQ(font(), usualFont);
}

TEST_F(LanguageTest, TooltipsStayOnTheScreen) {
  // The canvas is at least 1920 by 1080 units and grows in the direction where the screen has room
  // to spare. For 1420x720 the scale is 720 / 1080 = 2/3, which makes the width 1420 * 3/2 = 2130.
  // 1024x768 is limited by its width instead and becomes 1440 units high.
  for (auto [screen, width, height] : {std::tuple(Engine::ScreenSize{1920, 1080}, 1920.f, 1080.f),
                                       std::tuple(Engine::ScreenSize{1420, 720}, 2130.f, 1080.f),
                                       std::tuple(Engine::ScreenSize{2340, 1080}, 2340.f, 1080.f),
                                       std::tuple(Engine::ScreenSize{1024, 768}, 1920.f, 1440.f)}) {
    Engine::Screen = screen;
    Frames(1);
    EXPECT_EQ(ui->SceneCanvas->Get<Engine::Rectangle>()->Size(), Vector2(width, height));
    for (const char* corner : {"top left", "top right", "bottom left", "bottom right"}) {
      for (const char* side : {"TOP", "BOTTOM", "LEFT", "RIGHT"}) {
        Ref<Object> icon =
            Make(std::string(R"({"size": [60, 60], "Image": {}, "anchor": ")") + corner +
                 R"(", "TooltipController": {"TextId": "STR_HINT", "TooltipPlacement": ")" + side + "\"}}");
        Frames(1);
        icon->Get<TooltipController>()->OnPointerDown({});
        Ref<TooltipPopUp> bubble = world.Get<TooltipPopUp>();
        ASSERT_TRUE(bubble);
        EXPECT_EQ(bubble->Text->Text(), "The game's words");
        auto corners = bubble->Get<Engine::Rectangle>()->Corners(),
             screenCorners = ui->SceneCanvas->Get<Engine::Rectangle>()->Corners();
        // Corner 0 has the smallest x and y and corner 2 the largest, so these two are enough for
        // all four edges.
        EXPECT_GE(corners[0].x, screenCorners[0].x - 0.01f) << corner << " " << side;
        EXPECT_GE(corners[0].y, screenCorners[0].y - 0.01f) << corner << " " << side;
        EXPECT_LE(corners[2].x, screenCorners[2].x + 0.01f) << corner << " " << side;
        EXPECT_LE(corners[2].y, screenCorners[2].y + 0.01f) << corner << " " << side;
        // The old bubble must be gone before the next round, or world.Get might find it instead of
        // the new one.
        icon->DestroyNow();
        Frames(1);
      }
    }
  }
}

TEST_F(LanguageTest, TooltipRespectsItsDelays) {
  AddPlainWindow("Window");
  Make(
      R"({"size": [60, 60], "Image": {}, "TooltipController": {"TextId": "STR_HINT", "DisplayDelaySeconds": 0.5, "CloseDelaySeconds": 2}})");
  Frames(1);
  auto isVisible = [&] { return bool(world.Get<TooltipPopUp>()); };
  auto hold = [&](double seconds) {
    Engine::Input.Press(0, {960, 540});
    Wait(seconds);
  };
  hold(0.3);
  Engine::Input.Release(0, {960, 540});
  Wait(1);
  EXPECT_FALSE(isVisible());
  hold(0.4);
  EXPECT_FALSE(isVisible());
  // Together with the 0.4 seconds above, this exceeds the display delay of 0.5.
  Wait(0.2);
  EXPECT_TRUE(isVisible());
  Wait(2);
  EXPECT_FALSE(isVisible());  // Although the finger is still down.
  Engine::Input.Release(0, {960, 540});
  Wait(0.1);
  hold(0.6);
  EXPECT_TRUE(isVisible());
  Engine::Input.Release(0, {960, 540});
  Wait(0.1);
  hold(0.4);
  // The earlier bubble appeared less than 2 seconds ago, so its close delay can't be what removed
  // it. The new press also has to wait for a full display delay of its own.
  EXPECT_FALSE(isVisible());
  Wait(0.2);
  EXPECT_TRUE(isVisible());
  ui->WindowManager.OpenWindow("Window");
  Frames(1);
  // The bubble is only about 0.1 seconds old, so it is the window that removes it and not the
  // close delay.
  EXPECT_FALSE(isVisible());
}
