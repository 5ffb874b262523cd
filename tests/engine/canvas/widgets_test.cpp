/*
 * Drives text fields, sliders, toggles, dropdowns, scroll views and debug panels with simulated
 * keys, taps, drags and wheel turns, and checks what they report and where they end up. Handlers
 * write notes, which Notes() returns joined by spaces and then forgets, so a check covers just
 * what happened since the previous one. Typed text and wheel turns take effect when a frame runs,
 * so Frames has to follow them.
 */
#include "canvas_test.h"
#include "engine/canvas/button.h"
#include "engine/canvas/debug_gui.h"
#include "engine/canvas/dropdown.h"
#include "engine/canvas/image.h"
#include "engine/canvas/scroll_view.h"
#include "engine/canvas/slider.h"
#include "engine/canvas/text_field.h"

using namespace Engine;

namespace {

struct WidgetsTest : CanvasTest {
  // Pressing and releasing get a frame each, so that widgets see both changes.
  void Press(Key key) {
    Input.PressKey(key);
    Frames(1);
    Input.ReleaseKey(key);
    Frames(1);
  }
};

}  // namespace

TEST_F(WidgetsTest, TextFieldAcceptsInput) {
  Ref<TextField> field = Put(R"({"field": "Name", "length": 6, "size": [400, 80]})")->Get<TextField>();
  field->Changed.Add([](const std::string& text) { Note(text); });
  field->EditEnded.Add([](const std::string& text) { Note("end:" + text); });
  // Nothing has the focus yet, so this text must not turn up in the field later.
  Input.Type("lost");
  Frames(1);
  Tap({0, 0});
  EXPECT_TRUE(field->IsEditing());
  Input.Type("Zoë\n");
  Frames(1);
  Press(Key::Left);
  Press(Key::Backspace);
  Input.Type("é😀\uFE0F\u202A\u2068abcdef");  // Only as many characters as allowed, and none that the font lacks.
  Frames(1);
  // There is one note per frame with a change, not one per character. Left and Backspace remove
  // the "o" in front of the caret, and the new text goes in before "ë". The limit of 6 counts
  // characters, not bytes, so "éabc" fits between "Z" and "ë". The newline is dropped without
  // ending the editing.
  EXPECT_EQ(Notes(), "Zoë Zë Zéabcë");
  EXPECT_FALSE(field->Hint->IsActive());
  Tap({0, 300});
  Frames(1);
  EXPECT_EQ(Notes(), "end:Zéabcë");
  // SetValue doesn't raise Changed, not even when the value differs, as the empty notes show.
  field->SetValue("Zéabcë");
  field->SetValue("");
  EXPECT_EQ(Notes(), "");
  EXPECT_TRUE(field->Hint->IsActive());
}

TEST_F(WidgetsTest, EnterSendsAndKeepsFocus) {
  Ref<TextField> field = Put(R"({"field": "Say", "size": [400, 80]})")->Get<TextField>();
  field->SendButton = Put(R"({"button": "Send", "size": [200, 80], "at": [0, -200]})")->Get<Button>();
  field->SendButton->Clicked.Add([&] { Note(field->Value()); });
  field->EditEnded.Add([](const std::string&) { Note("end"); });
  Tap({0, 0});
  Input.Type("Hi");
  Press(Key::Enter);
  // Enter works through the button, so a disabled one sends nothing, and both text and focus stay.
  field->SendButton->SetInteractable(false);
  Input.Type("!");
  Press(Key::Enter);
  EXPECT_TRUE(field->IsEditing());
  EXPECT_EQ(field->Value(), "Hi!");
  EXPECT_EQ(Notes(), "Hi");
  Tap({0, 300});  // A tap elsewhere doesn't send anything.
  Frames(1);
  EXPECT_EQ(Notes(), "end");

  Tap({0, 0});
  world.Quit();  // Handlers may have been destroyed already.
  field->Owner()->DestroyNow();
  EXPECT_EQ(Notes(), "");
}

// Long text is neither shrunk nor visible outside the field. It scrolls with the caret.
TEST_F(WidgetsTest, TextFieldScrollsLongText) {
  Ref<TextField> field = Put(R"({"field": "Name", "size": [400, 80]})")->Get<TextField>();
  auto caretPosition = [&] { return field->Text->LineStart() + field->Text->WidthUpTo(field->Value().size()); };
  Tap({0, 0});
  Input.Type("mm");
  Frames(1);
  float two = field->Text->WidthUpTo(2);
  for (int i = 0; i < 10; i++) {
    Input.Type("mmmmm");
    Frames(1);
  }
  Rect area = field->Text->Get<Rectangle>()->Area();
  EXPECT_FLOAT_EQ(field->Text->WidthUpTo(2), two);
  // The text has 2 + 10 * 5 = 52 letters of one byte each, so letters and bytes can be counted
  // alike here.
  EXPECT_GT(field->Text->WidthUpTo(52), area.width * 2);
  EXPECT_LE(caretPosition(), area.Max().x);
  EXPECT_GT(caretPosition(), area.Max().x - 20);
  Press(Key::Home);
  EXPECT_FLOAT_EQ(field->Text->LineStart(), area.x);
  Tap({0, 300});  // After editing, the beginning is visible.
  EXPECT_FLOAT_EQ(field->Text->LineStart(), area.x);
}

TEST_F(WidgetsTest, ControlsNotifyOfChangesByTouchAndCode) {
  Ref<Slider> slider =
      Put(R"({"slider": 2, "max": 10, "whole": true, "size": [400, 60], "at": [0, 200]})")->Get<Slider>();
  slider->Changed.Add([](float value) { Note(std::to_string(int(value))); });
  Drag({0, 200}, {300, 200}, 2);
  Release({300, 200});
  slider->SetValue(10);
  // The middle of the slider stands for 5. The 10 is noted once, although the finger ends beyond
  // the right edge at 200 and SetValue asks for the same value.
  EXPECT_EQ(Notes(), "5 9 10");
  EXPECT_EQ(slider->Fill->Fill(), 1);

  Ref<Toggle> toggle = Put(R"({"checkbox": true, "value": true})")->Get<Toggle>();
  toggle->Changed.Add([](bool on) { Note(on ? "on" : "off"); });
  Tap({0, 0});
  // The tap has already switched it off, so this call changes nothing and adds no note.
  toggle->Switch(false);
  toggle->Switch(true);
  EXPECT_EQ(Notes(), "off on");
  EXPECT_TRUE(toggle->Checkmark->IsActive());

  Ref<Dropdown> choice =
      Put(R"({"dropdown": ["Easy", "Fair", "Hard"], "size": [300, 70], "at": [0, -200]})")->Get<Dropdown>();
  choice->Changed.Add([](int value) { Note(std::to_string(value)); });
  Tap({0, -200});
  ASSERT_TRUE(choice->Owner()->Find("Dropdown List"));
  Tap({500, 0});  // Outside the list.
  EXPECT_FALSE(choice->Owner()->Find("Dropdown List"));
  EXPECT_EQ(Notes(), "");
  choice->Open();
  Frames(1);
  Tap(AreaOf(choice->Owner()->Find("Dropdown List")->FindAllInChildren<Button>()[1]->Owner()).Center());
  // Options are reported by their index, counted from 0.
  EXPECT_EQ(Notes(), "1");
  EXPECT_EQ(choice->Text->Text(), "Fair");
  EXPECT_FALSE(choice->Owner()->Find("Dropdown List"));
}

TEST_F(WidgetsTest, ScrollViewFollowsTouchAndWheel) {
  Ref<Object> list =
      Put(R"({"scroll": true, "size": [200, 300], "children": {"Viewport/Content": {"Column": {"Gap": 0}, "children": [
      {"name": "First", "size": [1, 400]}, {"size": [1, 500]}]}}})");
  Ref<ScrollView> view = list->Get<ScrollView>();
  // For the vertical position, 1 is the top and 0 the bottom. At 0, the content of 400 + 500 = 900
  // units has its lower edge on that of the view, at -150.
  EXPECT_EQ(view->NormalizedPosition(), Vector2(0, 1));
  view->SetVerticalPosition(0);
  EXPECT_EQ(AreaOf(view->Content->Owner()), (Rect{-100, -150, 200, 900}));
  view->SetVerticalPosition(1);

  // The list's top starts at 150. The finger moves up by 150, of which the threshold takes 10, so
  // the top ends at 150 + 150 - 10 = 290.
  Drag({0, -100}, {0, 50});
  // The content follows the finger once that has moved by the drag threshold.
  EXPECT_NEAR(AreaOf(list->Find("First")).Max().y, 290, 0.2);
  Release({0, 50});
  float speed = view->Velocity.y;
  EXPECT_GT(speed, 300);
  Frames(10, 0.02);
  EXPECT_GT(AreaOf(list->Find("First")).Max().y, 330);  // The list keeps scrolling.
  EXPECT_LT(view->Velocity.y, speed);
  Frames(200, 0.02);
  EXPECT_EQ(view->Velocity.y, 0);

  view->SetVerticalPosition(1);
  Drag({0, 0}, {0, -140});
  // Without any resistance, the top would be at 150 - 130 = 20.
  float pulled = AreaOf(list->Find("First")).Max().y;
  EXPECT_LT(pulled, 140);  // The list resists when it is pulled beyond its end.
  EXPECT_GT(pulled, 50);
  Release({0, -140});
  Frames(100, 0.02);
  EXPECT_NEAR(AreaOf(list->Find("First")).Max().y, 150, 1);  // It springs back to its end.

  Input.ScrollWheel(-1);  // Towards the player, which scrolls down.
  Frames(1, 0.02);
  EXPECT_GT(AreaOf(list->Find("First")).Max().y, 200);
  float left = AreaOf(list->Find("First")).x;
  // The case without horizontal scrolling has to come first, as the other one moves the list away
  // from `left`.
  for (bool isWide : {false, true}) {
    view->Horizontal = isWide;
    Input.ScrollWheel(0, 1);  // Two fingers on a touchpad, to the right.
    Frames(1, 0.02);
    EXPECT_EQ(AreaOf(list->Find("First")).x < left, isWide);
  }

  EXPECT_EQ(AreaOf(Put(R"({"scroll": true, "anchor": "fill"})")), (Rect{-960, -540, 1920, 1080}));
}

TEST_F(WidgetsTest, DebugPanelsReactToInput) {
  DebugGui panels(world);
  Put(R"({"button": "Below", "size": [1900, 1000]})")->Get<Button>()->Clicked.Add([] { Note("below"); });
  std::string filter;
  Vector2 scrolled;
  int passes = 0;
  // Draw is static and the handler refers to local variables, so it has to be removed before these
  // go out of scope.
  Subscription pass = DebugGui::Draw.Add([&](DebugGui& gui) {
    passes++;
    // The limit of 3 counts bytes, unlike that of TextField, which counts characters.
    gui.TextField({0, 0, 100, 50}, filter, 3);
    gui.BeginWindow({100, 100, 400, 400}, "Log");
    gui.BeginScroll({0, 50, 400, 100}, scrolled, {400, 1000});
    for (int i = 0; i < 10; i++) {
      if (gui.Button({0, float(i) * 100, 400, 100}, std::to_string(i))) Note(std::to_string(i));
    }
    gui.EndScroll();
    gui.EndWindow();
  });
  Frames(1);
  EXPECT_EQ(passes, 1);
  auto at = [](float x, float y) { return Vector2(x - 960, 540 - y); };  // From the upper left corner.
  // On the screen, the list covers y from 150 to 250. A tap at 200 hits the content at 50, which
  // is button 0. After scrolling by 100 it hits 150, which is button 1. The drag itself clicks
  // nothing.
  Tap(at(150, 200));
  Drag(at(150, 200), at(150, 100));
  Release(at(150, 100));
  EXPECT_EQ(scrolled, Vector2(0, 100));
  Tap(at(150, 200));
  Tap(at(150, 350));  // In the window, but below the list.
  // The window also keeps these taps from the canvas button underneath, or there would be a
  // "below".
  EXPECT_EQ(Notes(), "0 1");
  Tap(at(50, 25));
  Input.Type("abcd");
  Frames(1);
  Press(Key::Backspace);
  EXPECT_EQ(filter, "ab");
  Input.Type("é");  // Consists of two bytes, but there is only space for one.
  Frames(1);
  EXPECT_EQ(filter, "ab");
  Press(Key::Backspace);
  Input.Type("é");
  Frames(1);
  EXPECT_EQ(filter, "aé");
  // Removes both bytes of the "é", not just the last one.
  Press(Key::Backspace);
  EXPECT_EQ(filter, "a");
  DebugGui::Draw.Remove(pass);
  Frames(1);
  Tap(at(150, 200));
  EXPECT_EQ(Notes(), "below");
}
