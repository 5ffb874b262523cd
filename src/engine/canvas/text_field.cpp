#include "engine/canvas/text_field.h"

#include <algorithm>
#include <cmath>

#include "base/letters.h"
#include "engine/canvas/button.h"
#include "engine/canvas/canvas.h"
#include "engine/canvas/event_system.h"
#include "engine/canvas/image.h"
#include "engine/core/frame_time.h"
#include "engine/core/input.h"
#include "engine/core/object.h"
#include "engine/core/world.h"
#include "engine/system/device.h"

namespace Engine {
namespace {

bool IsInside(char byte) { return (byte & 0xc0) == 0x80; }  // Of a letter that takes several bytes.

size_t LetterBefore(const std::string& text, size_t at) {
  if (at > 0) at--;
  while (at > 0 && IsInside(text[at])) at--;
  return at;
}

size_t LetterAfter(const std::string& text, size_t at) {
  if (at < text.size()) at++;
  while (at < text.size() && IsInside(text[at])) at++;
  return at;
}

auto LetterCount(std::string_view text) {
  return std::ranges::count_if(text, [](char byte) { return !IsInside(byte); });
}

}  // namespace

void TextField::Created() {
  Text->SetTags(false);
  Text->Owner()->GetOrAdd<ClipMask>();
  Show();
}

void TextField::SetValue(std::string_view to) {
  if (value == to) return;
  value = to;
  caret = std::min(caret, value.size());
  while (caret > 0 && caret < value.size() && IsInside(value[caret])) caret--;
  Show();
  Changed(value);
}

void TextField::Edit() {
  blinkStart = Time.UnscaledNow;  // The caret is to be seen at once.
  if (!IsOn() || !IsInteractable || isEdited) return;
  if (Ref<EventSystem> events = EventSystem::Current()) events->Focus(this);
  isEdited = true;
  Device.ShowKeyboard(true);
  caret = value.size();
  Show();
}

void TextField::OnPointerClick(const PointerEvent& event) {
  Edit();
  // The caret goes between the letters that the finger points at.
  std::optional<Vector2> point = Canvas::ToLocal(*Text->Get<Rectangle>(), event.Position, event.PressCamera);
  if (!isEdited || !point) return;
  caret = 0;
  float before = 0, after = 0;
  for (size_t next = 0; next < value.size(); before = after) {
    next = LetterAfter(value, next);
    after = Text->WidthUpTo(next);
    if (Text->LineStart() + (before + after) / 2 > point->x) break;
    caret = next;
  }
  ShowCaret();
}

void TextField::Disabled() { Finish(); }

void TextField::Finish() {
  if (!isEdited) return;
  isEdited = false;
  Device.ShowKeyboard(false);
  ShowCaret();
  if (!World::Current().HasQuit) EndEdit(value);  // Else those who listen are going, too.
}

void TextField::Frame() {
  if (!isEdited) return;
  Ref<EventSystem> events = EventSystem::Current();
  if (!events || !events->HasFocus(*this)) return Finish();

  Insert(Input.Typed());
  for (const KeyEvent& key : Input.KeyEvents()) {
    if (!key.IsDown) continue;
    std::string changed = value;
    switch (key.Which) {
      case Key::Backspace:
        changed.erase(LetterBefore(value, caret), caret - LetterBefore(value, caret));
        caret = LetterBefore(value, caret);
        SetValue(changed);
        break;
      case Key::Delete:
        changed.erase(caret, LetterAfter(value, caret) - caret);
        SetValue(changed);
        break;
      case Key::Left: caret = LetterBefore(value, caret); break;
      case Key::Right: caret = LetterAfter(value, caret); break;
      case Key::Home: caret = 0; break;
      case Key::End: caret = value.size(); break;
      case Key::Enter:
        if (!SendButton) return Finish();
        SendButton->OnPointerClick({});
        break;
      default: continue;
    }
    blinkStart = Time.UnscaledNow;
  }
  ShowCaret();
}

void TextField::Insert(std::string_view typed) {
  size_t room = MaxLength > 0 ? size_t(std::max<std::ptrdiff_t>(0, MaxLength - LetterCount(value))) : typed.size();
  std::string taken;  // Without emoji, marks that nobody sees, and whatever else would be an empty box.
  Ref<const Font> font = Text->UsedFont();
  while (!typed.empty() && room > 0) {
    std::string_view letter = typed;
    bool isLetter = TakeLetter(typed) != 0;
    letter.remove_suffix(typed.size());
    if (letter == "\u2764") letter = "\u2665";  // The heart of phones, and that of the font.
    if (!isLetter || (font && !Engine::Text::CanDraw(letter, *font))) continue;
    taken += letter;
    room--;
  }
  if (taken.empty()) return;
  std::string changed = value;
  changed.insert(caret, taken);
  caret += taken.size();
  SetValue(changed);
  blinkStart = Time.UnscaledNow;
}

void TextField::Show() {
  Text->SetText(value);
  if (Hint) Hint->SetActive(value.empty());
  ShowCaret();
}

// What is longer than the field moves along with the caret.
void TextField::Scroll() {
  constexpr float caretWidth = 6;
  float room = Text->Get<Rectangle>()->Size().x - caretWidth;
  float whole = Text->WidthUpTo(value.size()), at = Text->WidthUpTo(caret);
  if (!isEdited || whole <= room || room <= 0) scrolled = 0;
  else scrolled = std::min(std::clamp(scrolled, std::max(0.0f, at - room), at), whole - room);
  Text->ShowFrom(scrolled);
}

void TextField::ShowCaret() {
  Scroll();
  if (!caretLine) {
    if (!isEdited) return;
    Ref<Object> line = Object::New("Caret", Text->Owner());
    caretLine = line->GetOrAdd<Rectangle>();
    caretLine->SetAnchors({0.5f, 0.5f}, {0.5f, 0.5f});
    line->Add<Image>()->CatchesTouches = false;
  }
  caretLine->Owner()->SetActive(isEdited && std::fmod(Time.UnscaledNow - blinkStart, 1.0) < 0.6);
  Ref<Rectangle> around = Text->Get<Rectangle>();
  caretLine->Get<Image>()->Color = Text->Color;
  caretLine->SetSize({4, Text->LineHeight()});
  caretLine->SetAnchoredPosition({Text->LineStart() + Text->WidthUpTo(caret) - around->Area().Center().x + 1, 0});
}

}  // namespace Engine
