#include "engine/canvas/dropdown.h"

#include <algorithm>

#include "engine/canvas/canvas.h"
#include "engine/canvas/image.h"
#include "engine/core/input.h"
#include "engine/core/object.h"
#include "engine/core/templates.h"

namespace Engine {

namespace {
constexpr int aboveAll = 30000;  // The order of the open list, which is in front of everything else on the canvas.
}

void Dropdown::Created() {
  List->SetActive(false);
  Show();
}

void Dropdown::Show() {
  bool isThere = value >= 0 && value < int(Options.size());
  if (Text) Text->SetText(isThere ? Options[size_t(value)] : "");
}

void Dropdown::SetOptions(std::vector<std::string> to) {
  Options = std::move(to);
  Show();
}

void Dropdown::SetValue(int to) {
  to = std::clamp(to, 0, std::max(0, int(Options.size()) - 1));
  if (to == value) return;
  value = to;
  Show();
  Changed(value);
}

void Dropdown::OnPointerClick(const PointerEvent&) {
  if (open) Close();
  else Open();
}

void Dropdown::Open() {
  if (open || !IsEnabledInScene() || !IsInteractable || Options.empty()) return;
  backdrop = Object::New("Dropdown Closer", Owner());
  backdrop->GetOrAdd<Rectangle>()->SetSize({10000, 10000});
  backdrop->Add<Image>()->Color.a = 0;
  auto lift = [](const Ref<Object>& object, int order) {
    Ref<Canvas> canvas = object->GetOrAdd<Canvas>();
    canvas->OverridesOrder = true;
    canvas->Order = order;
    object->GetOrAdd<Raycaster>()->SetPriority(order);
  };
  lift(backdrop, aboveAll);
  Input.DebounceTaps();
  backdrop->Add<Button>()->Clicked.Add(this, [this] { Close(); });

  open = Instantiate(List, Owner());
  open->Name = "Dropdown List";
  lift(open, aboveAll + 1);
  Ref<Object> item = open->Find("Item");
  if (!item) throw Error("the list of the drop-down " + Owner()->Path() + " has no \"Item\"");
  for (size_t i = 0; i < Options.size(); i++) {
    Ref<Object> made = Instantiate(item, item->Parent());
    made->SetActive(true);
    if (Ref<Label> label = made->FindInChildren<Label>(Include::Inactive)) label->SetText(Options[i]);
    made->GetOrAdd<Button>()->Clicked.Add(this, [this, i] {
      Close();
      SetValue(int(i));
    });
  }
  item->SetActive(false);
  open->SetActive(true);
}

void Dropdown::Close() {
  if (open) open->Destroy();
  if (backdrop) backdrop->Destroy();
  open = backdrop = nullptr;
}

}  // namespace Engine
