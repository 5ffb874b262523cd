/*
 * Checks UI components on small screens that are described as JSON and driven by simulated touches
 * and time. Make turns a JSON text into a live object on the bottom panel. Press, Move and Release
 * feed the pointer and run a short frame after each step, so a gesture has to be given in the
 * order in which a finger would make it. The tests then read the resulting parents, positions and
 * sizes, or the strings gathered by Notes and TakeTrace.
 */
#include <gtest/gtest.h>

#include "engine/core/coroutine.h"
#include "engine/core/templates.h"
#include "ui/drag.h"
#include "ui/shapes.h"
#include "ui/small_components.h"
#include "ui/vertical_scroll_area.h"
#include "ui_test.h"

namespace {

using namespace Lib::Ui;
using Engine::Object;

struct ComponentsTest : UiTest {
  ComponentsTest() { Start(); }
  Ref<Object> Make(const std::string& text) {
    std::string path = "Prefabs/Test/Made" + std::to_string(++made);
    world.Assets.AddText(path + ".json", text);
    Ref<Object> object = Engine::Instantiate(world.Templates.Load(path), ui->SceneCanvas->BottomPanel);
    Frames(1);
    return object;
  }
  void Press(Vector2 at) { Move(at, true); }
  void Move(Vector2 to, bool isPress = false) {
    // Tests count from the centre of a 1920x1080 screen, so {-150, 0} becomes the pixel (810,
    // 540).
    isPress ? Engine::Input.Press(0, {960 + to.x, 540 + to.y}) : Engine::Input.Move(0, {960 + to.x, 540 + to.y});
    Frames(1, 0.02);
  }
  void Release(Vector2 at) {
    Engine::Input.Release(0, {960 + at.x, 540 + at.y});
    Frames(1, 0.02);
  }
  int made = 0;
};

}  // namespace

// If a tap opens a window, only the window's sound is played, not the click. Neither is played if another sound effect
// has just been played, such as that of an opening chest.
TEST_F(ComponentsTest, OneTapMakesOneSound) {
  using Evt::Event, Evt::Types;
  Ref<Lib::Snd::SoundManager> sounds = ui->Context.SoundManager;
  sounds->Init("Prefabs/Snd/UiSoundDefs");
  sounds->LoadSoundDef();
  std::string playedSounds;
  Engine::AudioSource::Started.Add(
      [&](const Engine::AudioClip& clip, float) { playedSounds += std::string(clip.Name()) + " "; });
  // Events sent since the last call are judged together in this frame, and the text is emptied so
  // that each check sees only its own sounds.
  auto takeSounds = [&] {
    Frames(1);
    return std::exchange(playedSounds, {});
  };
  Event{Types::Click, "BtnShop"}.Send();
  EXPECT_EQ(takeSounds(), "ButtonClick ");
  Event{Types::WindowOpen, "ShopWindow"}.Send();
  Event{Types::Click, "BtnShop"}.Send();
  EXPECT_EQ(takeSounds(), "WindowOpen ");
  Engine::CallLater(ui, 0, [&] {  // In the same frame.
    sounds->PlaySfx("ChestOpen");
    Event{Types::Click, "BtnChest"}.Send();
  });
  EXPECT_EQ(takeSounds(), "ChestOpen ");
  Event{Types::WindowOpen, "LoadingWindow"}.Send();
  Event{Types::WindowClose, "ShopWindow"}.Send();  // The window closes by itself.
  EXPECT_EQ(takeSounds(), "");
  // Started outlives this test, while the handler holds a reference to the local playedSounds, so
  // it has to be removed before the function returns.
  Engine::AudioSource::Started.Clear();
}

// The list scrolls horizontally. If a card is dragged upwards, it can be dropped on the slot.
TEST_F(ComponentsTest, DragsCardOutOfList) {
  Ref<Object> screen = Make(R"({"anchor": "fill", "children": {
    "Slot": {"at": [0, 300], "size": [200, 200], "Image": {}, "DropComponent": {}},
    "List": {"size": [400, 200], "Image": {}, "ScrollView": {"Horizontal": true, "Vertical": false}, "children": {
      "Content": {"anchor": "left", "size": [900, 200], "children": {
        "Card": {"anchor": "left", "size": [100, 150], "Image": {},
                 "DragComponent": {"DragType": "Copy", "UseDragRestriction": true, "RestrictionAngle": 30}}}}}}}})");
  Ref<Object> card = screen->Find("Card"), slot = screen->Find("Slot");
  Ref<DragComponent> drag = card->Get<DragComponent>();
  drag->EndDragAction.Add([](DragComponent&, const Engine::PointerEvent&) { Note("ended"); });

  // The list is 400 wide and starts at -200, so the card covers x from -200 to -100 and is gripped
  // at its centre.
  Press({-150, 0});
  // Sideways movement doesn't fit the card's drag restriction, so the gesture is left to the
  // ScrollView.
  for (float x : {-180.f, -210.f, -240.f}) Move({x, 0});
  EXPECT_FALSE(drag->DraggedObject());
  EXPECT_LT(screen->Find("Content")->Get<Engine::Rectangle>()->AnchoredPosition().x, -20);  // The list moved instead.
  Release({-240, 0});
  // Puts the card back under x = -150, where the next press expects it.
  screen->Find("List")->Get<Engine::ScrollView>()->SetHorizontalPosition(0);
  Wait(0.5);

  Press({-150, 0});
  for (float y : {30.f, 60.f, 280.f}) Move({-150, y});
  Ref<Object> copy = drag->DraggedObject();
  ASSERT_TRUE(copy);
  EXPECT_NE(copy, card);
  // The copy has a canvas of its own, with the largest signed 16-bit number as its order, to be
  // drawn above the rest.
  EXPECT_EQ(copy->Get<Engine::Canvas>()->Order, 32767);
  Move({0, 300});
  Vector3 position = copy->Position();
  // The card was gripped at its centre, so the centre of the copy is now under the finger, in the
  // middle of the slot.
  EXPECT_NEAR(position.x, slot->Position().x, 0.01f);
  EXPECT_NEAR(position.y, slot->Position().y, 0.01f);
  TakeTrace();
  Release({0, 300});
  EXPECT_EQ(copy->Parent(), slot);
  EXPECT_FALSE(copy->Get<Engine::Canvas>());
  EXPECT_EQ(copy->Get<Engine::Rectangle>()->Size(), Vector2(100, 150));
  EXPECT_EQ(TakeTrace(), "UiDrop Slot\n");
  // There is one note although the finger went down twice: the gesture that scrolled the list
  // never counted as a drag.
  EXPECT_EQ(Notes(), "ended");

  Press({-150, 0});
  for (float y : {30.f, 60.f}) Move({-150, y});
  copy = drag->DraggedObject();
  world.Focus(false);  // A phone call interrupts the game.
  Frames(1);
  // Losing the focus destroys the copy and ends the drag at once, so the release below must not
  // report a second end.
  EXPECT_FALSE(copy);
  EXPECT_EQ(Notes(), "ended");
  Release({0, 300});
  EXPECT_EQ(Notes(), "");
}

TEST_F(ComponentsTest, ReturnsItemDroppedNowhere) {
  Ref<Object> row = Make(R"({"size": [600, 200], "Row": {"Align": "left"}, "children": {
    "A": {"anchor": "left tall", "size": [100, 0], "Image": {}, "DragComponent": {}}, "B": {"size": [100, 100], "Image": {}}}})");
  Ref<Object> a = row->Find("A");
  Press({-250, 0});
  for (float y : {100.f, 200.f}) Move({-250, y});
  // Without a DragType, the item itself leaves the row rather than a copy.
  EXPECT_NE(a->Parent(), row);
  Release({-250, 200});
  EXPECT_EQ(a->Parent(), row);
  EXPECT_EQ(a->SiblingIndex(), 0);
  EXPECT_EQ(a->Get<Engine::Rectangle>()->AnchorMax(), Vector2(0, 1));  // It has its old anchors again.
  // The JSON has neither of these two components, so finding one here would mean that the drag
  // left it behind.
  EXPECT_FALSE(a->Get<Engine::Canvas>());
  EXPECT_FALSE(a->Get<Engine::IgnoreTouches>());
}

TEST_F(ComponentsTest, DraggedItemIsDestroyedWithItsList) {
  for (const char* type : {"Copy", "Keep"}) {
    Ref<Object> row = Make(std::string(R"({"size": [600, 200], "Row": {"Align": "left"}, "children": {
      "A": {"size": [100, 100], "Image": {}, "DragComponent": {"DragType": ")") +
                           type + R"("}}}})");
    Ref<DragComponent> drag = row->Find("A")->Get<DragComponent>();
    Press({-250, 0});
    for (float y : {100.f, 200.f}) Move({-250, y});
    Ref<Object> dragged = drag->DraggedObject();
    ASSERT_TRUE(dragged);
    // The list goes away while the finger is still down, so the release has to cope with a drag
    // whose source no longer exists.
    row->Destroy();
    Frames(1);
    Release({-250, 200});
    Frames(1);
    EXPECT_FALSE(dragged) << type;
  }
}

TEST_F(ComponentsTest, MovesItemBetweenLists) {
  constexpr const char* list =
      R"({"at": [%d, 0], "size": [400, 400], "Image": {}, "ScrollView": {"Content": "Rows"}, "DropComponent": {}, "children": {
    "Rows": {"anchor": "top wide", "Column": {"Fit": true, "Stretch": true, "Gap": 10}, "children": [%s]}}})";
  constexpr const char* row =
      R"({"name": "Row", "size": [100, 100], "Image": {}, "DragComponent": {"UseDragRestriction": true, "DirectionRestriction": [1, 0]}})";
  // snprintf cuts off a longer text, which would leave broken JSON, so the buffer has to hold a
  // list together with its row.
  char text[2000];
  std::snprintf(text, sizeof text, list, -300, row);
  Ref<Object> from = Make(text);
  std::snprintf(text, sizeof text, list, 300, "");
  Ref<Object> to = Make(text);
  // Puts the item into the container that the column arranges. The first list has no such action,
  // which is why the item ends up directly under it at the end of the test.
  to->Get<DropComponent>()->CustomDropAction.Add(
      [&](DropComponent&, Ref<Object> dropped, DragComponent&) { dropped->SetParent(to->Find("Rows")); });
  Ref<Object> item = from->Find("Row");
  Vector2 size = item->Get<Engine::Rectangle>()->Size();

  Press({-300, 150});
  for (float x : {-200.f, 0.f, 300.f}) Move({x, 150});
  Release({300, 150});
  Frames(1);
  EXPECT_EQ(item->Parent(), to->Find("Rows"));
  EXPECT_EQ(item->Get<Engine::Rectangle>()->Size(), size);
  EXPECT_EQ(from->Find("Rows")->ChildCount(), 0);
  item->Get<DragComponent>()->DirectionRestriction = {-1, 0};  // Allows the player to drag it back.
  Press({300, 150});
  for (float x : {200.f, 0.f, -300.f}) Move({x, 150});
  Release({-300, 150});
  EXPECT_EQ(item->Parent(), from);
}

TEST_F(ComponentsTest, ReusesRowsOfLongList) {
  Ref<Object> list = Make(
      R"({"size": [400, 500], "Image": {}, "ScrollView": {"Content": "ItemsContainer"}, "VerticalScrollArea": {"ScrollRect": "."}, "children": {
    "ItemsContainer": {"anchor": "top wide", "size": [0, 100]}}})");
  Ref<VerticalScrollArea> area = list->Get<VerticalScrollArea>();
  area->Init(1000);
  // 1000 rows of 50 units each.
  EXPECT_EQ(area->ItemsContainer->Size().y, 50000);
  std::map<std::string, int> shownEntries;
  area->OnItemRefresh.Add([&](Object& item, int index) { shownEntries[item.Name] = index; });
  // Ten rows fill the view of 500, and the other five are spare ones that are reused while
  // scrolling.
  for (int i = 0; i < 15; i++) {
    Ref<Object> row = Object::New("row" + std::to_string(i));
    row->Add<Engine::Rectangle>();
    area->AddItem(*row);
    shownEntries[row->Name] = i;
  }
  // Checks that each row lies where its index belongs, for example index 3 at y = -150, and that
  // no index is shown twice. Fifteen different indexes from 0 to 14 leave no gaps, so the two ends
  // describe the whole range.
  auto shownRange = [&] {
    std::set<int> all;
    for (const auto& [row, index] : shownEntries) {
      all.insert(index);
      EXPECT_FLOAT_EQ(world.Find(row)->LocalPosition().y, -50.f * float(index));
    }
    EXPECT_EQ(all.size(), 15u);
    return std::pair(*all.begin(), *all.rbegin());
  };
  Frames(3);
  EXPECT_EQ(shownRange(), std::pair(0, 14));
  // At 149, rows 0 and 1 are fully above the view, but row 2 ends at 150 and is still visible.
  area->ItemsContainer->SetAnchoredPosition({0, 149});
  Frames(2);
  EXPECT_EQ(shownRange(), std::pair(0, 14));  // Up to two rows may be outside of the view.
  // Now three rows have left the view, so the row of index 0 is reused for index 15.
  area->ItemsContainer->SetAnchoredPosition({0, 170});
  Frames(2);
  EXPECT_EQ(shownRange(), std::pair(1, 15));
  area->SetScrollOffset(0);  // Jump to the end.
  Frames(2);
  EXPECT_EQ(shownRange(), std::pair(985, 999));
  // The content can scroll by 50000 - 500 = 49500, so its middle position shows 24750 to 25250.
  area->SetScrollOffset(0.5f);
  Frames(2);
  auto [first, last] = shownRange();
  EXPECT_LE(first * 50, 24750);
  EXPECT_GE((last + 1) * 50, 25250);
}

TEST_F(ComponentsTest, MeshFollowsItsVertices) {
  Ref<UIMesh> mesh =
      Make(
          R"({"size": [100, 200], "UIMesh": {"Vertices": [[0, 0], [1, 0], [1, 1], [0, 1]], "Close": true, "UseAnimations": true},
    "children": {"A": {}, "B": {}, "C": {}, "D": {}}})")
          ->Get<UIMesh>();
  using Triangles = std::vector<std::array<int, 3>>;
  EXPECT_EQ(mesh->Triangles(), (Triangles{{0, 1, 2}, {0, 2, 3}, {3, 0, 1}}));
  mesh->Owner()->Find("C")->SetLocalPosition({50, 100, 0});
  Frames(1);
  // Vertices are fractions of the 100 by 200 rectangle: 50 / 100 and 100 / 200.
  EXPECT_EQ(mesh->Vertices[2], Vector2(0.5f, 0.5f));
  // Otherwise the positions of the children would overwrite the vertices assigned below.
  mesh->UseAnimations = false;
  mesh->Vertices = {{0, 0}, {1, 0}, {1, 1}};
  EXPECT_EQ(mesh->Triangles().size(), 1u);
  // The corner (1, 1) is about 0.141 away from this point, so it is outside a radius of 0.1 but
  // inside 0.2.
  mesh->RemoveVertexAroundPosition({0.9f, 0.9f}, 0.1f);
  EXPECT_EQ(mesh->Vertices.size(), 3u);
  mesh->RemoveVertexAroundPosition({0.9f, 0.9f}, 0.2f);
  EXPECT_EQ(mesh->Vertices, (std::vector<Vector2>{{0, 0}, {1, 0}}));
}

TEST_F(ComponentsTest, LongPriceShrinksToFitButton) {
  Ref<Object> button = Make(R"({"size": [200, 100], "children": [
    {"name": "Costs", "anchor": "fill", "margin": 10, "Row": {"Gap": 10, "Align": "center"}, "ShrinkToFit": {}, "children": [
      {"name": "Icon", "size": [50, 50]}, {"name": "Amount", "size": [300, 50]}]}]})");
  Frames(1);
  // The margins leave 200 - 2 * 10 = 180, while the content needs 50 + 10 + 300 = 360, so the
  // scale is 0.5.
  EXPECT_NEAR(button->Find("Costs")->LocalScale().x, 180 / 360.0f, 0.001f);
}

TEST_F(ComponentsTest, BlendsBetweenImageGroups) {
  Ref<Object> both = Make(
      R"({"ImageBlend": {"Duration": 0.5, "First": {"Name": "day", "GameObjects": ["Sun"]}, "Second": {"Name": "night", "GameObjects": ["Moon"]}},
    "children": {"Sun": {"Image": {}}, "Moon": {"Image": {}}}})");
  auto alpha = [&](const char* name) { return both->Find(name)->Get<Engine::Image>()->Color.a; };
  Ref<ImageBlend> blend = both->Get<ImageBlend>();
  // With false as the last argument, the change isn't animated and the colours are final without
  // running a frame.
  blend->SetGroup("night", true, false);
  EXPECT_EQ(alpha("Sun"), 0);
  EXPECT_EQ(alpha("Moon"), 1);
  blend->SetGroup("day", true, true);
  Frames(2, 0.1);
  // 0.2 of the 0.5 seconds have passed. The next four frames go beyond the duration, where the
  // alpha has to stop at exactly 1.
  EXPECT_NEAR(alpha("Sun"), 0.4f, 0.01f);
  Frames(4, 0.1);
  EXPECT_EQ(alpha("Sun"), 1);
  EXPECT_EQ(alpha("Moon"), 0);
}

TEST_F(ComponentsTest, FeaturesAreOffByDefault) {
  EXPECT_FALSE(Make(R"({"ExperimentActivator": {"ExperimentName": "app_invites"}})")->IsActive());
  EXPECT_TRUE(
      Make(R"({"ExperimentActivator": {"ExperimentName": "app_invites", "ActiveIfPassed": false}})")->IsActive());
}

TEST_F(ComponentsTest, ConvertsOrthographicToPerspective) {
  // Half a height of 5 seen from 10 units away gives 2 * atan(5 / 10), about 53.13 degrees.
  EXPECT_NEAR(Ortho2Persp::GetFieldOfView(5, -10), 53.13f, 0.01f);
}
