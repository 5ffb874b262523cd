#include "engine/canvas/text_field.h"

#include <algorithm>
#include <cmath>

#include "base/utf8.h"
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

// True for all bytes of a UTF-8 character except the first.
bool IsContinuationByte(char byte) { return (byte & 0xc0) == 0x80; }

size_t PreviousCodePointStart(const std::string& text, size_t index) {
  if (index > 0) index--;
  while (index > 0 && IsContinuationByte(text[index])) index--;
  return index;
}

size_t NextCodePointStart(const std::string& text, size_t index) {
  if (index < text.size()) index++;
  while (index < text.size() && IsContinuationByte(text[index])) index++;
  return index;
}

auto CountCodePoints(std::string_view text) {
  return std::ranges::count_if(text, [](char byte) { return !IsContinuationByte(byte); });
}

}  // namespace

void TextField::Created() {
  Text->EnableTags(false);
  Text->Owner()->GetOrAdd<ClipMask>();
  UpdateText();
}

void TextField::SetValue(std::string_view newValue) {
  if (value == newValue) return;
  value = newValue;
  caret = std::min(caret, value.size());
  // Never leave the caret in the middle of a character.
  while (caret > 0 && caret < value.size() && IsContinuationByte(value[caret])) caret--;
  UpdateText();
  Changed(value);
}

void TextField::StartEditing() {
  blinkStart = Time.UnscaledNow;  // Show the caret immediately.
  if (!IsEnabledInScene() || !IsInteractable || isEditing) return;
  if (Ref<EventSystem> eventSystem = EventSystem::Current()) eventSystem->Focus(this);
  isEditing = true;
  Device.ShowKeyboard(true);
  caret = value.size();
  UpdateText();
}

void TextField::OnPointerClick(const PointerEvent& event) {
  StartEditing();
  // Move the caret to the character boundary that is nearest to the touch.
  std::optional<Vector2> point = Canvas::ToLocal(*Text->Get<Rectangle>(), event.Position, event.PressCamera);
  if (!isEditing || !point) return;
  caret = 0;
  float widthBefore = 0;  // The width of the text before the caret.
  while (caret < value.size()) {
    size_t next = NextCodePointStart(value, caret);
    float widthAfter = Text->WidthUpTo(next);
    float middleOfCharacter = Text->LineStart() + (widthBefore + widthAfter) / 2;
    if (middleOfCharacter > point->x) break;
    caret = next;
    widthBefore = widthAfter;
  }
  UpdateCaret();
}

void TextField::Disabled() { EndEditing(); }

void TextField::EndEditing() {
  if (!isEditing) return;
  isEditing = false;
  Device.ShowKeyboard(false);
  UpdateCaret();
  if (!World::Current().HasQuit) EditEnded(value);  // On exit, the handlers may already be destroyed.
}

void TextField::Frame() {
  if (!isEditing) return;
  Ref<EventSystem> eventSystem = EventSystem::Current();
  if (!eventSystem || !eventSystem->HasFocus(*this)) return EndEditing();

  InsertText(Input.TypedText());
  for (const KeyEvent& key : Input.KeyEvents()) {
    if (!key.IsDown) continue;
    std::string newValue = value;
    switch (key.Code) {
      case Key::Backspace: {
        size_t start = PreviousCodePointStart(value, caret);
        newValue.erase(start, caret - start);
        caret = start;
        SetValue(newValue);
        break;
      }
      case Key::Delete:
        newValue.erase(caret, NextCodePointStart(value, caret) - caret);
        SetValue(newValue);
        break;
      case Key::Left: caret = PreviousCodePointStart(value, caret); break;
      case Key::Right: caret = NextCodePointStart(value, caret); break;
      case Key::Home: caret = 0; break;
      case Key::End: caret = value.size(); break;
      case Key::Enter:
        if (!SendButton) return EndEditing();
        SendButton->OnPointerClick({});
        break;
      default: continue;
    }
    blinkStart = Time.UnscaledNow;
  }
  UpdateCaret();
}

void TextField::InsertText(std::string_view typedText) {
  size_t remainingCount = typedText.size();  // How many characters still fit. Without a limit, all of them do.
  if (MaxLength > 0) remainingCount = size_t(std::max<std::ptrdiff_t>(0, MaxLength - CountCodePoints(value)));
  std::string acceptedText;  // Without emoji, invisible characters, and others that the font can't draw.
  Ref<const Font> font = Text->UsedFont();
  while (!typedText.empty() && remainingCount > 0) {
    std::string_view character = typedText;
    bool isValid = NextCodePoint(typedText) != 0;
    character.remove_suffix(typedText.size());
    if (character == "\u2764") character = "\u2665";  // Phones type the first heart, but the font only has the second.
    if (!isValid || (font && !Engine::Text::CanDraw(character, *font))) continue;
    acceptedText += character;
    remainingCount--;
  }
  if (acceptedText.empty()) return;
  std::string newValue = value;
  newValue.insert(caret, acceptedText);
  caret += acceptedText.size();
  SetValue(newValue);
  blinkStart = Time.UnscaledNow;
}

void TextField::UpdateText() {
  Text->SetText(value);
  if (Hint) Hint->SetActive(value.empty());
  UpdateCaret();
}

// Scrolls text that is longer than the field, so that the caret stays visible.
void TextField::ScrollToCaret() {
  constexpr float caretWidth = 6;
  float visibleWidth = Text->Get<Rectangle>()->Size().x - caretWidth;
  float textWidth = Text->WidthUpTo(value.size()), caretX = Text->WidthUpTo(caret);
  if (!isEditing || textWidth <= visibleWidth || visibleWidth <= 0) {
    scrollOffset = 0;
  } else {
    float minOffset = std::max(0.0f, caretX - visibleWidth), maxOffset = caretX;  // The caret is visible in between.
    scrollOffset = std::min(std::clamp(scrollOffset, minOffset, maxOffset), textWidth - visibleWidth);
  }
  Text->SetScrollOffset(scrollOffset);
}

void TextField::UpdateCaret() {
  ScrollToCaret();
  if (!caretLine) {
    if (!isEditing) return;
    Ref<Object> line = Object::New("Caret", Text->Owner());
    caretLine = line->GetOrAdd<Rectangle>();
    caretLine->SetAnchors({0.5f, 0.5f}, {0.5f, 0.5f});
    line->Add<Image>()->CatchesTouches = false;
  }
  bool isBlinkedOn = std::fmod(Time.UnscaledNow - blinkStart, 1.0) < 0.6;  // Visible for 0.6 seconds of every second.
  caretLine->Owner()->SetActive(isEditing && isBlinkedOn);
  Ref<Rectangle> textRect = Text->Get<Rectangle>();
  caretLine->Get<Image>()->Color = Text->Color;
  caretLine->SetSize({4, Text->LineHeight()});
  float caretX = Text->LineStart() + Text->WidthUpTo(caret);
  // The caret is anchored to the centre of the text. Move it 1 unit to the right, so that it covers less of the letter
  // before it.
  caretLine->SetAnchoredPosition({caretX - textRect->Area().Center().x + 1, 0});
}

}  // namespace Engine
