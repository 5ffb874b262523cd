#include "engine/canvas/dropdown.h"

#include <algorithm>

#include "engine/canvas/canvas.h"
#include "engine/canvas/image.h"
#include "engine/core/input.h"
#include "engine/core/object.h"
#include "engine/core/templates.h"

namespace Engine {

namespace {
// The backdrop's sorting order, in front of ordinary windows. The open list is in front of the backdrop.
constexpr int backdropOrder = 30000;
}  // namespace

void Dropdown::Created() {
  List->SetActive(false);
  UpdateText();
}

void Dropdown::UpdateText() {
  bool isValid = value >= 0 && value < int(Options.size());
  if (Text) Text->SetText(isValid ? Options[size_t(value)] : "");
}

void Dropdown::SetOptions(std::vector<std::string> newOptions) {
  Options = std::move(newOptions);
  UpdateText();
}

void Dropdown::SetValue(int newValue) {
  newValue = std::clamp(newValue, 0, std::max(0, int(Options.size()) - 1));
  if (newValue == value) return;
  value = newValue;
  UpdateText();
  Changed(value);
}

void Dropdown::OnPointerClick(const PointerEvent&) {
  if (openList) Close();
  else Open();
}

void Dropdown::Open() {
  if (openList || !IsEnabledInScene() || !IsInteractable || Options.empty()) return;
  // An invisible image that covers the whole screen. A tap on it closes the list.
  backdrop = Object::New("Dropdown Closer", Owner());
  backdrop->GetOrAdd<Rectangle>()->SetSize({10000, 10000});
  backdrop->Add<Image>()->Color.a = 0;
  auto bringToFront = [](const Ref<Object>& object, int order) {
    Ref<Canvas> canvas = object->GetOrAdd<Canvas>();
    canvas->OverridesOrder = true;
    canvas->Order = order;
    object->GetOrAdd<Raycaster>()->SetPriority(order);
  };
  bringToFront(backdrop, backdropOrder);
  Input.DebounceTaps();  // Otherwise, the second tap of a double tap would choose an item.
  backdrop->Add<Button>()->Clicked.Add(this, [this] { Close(); });

  openList = Instantiate(List, Owner());
  openList->Name = "Dropdown List";
  bringToFront(openList, backdropOrder + 1);
  Ref<Object> item = openList->Find("Item");
  if (!item) throw Error("Dropdown " + Owner()->Path() + ": its list has no descendant \"Item\".");
  for (size_t i = 0; i < Options.size(); i++) {
    Ref<Object> copy = Instantiate(item, item->Parent());
    copy->SetActive(true);
    if (Ref<Label> label = copy->FindInChildren<Label>(Include::Inactive)) label->SetText(Options[i]);
    copy->GetOrAdd<Button>()->Clicked.Add(this, [this, i] {
      Close();
      SetValue(int(i));
    });
  }
  item->SetActive(false);
  openList->SetActive(true);
}

void Dropdown::Close() {
  if (openList) openList->Destroy();
  if (backdrop) backdrop->Destroy();
  openList = backdrop = nullptr;
}

}  // namespace Engine
