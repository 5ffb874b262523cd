/*
 * Checks how rectangles get their place on the canvas, from anchors, pivots and margins or from
 * rows, columns, grids and fitted text. The tests build objects from JSON texts and compare areas
 * in canvas units, where the origin is the centre and y points up. The numbers follow from a
 * canvas of 1920 by 1080, so its edges lie at -960, 960, -540 and 540.
 */
#include "engine/canvas/layout.h"
#include "canvas_test.h"
#include "engine/canvas/label.h"

using namespace Engine;
using LayoutTest = CanvasTest;

// A named anchor such as "top left" also sets the pivot unless the text gives one. At [20, -10]
// the upper left corner is (-940, 530), so y is 530 - 50 = 480; with a pivot of 0.5, the centre
// lies there instead. Margins are read as left, bottom, right, top: 1920 - 10 - 30 = 1880 wide,
// 1080 - 20 - 40 = 1020 high.
TEST_F(LayoutTest, AnchorsPositionRectangles) {
  struct {
    const char* text;
    Rect area;
  } cases[] = {
      {R"({"size": [100, 50]})", {-50, -25, 100, 50}},
      {R"({"anchor": "top left", "at": [20, -10], "size": [100, 50]})", {-940, 480, 100, 50}},
      {R"({"anchor": "top left", "pivot": [0.5, 0.5], "at": [20, -10], "size": [100, 50]})", {-990, 505, 100, 50}},
      {R"({"Rectangle": {"Size": [1, 1]}, "size": [100, 50]})", {-50, -25, 100, 50}},  // Shorthands replace fields.
      {R"({"anchor": "bottom wide", "size": [-40, 60]})", {-940, -540, 1880, 60}},
      {R"({"anchor": "fill", "margin": [10, 20, 30, 40]})", {-950, -520, 1880, 1020}},
      {R"({"anchor": [0.25, 0.5, 0.75, 1], "margin": 0})", {-480, 0, 960, 540}},
  };
  for (auto& [text, area] : cases) EXPECT_EQ(AreaOf(Put(text)), area) << text;
}

TEST_F(LayoutTest, RectangleAndPositionStayInSync) {
  Ref<Object> outer = Put(
      R"({"size": [400, 200], "children": [{"name": "In", "anchor": "top right", "at": [-10, -10], "size": [50, 50]}]})");
  Ref<Rectangle> in = outer->Find("In")->Get<Rectangle>();
  EXPECT_EQ(AreaOf(in->Owner()), (Rect{140, 40, 50, 50}));
  outer->Get<Rectangle>()->SetSizeDelta({600, 200});  // Takes effect immediately, before any layout.
  EXPECT_EQ(AreaOf(in->Owner()), (Rect{240, 40, 50, 50}));

  in->Owner()->SetLocalPosition({0, 0});  // Moves the pivot, which is the upper right corner.
  EXPECT_EQ(in->AnchoredPosition(), Vector2(-300, -100));
  // The upper right corner stays at (-300, -100) from the anchor, so the width becomes -300 + 100
  // = -200. Negative sizes aren't clamped.
  in->SetOffsetMin({-100, -100});
  EXPECT_EQ(in->SizeDelta(), Vector2(-200, 0));
  in->Fill();
  EXPECT_EQ(AreaOf(in->Owner()), AreaOf(outer));

  Vector3 before = in->Owner()->Position();
  in->Owner()->SetParent(canvas);  // Keeps its position in the world.
  EXPECT_LT((in->Owner()->Position() - before).Length(), 0.001f);
}

TEST_F(LayoutTest, RowsColumnsAndGridsArrangeChildren) {
  Ref<Object> row = Put(R"({"size": [500, 100], "Row": {"Gap": 10, "Padding": 20, "Align": "center"}, "children": [
      {"name": "A", "size": [50, 40]}, {"name": "Off", "size": [50, 40], "active": false},
      {"name": "Free", "size": [1, 1], "LayoutElement": {"Ignore": true}}, {"name": "B", "size": [70, 40], "LayoutElement": {"Width": 90}}]})");
  // Inactive and ignored children take neither space nor a gap: 50 + 10 + 90 = 150 starts at -75.
  // With "Off" it is 210, starting at -105.
  EXPECT_EQ(AreaOf(row->Find("A")), (Rect{-75, -20, 50, 40}));
  EXPECT_EQ(AreaOf(row->Find("B")), (Rect{-15, -20, 90, 40}));
  row->Find("Off")->SetActive(true);
  Frames(1);
  EXPECT_EQ(AreaOf(row->Find("A")), (Rect{-105, -20, 50, 40}));

  // A column that fits its content, inside another one that does the same.
  Ref<Object> outer =
      Put(R"({"anchor": "top", "size": [300, 1], "Column": {"Fit": true, "Stretch": true, "Padding": 5}, "children": [
      {"name": "Head", "size": [1, 30]},
      {"name": "List", "size": [1, 1], "Column": {"Fit": true, "Gap": -10}, "children": [{"size": [10, 50]}, {"size": [10, 50]}]}]})");
  // The outer height depends on the inner one: 50 - 10 + 50 = 90, then 5 + 30 + 90 + 5 = 130 below
  // the top edge at 540.
  EXPECT_EQ(AreaOf(outer), (Rect{-150, 410, 300, 130}));
  EXPECT_EQ(AreaOf(outer->Find("List")), (Rect{-145, 415, 290, 90}));
  outer->Find("List")->Child(0)->Destroy();
  // No frame passes after Destroy, so Rebuild must already leave the child out: 5 + 30 + 50 + 5 =
  // 90.
  Layout::Rebuild(outer);
  EXPECT_EQ(AreaOf(outer).height, 90);

  Ref<Object> grid = Put(
      R"({"size": [340, 1], "anchor": "top", "Grid": {"Fit": true, "Cell": [100, 80], "Gap": [10, 5], "Align": "top"},
      "children": [{}, {}, {}, {"name": "Fourth"}]})");
  // Three cells fit into a row (320 of 340), so the fourth starts a second one: 80 + 5 + 80 = 165.
  EXPECT_EQ(AreaOf(grid).height, 165);
  EXPECT_EQ(AreaOf(grid->Find("Fourth")), (Rect{-160, 375, 100, 80}));
}

TEST_F(LayoutTest, RectanglesFitTheirText) {
  Ref<Object> tag = Put(R"({"block": "tag ink", "Row": {"Fit": true, "Padding": 10}, "children": [
      {"label": "One", "style": "line", "name": "Text", "ContentFit": {"Width": true}}]})");
  float narrow = AreaOf(tag).width;
  EXPECT_GT(narrow, 40);
  tag->Find("Text")->Get<Label>()->SetText("Twenty-one");
  Frames(1);
  EXPECT_GT(AreaOf(tag).width, narrow * 1.5f);

  Ref<Object> story = Put(
      R"({"label": "A long story that needs more than one line", "style": "body", "size": [200, 1], "ContentFit": {"Height": true}})");
  float high = AreaOf(story).height;
  story->Get<Rectangle>()->SetWidth(400);
  Frames(1);
  EXPECT_LT(AreaOf(story).height, high);

  // A word that is too long is shrunk instead of broken.
  Ref<Object> title =
      Put(R"({"label": "Wunschbrunnen", "style": "tall_title", "size": [200, 1], "ContentFit": {"Height": true}})");
  // Less than 1.3 line heights means that there is a single line.
  EXPECT_LT(AreaOf(title).height, title->Get<Label>()->LineHeight() * 1.3f);
  title->Get<Label>()->SetText("„Wunschbrunnen“");
  Frames(1);
  EXPECT_LT(AreaOf(title).height, title->Get<Label>()->LineHeight() * 1.3f);
  title->Get<Label>()->SetText("Schnecken-");  // Its hyphen isn't separated either.
  for (float width = 150; width < 250; width += 2) {
    title->Get<Rectangle>()->SetWidth(width);
    Frames(1);
    EXPECT_LT(AreaOf(title).height, title->Get<Label>()->LineHeight() * 1.3f) << width;
  }
}
