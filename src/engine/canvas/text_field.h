#pragma once

#include <string>

#include "base/event.h"
#include "engine/canvas/label.h"

namespace Engine {

class Button;

// One line that the player writes. The words stand in the label "Text"; "Hint" is shown while there are none.
class TextField final : public Component, public PressTarget {
public:
  Event<const std::string&> Changed;    // Only when it did.
  Event<const std::string&> EditEnded;  // The player has finished: by Enter, or by a touch elsewhere.
  int MaxLength = 0;                    // In letters; 0 is no limit.
  bool IsInteractable = true;
  Ref<Button> SendButton;  // Enter presses it, if it can be pressed, and one goes on writing.
  RequiredRef<Label> Text;
  Ref<Object> Hint;

  const std::string& Value() const { return value; }
  void SetValue(std::string_view to);
  void StartEditing();  // As a tap on it.
  bool IsEditing() const { return isEditing; }

  FIELDS(Named("Value", value), MaxLength, Named("Interactable", IsInteractable), Text, Hint)

  void OnPointerClick(const PointerEvent& event) override;
  void Created() override;
  void Frame() override;
  void Disabled() override;

private:
  void Finish();
  void Insert(std::string_view typed);
  void Show();
  void ScrollToCaret();
  void UpdateCaret();

  std::string value;
  size_t caret = 0;  // In bytes, always between two letters.
  bool isEditing = false;
  float scrollOffset = 0;  // How much of the words lies out of sight before the field.
  Ref<Rectangle> caretLine;
  double blinkStart = 0;
};

}  // namespace Engine
