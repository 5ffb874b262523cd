#pragma once

#include <string>
#include <vector>

#include "base/event.h"
#include "engine/canvas/button.h"
#include "engine/canvas/label.h"

namespace Engine {

// Lets the player choose one of several options. A tap opens the list: a copy of List named "Dropdown List". Its
// descendant "Item" is copied for each option. A tap on an item selects it; a tap elsewhere closes the list.
class Dropdown final : public Component, public PressTarget {
public:
  Event<int> Changed;  // Sent only if the value has changed.
  std::vector<std::string> Options;
  bool IsInteractable = true;
  Ref<Label> Text;           // Shows the selected option.
  RequiredRef<Object> List;  // Always hidden, because only copies are shown.

  int Value() const { return value; }
  void SetValue(int newValue);
  void SetOptions(std::vector<std::string> newOptions);
  void Open();
  void Close();

  FIELDS(Options, Named("Value", value), Named("Interactable", IsInteractable), Text, List)

  void OnPointerClick(const PointerEvent& event) override;
  void Created() override;
  void Disabled() override { Close(); }

private:
  void UpdateText();
  int value = 0;
  Ref<Object> openList;
  Ref<Object> backdrop;  // Receives taps outside the list.
};

}  // namespace Engine
