/*
 * Checks how touches become clicks, drags and scrolling. A Listener notes each event with the name
 * of its object, and a test compares the notes after moving one or more fingers. Notes() also
 * empties the notes, so an expectation covers what has happened since the last call. Time matters
 * in many tests: Frames with a length simulates waiting, while several inputs without a frame in
 * between simulate a slow device.
 */
#include "canvas_test.h"
#include "engine/canvas/button.h"
#include "engine/canvas/scroll_view.h"

using namespace Engine;

namespace {

// Records all events.
struct Listener : Component, PressTarget, DragTarget, DropTarget {
  void OnPointerDown(const PointerEvent&) override { Record("down"); }
  void OnPointerUp(const PointerEvent&) override { Record("up"); }
  void OnPointerClick(const PointerEvent&) override { Record("click"); }
  void OnBeginDrag(const PointerEvent&) override { Record("begin"); }
  void OnDrag(const PointerEvent&) override { Record("drag"); }
  void OnEndDrag(const PointerEvent&) override { Record("end"); }
  void OnDrop(const PointerEvent&) override { Record("drop"); }
  void Record(const std::string& what) { WorldTest::Note(Owner()->Name + "." + what); }
};

struct InputTest : CanvasTest {
  // Has to happen before the first Put, as the templates name the Listener.
  InputTest() { world.Classes.Add<Listener>(); }
};

}  // namespace

TEST_F(InputTest, HandlesClicksAndDragAndDrop) {
  Put(R"({"name": "A", "at": [-200, 0], "size": [100, 100], "Image": {}, "Listener": {}, "children": [{"name": "Icon", "size": [50, 50], "Image": {}}]})");
  Put(R"({"name": "B", "at": [200, 0], "size": [100, 100], "Image": {}, "Listener": {}})");
  Tap({-200, 0});  // On the icon, which doesn't handle touches itself.
  EXPECT_EQ(Notes(), "A.down A.up A.click");
  // The finger moves by 5, which is below the DragThreshold of 10, so the touch remains a click.
  Drag({-200, 0}, {-205, 0}, 1);  // Too short for a drag.
  Release({-205, 0});
  EXPECT_EQ(Notes(), "A.down A.up A.click");
  Drag({-200, 0}, {200, 0}, 2);
  Release({200, 0});
  // The press ends with \"up\" as soon as the drag begins, not when the finger is lifted, and no
  // click follows. B hears of the drop before A hears of the end.
  EXPECT_EQ(Notes(), "A.down A.up A.begin A.drag A.drag B.drop A.end");
  Frames(1);
  EXPECT_FALSE(events->IsPointerOver(0));  // The finger has been lifted.
  EXPECT_TRUE(events->IsPointerOver());
  // Lies in front of everything at this point, but with a scale of 0 it covers nothing and must
  // not catch the touch.
  Put(R"({"name": "Shrunk", "scale": [0, 0, 1], "size": [900, 900], "Image": {}})");
  Tap({0, 300});
  EXPECT_FALSE(events->IsPointerOver());

  Drag({-200, 0}, {0, 0}, 1);
  // Switching the event system off during a drag ends it, so A isn't left waiting. Nothing is
  // dropped, and the finger that is still down has no effect afterwards.
  events->SetEnabled(false);
  EXPECT_EQ(Notes(), "A.down A.up A.begin A.drag A.end");
  Release({0, 0});
  Tap({-200, 0});
  EXPECT_EQ(Notes(), "");
}

TEST_F(InputTest, FrontmostObjectGetsTouch) {
  // The three objects differ just in their names, which replace the %. Their colour is fully
  // transparent, which doesn't keep them from catching touches.
  const char* text =
      R"({"name": "%", "size": [100, 100], "Image": {"Color": "#00000000"}, "Listener": {}, "Canvas": {"OverrideOrder": true, "Order": 5}, "Raycaster": {}})";
  auto put = [&](const char* name) {
    std::string own = text;
    return Put(own.replace(own.find('%'), 1, name));
  };
  auto hit = [&] {
    Tap({0, 0});
    std::string notes = Notes();
    // Takes the name before the first dot. Without notes, find returns npos and the result is
    // empty.
    return notes.substr(0, notes.find('.'));
  };
  Ref<Object> first = put("First"), second = put("Second"), third = put("Third");
  // With equal orders, the object that was added last is in front.
  EXPECT_EQ(hit(), "Third");
  second->Get<Canvas>()->Order = 6;
  EXPECT_EQ(hit(), "Second");
  first->Get<Raycaster>()->SetPriority(1);  // The priority takes precedence over the order.
  EXPECT_EQ(hit(), "First");
  first->Get<Canvas>()->SetEnabled(false);
  EXPECT_EQ(hit(), "Second");
  // The touch passes through to the next object, as if Second weren't there. DestroyNow takes
  // effect before the next tap.
  Ref<Component> ignored = second->Add<IgnoreTouches>();
  EXPECT_EQ(hit(), "Third");
  ignored->DestroyNow();
  EXPECT_EQ(hit(), "Second");
  second->SetActive(false);
  third->Get<Raycaster>()->SetEnabled(false);
  // Nothing is left to hit: the first has its canvas disabled, the second is inactive and the
  // third has its raycaster disabled.
  EXPECT_EQ(hit(), "");
}

TEST_F(InputTest, MasksClipTouches) {
  Put(R"({"size": [100, 100], "ClipMask": {}, "children": [{"name": "In", "at": [60, 0], "size": [100, 100], "Image": {}, "Listener": {}}]})");
  // In reaches from 10 to 110, but the mask ends at 50. So 20 hits it, while 70 lies on the hidden
  // part.
  Tap({20, 0});
  EXPECT_EQ(Notes(), "In.down In.up In.click");
  Tap({70, 0});
  EXPECT_EQ(Notes(), "");
}

TEST_F(InputTest, ButtonsCallTheirListeners) {
  Ref<Button> button = Put(R"({"button": "Go", "size": [200, 100]})")->Get<Button>();
  int clicks = 0;
  button->Clicked.Add([&] {
    clicks++;
    // Adding a listener while the event is being called must be possible. The new one would make
    // it 11 clicks if it were called right away.
    button->Clicked.Add([&] { clicks += 10; });  // Not called for this click.
  });
  Tap({0, 0});
  EXPECT_EQ(clicks, 1);
  button->Clicked.Clear();
  Tap({0, 0});
  EXPECT_EQ(clicks, 1);
  button->Clicked.Add([&] { clicks++; });

  Ref<Object> text = button->Owner()->Find("Text");
  Vector3 restPosition = text->Position();
  Input.Press(0, OnScreen({0, 0}));
  Frames(1);
  EXPECT_NEAR((restPosition - text->Position()).y * 108, 10, 0.01);  // The button moves down with everything on it.
  // Lifting the finger elsewhere isn't a click.
  Release({500, 0});
  EXPECT_EQ(text->Position(), restPosition);
  EXPECT_EQ(clicks, 1);

  // Blocks taps and direct calls of Click alike.
  button->SetInteractable(false);
  Tap({0, 0});
  button->Click();
  EXPECT_EQ(clicks, 1);
}

// The whole drag happens between two frames.
TEST_F(InputTest, DragStartsWhereTouchBegan) {
  Put(R"({"name": "A", "at": [-200, 0], "size": [100, 100], "Image": {}, "Listener": {}})");
  Put(R"({"name": "B", "at": [200, 0], "size": [100, 100], "Image": {}, "Listener": {}})");
  // All of this is waiting when the first frame begins. The press must still be matched with A,
  // although the finger is already over B by then, and both moves must arrive as drags.
  Input.Press(0, OnScreen({-200, 0}));
  Input.Move(0, OnScreen({0, 0}));
  Input.Move(0, OnScreen({150, 0}));
  Input.Release(0, OnScreen({200, 0}));
  Frames(3);
  EXPECT_EQ(Notes(), "A.down A.up A.begin A.drag A.drag B.drop A.end");
}

TEST_F(InputTest, IgnoresRestingFingerAfterAWhile) {
  events->IsMultiTouch = false;
  Put(R"({"name": "A", "size": [100, 100], "Image": {}, "Listener": {}})");
  // This finger touches nothing, yet it counts as the one finger that is allowed. After 6 frames
  // of 0.1 s it is taken to be resting and gives way to another.
  Input.Press(1, OnScreen({-600, 0}));
  Frames(1);
  Tap({0, 0});  // The second finger of a pinch.
  EXPECT_EQ(Notes(), "");
  Frames(6, 0.1);
  Tap({0, 0});
  EXPECT_EQ(Notes(), "A.down A.up A.click");
  Drag({0, 0}, {100, 0}, 1);
  Frames(6, 0.1);
  Input.Press(2, OnScreen({0, 0}));
  Frames(1);
  EXPECT_EQ(Notes(), "A.down A.up A.begin A.drag");  // While a finger drags something, others are ignored.
  Release({100, 0});
  Notes();
  // Lifts the ignored finger, so that it can be pressed again below.
  Input.Release(2, {});
  Input.Press(0, OnScreen({0, 0}));
  Frames(6, 0.1);
  Input.Press(2, OnScreen({0, 0}));
  Frames(1);
  Input.Release(0, OnScreen({0, 0}));
  Frames(1);
  // The first finger has rested for 0.6 s, so the second takes over: A gets \"up\" for the first
  // and \"down\" for the second. Lifting the first then adds nothing.
  EXPECT_EQ(Notes(), "A.down A.up A.down");  // A finger that rests on a button doesn't click it.
}

TEST_F(InputTest, HeldCardAllowsSecondFinger) {
  events->IsMultiTouch = false;
  Put(R"({"name": "Card", "size": [100, 100], "Image": {}, "Listener": {}})");
  Put(R"({"name": "Other", "at": [200, 0], "size": [100, 100], "Image": {}, "Listener": {}})");
  Put(R"({"button": "Pause", "at": [-200, 0], "size": [100, 100]})")->Get<Button>()->Clicked.Add([] { Note("pause"); });
  // Rests one finger for 0.6 s, which is long enough to give way in the test above, and then adds
  // a second one.
  auto hold = [&](Vector2 at, Vector2 second) {
    Input.Press(0, OnScreen(at));
    Frames(6, 0.1);
    Input.Press(1, OnScreen(second));
    Frames(1);
  };
  const Vector2 field = {600, 300};
  hold({0, 0}, field);
  Input.Move(1, OnScreen({300, 300}));
  Input.Release(1, OnScreen({300, 300}));
  Frames(3);
  // The second finger moves over an empty part of the canvas, so the card stays held: there is no
  // \"up\", and the first finger can still drag it afterwards.
  EXPECT_EQ(Notes(), "Card.down");
  Input.Move(0, OnScreen({0, 200}));
  Frames(1);
  Release({0, 200});
  EXPECT_EQ(Notes(), "Card.up Card.begin Card.drag Card.end");

  hold({-200, 0}, field);  // A finger that rests on a button belongs to the hand that holds the device.
  Input.Release(1, OnScreen(field));
  Release({-200, 0});
  EXPECT_EQ(Notes(), "");
  // Here the second finger lands on an object that handles touches. It takes over, and the card is
  // released without a click.
  hold({0, 0}, {200, 0});
  Release({0, 0});
  EXPECT_EQ(Notes(), "Card.down Card.up Other.down");
}

TEST_F(InputTest, RestingFingerReleasesScrollView) {
  events->IsMultiTouch = false;
  Ref<Object> list =
      Put(R"({"scroll": true, "size": [600, 600], "children": {"Viewport/Content": {"Column": {}, "children": [
      {"name": "Row", "size": [500, 100], "Image": {}, "Listener": {}}, {"size": [500, 2000]}]}}})");
  Ref<Rectangle> content = list->Get<ScrollView>()->Content;
  // Rests on the list itself, outside the row. The row is at the top, from 200 to 300, where the
  // other finger taps it at 250.
  Input.Press(1, OnScreen({-200, -200}));
  Frames(6, 0.1);
  Tap({0, 250});
  EXPECT_EQ(Notes(), "Row.down Row.up Row.click");
  Drag({0, -100}, {0, 100});
  float pushed = content->AnchoredPosition().y;
  EXPECT_GT(pushed, 150);
  // The resting finger has lost the list for good: moving it by 90 while the other one drags must
  // not scroll the content.
  Input.Move(1, OnScreen({-200, -290}));
  Frames(1, 0.02);
  EXPECT_EQ(content->AnchoredPosition().y, pushed);
}

TEST_F(InputTest, TouchStopsScrollingList) {
  Ref<Object> list =
      Put(R"({"scroll": true, "size": [600, 600], "children": {"Viewport/Content": {"Column": {}, "children": [
      {"button": "Row", "size": [500, 9000]}]}}})");
  Ref<Rectangle> content = list->Get<ScrollView>()->Content;
  list->FindInChildren<Button>()->Clicked.Add([] { Note("click"); });
  // Pushes the list by 300 and lets go, so that it is still rolling when the 0.1 s are over.
  auto swipe = [&] {
    Drag({0, -200}, {0, 100});
    Release({0, 100});
    Frames(5, 0.02);
  };
  swipe();
  float before = content->AnchoredPosition().y;
  Tap({0, 0});
  EXPECT_EQ(Notes(), "");  // The player can't have aimed at an item that was moving.
  // The touch stops the list where it is, instead of letting it roll on.
  EXPECT_EQ(content->AnchoredPosition().y, before);
  Tap({0, 0});
  EXPECT_EQ(Notes(), "");  // A second tap isn't aimed at an item, either.
  // The wait separates the next tap from those that stopped the list, so it counts as a click.
  Frames(4);
  Tap({0, 0});
  EXPECT_EQ(Notes(), "click");
  swipe();
  before = content->AnchoredPosition().y;
  Drag({0, 0}, {0, -100});
  // The first 10 of the 100 are used up by the DragThreshold, which leaves 90.
  EXPECT_NEAR(content->AnchoredPosition().y, before - 90, 1);  // The list continues from where it was stopped.
  Release({0, -100});
  swipe();
  Frames(70, 0.02);
  before = content->AnchoredPosition().y;
  // Makes sure that the list does still move after 1.4 s. Otherwise the tap below would prove
  // nothing about slow lists.
  Frames(1, 0.02);
  EXPECT_NE(content->AnchoredPosition().y, before);
  Tap({0, 0});
  EXPECT_EQ(Notes(), "click");  // The list had almost stopped.
  swipe();
  list->Get<ScrollView>()->SetEnabled(false);
  Tap({0, 0});
  EXPECT_EQ(Notes(), "click");  // A disabled list doesn't scroll.
}

TEST_F(InputTest, DebouncesTapsOnNewContent) {
  Put(R"({"name": "A", "size": [900, 900], "Image": {}, "Listener": {}})");
  const char* click = "A.down A.up A.click";
  // Taps an object that is assumed to open something, then starts the time in which taps near that
  // place are ignored. The frames at the start keep the tap apart from those before it.
  auto open = [&](float seconds = 1) {
    Frames(4);
    Tap({0, 0});
    Notes();
    Input.DebounceTaps(seconds);
  };
  open();
  // 30 from the last tap is near enough to be taken for a repeated one, 200 isn't.
  Tap({30, 0});
  EXPECT_EQ(Notes(), "");
  Tap({200, 0});  // Taps elsewhere take effect immediately.
  EXPECT_EQ(Notes(), click);
  open();
  Drag({0, 0}, {300, 0}, 3);  // Swipes take effect immediately, too.
  Release({300, 0});
  EXPECT_EQ(Notes(), "A.down A.up A.begin A.drag A.drag A.drop A.end");
  open();
  // A frame of 2 s is longer than the whole second of debouncing, but it must not use it up, as
  // the player hasn't seen the new content yet.
  Frames(1, 2);  // A slow device has created the window in the meantime.
  Tap({0, 0});
  EXPECT_EQ(Notes(), "");
  Frames(5);
  Tap({0, 0});
  EXPECT_EQ(Notes(), click);
  // A tap takes 0.2 s, and the last one counted is the first that gets through. With 0.35 s, the
  // taps at 0 and 0.2 s are ignored and the third, at 0.4 s, works. Ignored taps don't extend the
  // time.
  for (auto [seconds, expected] : {std::pair(1.f, 6), {0.35f, 3}, {0.15f, 2}}) {
    open(seconds);
    int taps = 0;
    for (; Notes().empty() && taps < 20; taps++) Tap({0, 0});  // Five taps per second.
    EXPECT_EQ(taps, expected) << seconds;
  }
}

TEST_F(InputTest, DropsExcessTapsOnSlowDevice) {
  Put(R"({"name": "A", "size": [900, 900], "Image": {}, "Listener": {}})");
  // No frame passes in between, so these inputs pile up as on a device that can't keep pace. The
  // finger slips by 20, which is above the DragThreshold, so a tap that gets through shows up as a
  // drag.
  auto tap = [](float x, float slip = 20) {
    Input.Press(0, OnScreen({x, 0}));
    Input.Move(0, OnScreen({x + slip, 0}));
    Input.Release(0, OnScreen({x + slip, 0}));
  };
  auto clicks = [&](int frames) {
    Frames(frames);
    std::string notes = Notes();
    int count = 0;
    // Counts \"end\", which comes once per drag. Moving on by one after a match keeps find from
    // returning it again.
    for (size_t at = 0; (at = notes.find("end", at)) != notes.npos; at++) count++;
    return count;
  };
  for (int i = 0; i < 5; i++) tap(0);
  // Five taps at the same place before a frame come from an impatient player, so one is enough.
  EXPECT_EQ(clicks(15), 1);
  tap(0);
  Frames(1);
  for (int i = 0; i < 5; i++) tap(0);
  EXPECT_EQ(clicks(15), 2);  // One more tap may be queued.
  // Neighbouring taps are 200 apart, so they are meant for different things and none is dropped.
  // The same goes for the long swipes below.
  for (float x : {0.f, 200.f, 0.f, -200.f}) tap(x);
  EXPECT_EQ(clicks(15), 4);
  for (int i = 0; i < 3; i++) tap(0, 200);
  EXPECT_EQ(clicks(15), 3);
}

TEST_F(InputTest, SmallButtonsAcceptNearMisses) {
  Put(R"({"name": "Behind", "size": [1800, 1000], "Image": {}, "Listener": {}})");
  Put(R"({"name": "Paper", "size": [600, 600], "Image": {}, "children": [{"name": "Small", "size": [60, 60], "Image": {}, "Listener": {}}]})");
  struct Case {
    Vector2 At;
    const char* Expected;
  };
  // Small reaches to 30, so 45 misses it by 15 and still counts, while 70 is too far away. Paper
  // has no Listener but covers Behind up to 300. At 295 it therefore swallows the touch, although
  // Behind is just 5 away, and at 310 Behind is hit directly.
  for (auto [at, expected] :
       {Case{{25, 0}, "Small.down Small.up Small.click"}, Case{{45, 0}, "Small.down Small.up Small.click"},
        Case{{70, 0}, ""}, Case{{295, 200}, ""}, Case{{310, 200}, "Behind.down Behind.up Behind.click"}}) {
    Tap(at);
    EXPECT_EQ(Notes(), expected) << at.x;
  }
}
