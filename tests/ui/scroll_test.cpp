/*
 * Checks three kinds of scrolling: a list that loads the content of its items only near the
 * visible part, a strip that moves an item to its centre, and a row of sprites dragged in front of
 * a camera. Each test builds its objects from JSON through Make, acts on them, and lets frames
 * pass before it measures. For the list, the number of children below each Photo shows which items
 * are loaded.
 */
#include <gtest/gtest.h>

#include "engine/core/templates.h"
#include "ui/panel_item.h"
#include "ui/scroll_lists.h"
#include "ui/world_scroller.h"
#include "ui_test.h"

namespace {

using namespace App::Ui;
using Engine::Object;

// Adds its child one frame after loading starts, so a check needs some frames in between. The test
// reads one child as loaded and none as empty.
class Photo final : public Lib::Ui::PanelDynamicContent {
  Engine::Coroutine LoadCoroutine(std::any) override {
    co_await Engine::NextFrame();
    Object::New("picture", Owner());
  }
};

struct ScrollTest : UiTest {
  ScrollTest() {
    world.Classes.Add<Photo>();
    Start();
  }
  // Numbers the templates so that each text has its own path and can't be mixed up with an earlier
  // one.
  Ref<Object> Make(const std::string& text, Ref<Object> on) {
    std::string path = "Prefabs/Test/Made" + std::to_string(++made);
    world.Assets.AddText(path + ".json", text);
    return Engine::Instantiate(world.Templates.Load(path), on);
  }
  int made = 0;
};

}  // namespace

TEST_F(ScrollTest, FillsOnlyVisibleItems) {
  Ref<Object> list =
      Make(R"({"size": [400, 300], "Image": {}, "ScrollView": {"Content": "Rows", "VerticalBar": "Bar"}, "children": {
    "Rows": {"anchor": "top wide", "Column": {"Fit": true, "Stretch": true}, "UiScrollView": {"OverscanItems": 1}}, "Bar": {"size": [10, 300]}}})",
           ui->SceneCanvas->BottomPanel);
  Ref<UiScrollView> rows = list->Find("Rows")->Get<UiScrollView>();
  int layouts = 0;
  rows->OnLayoutFinished.Add([&] { layouts++; });
  auto add = [&] {
    rows->AddItem(
        *Make(R"({"size": [100, 100], "PanelItem": {}, "children": {"Photo": {"Photo": {}}}})", rows->Owner()));
  };
  // Gives one digit per item in list order: "11000" would mean that the first two of five are
  // loaded.
  auto filled = [&] {
    std::string text;
    for (const UiScrollView::Item& item : rows->ContentChildren())
      text += std::to_string(item.Object->Find("Photo")->ChildCount());
    return text;
  };
  for (int i = 0; i < 2; i++) add();
  rows->Init();
  Frames(3);
  // Two items take 200 of the 300 units, so both are loaded and there is nothing to scroll.
  EXPECT_EQ(filled(), "11");
  EXPECT_FALSE(list->Find("Bar")->IsActive());
  for (int i = 0; i < 6; i++) add();
  rows->Init();
  Frames(3);
  // Three visible items, one more because of OverscanItems, and one that touches that one's edge.
  EXPECT_EQ(filled(), "11111000");
  EXPECT_TRUE(list->Find("Bar")->IsActive());
  // Zero is the lower end of the list, so the last five of the eight items are loaded and the
  // first three are emptied again.
  rows->ScrollRect->SetVerticalPosition(0);
  Frames(3);
  EXPECT_EQ(filled(), "00011111");
  rows->RemoveItem(*rows->ContentChildren()[0].Object);
  Frames(3);
  // Seven items remain, and the loaded ones are at the start of the list again.
  EXPECT_EQ(filled(), "1111100");
  // Two calls of Init and one removal make three layouts; scrolling doesn't count as one.
  EXPECT_EQ(layouts, 3);
}

TEST_F(ScrollTest, StripSnapsToItem) {
  Ref<Object> strip = Make(
      R"({"children": {"Center": {"size": [2, 2]}, "Container": {"at": [30, 0], "size": [10, 10], "HorizontalCustomContentSizeFitter": {}, "children": {
    "One": {"at": [0, 0], "size": [100, 50]}, "Two": {"at": [150, 0], "size": [100, 50]}}}}, "ScrollRectSnap": {"ScaleCurve": [[0, 1], [3, 0.5, "linear"]]}})",
      ui->SceneCanvas->BottomPanel);
  Ref<Object> one = strip->Find("One"), two = strip->Find("Two"), center = strip->Find("Center");
  Ref<ScrollRectSnap> snap = strip->Get<ScrollRectSnap>();
  snap->StartDragging();
  Wait(0.2);
  EXPECT_NE(one->Position().x, center->Position().x);  // The strip doesn't move while a finger holds it.
  snap->StopDragging();
  Wait(2);
  EXPECT_NEAR(one->Position().x, center->Position().x, 0.01f);
  // The curve falls from 1 at distance 0 to 0.5 at 3, so the centred item has its full size and
  // the other is smaller.
  EXPECT_NEAR(one->LocalScale().x, 1, 0.01f);
  EXPECT_LT(two->LocalScale().x, 1);
  // One reaches from -50 to 50 and Two from 100 to 200, which makes 250 from edge to edge.
  EXPECT_EQ(strip->Find("Container")->Get<Engine::Rectangle>()->Size().x, 250);
  snap->CenterToItem(two, [] { Note("there"); });
  Wait(2);
  EXPECT_EQ(Notes(), "there");
  EXPECT_NEAR(two->Position().x, center->Position().x, 0.01f);
}

TEST_F(ScrollTest, SpritesScrollWithinBounds) {
  world.Assets.AddText("Prefabs/Test/Item.json", R"({"SpriteRenderer": {"Sprite": "coin", "Size": [2, 2]}})");
  Ref<Object> border = Make(
      R"({"layer": "Default", "BoxCollider": {"Size": [10, 4]}, "ScrollComponent": {"ScrollObject": "Content", "ScrollInX": true, "Inertia": true, "TestSpriteRes": "Prefabs/Test/Item"},
    "children": {"Content": {"ScrollObject": {"Spacing": 0.5}}}})",
      nullptr);
  Make(R"({"tag": "MainCamera", "at": [0, 0, -10], "Camera": {"Size": 5.4, "Layers": ["Default"]}})", nullptr);
  Frames(1);
  Ref<Object> content = border->Find("Content");
  EXPECT_EQ(content->ChildCount(), 20);
  // Twenty items of width 2 and the 19 gaps between them make 49.5 units.
  EXPECT_FLOAT_EQ(content->Get<ScrollObject>()->ObjectSize->Size.x, 20 * 2 + 19 * 0.5f);
  // Presses, moves and releases in separate frames of 0.05 seconds, so the movement has a duration
  // and thus a speed for the inertia.
  auto swipe = [&](float pixels) {
    Engine::Input.Press(0, {960, 540});
    Frames(1, 0.05);
    Engine::Input.Move(0, {960 + pixels, 540});
    Frames(1, 0.05);
    Engine::Input.Release(0, {960 + pixels, 540});
    Frames(1, 0.05);
  };
  swipe(0);
  float start = content->Position().x;
  swipe(-200);  // Two units to the left, and further because of the inertia.
  EXPECT_LT(content->Position().x, start - 2);
  // Each swipe covers 9 units, so together they would go far beyond the start of the row if
  // nothing stopped it.
  for (int i = 0; i < 20; i++) swipe(900);
  Wait(2);
  EXPECT_NEAR(content->Position().x, -5 + 1, 0.01f);  // The left edges of the first item and of the border are aligned.
}
