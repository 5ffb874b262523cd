#pragma once

#include <string>

#include "base/event.h"
#include "engine/canvas/label.h"

namespace Engine {

class Button;

// A single line of text that the player can edit, shown by the label Text. Hint is visible while the field is empty.
class TextField final : public Component, public PressTarget {
public:
  Event<const std::string&> Changed;    // Sent only if the value has changed.
  Event<const std::string&> EditEnded;  // Sent when editing ends, for example on Enter or on a touch elsewhere.
  int MaxLength = 0;                    // In characters. 0 for no limit.
  bool IsInteractable = true;
  Ref<Button> SendButton;  // If set, Enter clicks this button instead of ending the edit.
  RequiredRef<Label> Text;
  Ref<Object> Hint;

  const std::string& Value() const { return value; }
  void SetValue(std::string_view newValue);
  void StartEditing();  // Puts the caret at the end of the text.
  bool IsEditing() const { return isEditing; }

  FIELDS(Named("Value", value), MaxLength, Named("Interactable", IsInteractable), Text, Hint)

  void OnPointerClick(const PointerEvent& event) override;
  void Created() override;
  void Frame() override;
  void Disabled() override;

private:
  void EndEditing();
  void InsertText(std::string_view typedText);
  void UpdateText();
  void ScrollToCaret();
  void UpdateCaret();

  std::string value;
  size_t caret = 0;  // In bytes, but always between two characters.
  bool isEditing = false;
  float scrollOffset = 0;  // The width of the text that is hidden on the left.
  Ref<Rectangle> caretLine;
  double blinkStart = 0;
};

}  // namespace Engine
