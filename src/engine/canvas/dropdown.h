#pragma once

#include <string>
#include <vector>

#include "base/event.h"
#include "engine/canvas/button.h"
#include "engine/canvas/label.h"

namespace Engine {

// One choice out of several. A tap opens the list: a copy of "List" named "Dropdown List", with a copy of its
// descendant "Item" for each option. A tap on an item chooses it, one elsewhere leaves all as it was.
class Dropdown final : public Component, public PressTarget {
public:
  Event<int> Changed;  // Only when it did.
  std::vector<std::string> Options;
  bool IsInteractable = true;
  Ref<Label> Text;           // Shows what is chosen.
  RequiredRef<Object> List;  // Hidden; only its copies are seen.

  int Value() const { return value; }
  void SetValue(int to);
  void SetOptions(std::vector<std::string> to);
  void Open();
  void Close();

  FIELDS(Options, Named("Value", value), Named("Interactable", IsInteractable), Text, List)

  void OnPointerClick(const PointerEvent& event) override;
  void Created() override;
  void Disabled() override { Close(); }

private:
  void Show();
  int value = 0;
  Ref<Object> open;
  Ref<Object> backdrop;  // Catches the taps elsewhere.
};

}  // namespace Engine
