#include "ui/shrink_to_fit.h"

#include <algorithm>

#include "engine/canvas/layout.h"
#include "engine/canvas/rectangle.h"
#include "engine/core/object.h"

namespace Lib::Ui {

void ShrinkToFit::LateFrame() {
  Vector2 parentSize = Owner()->Parent()->Get<Engine::Rectangle>()->Size();
  Vector2 size = Get<Engine::Rectangle>()->Size();
  float scale = std::min(parentSize.x / size.x, parentSize.y / size.y);
  // The items in a row can be wider than the row itself, for example if a button shows a long price. They are scaled
  // together with the row, and have to fit into its unscaled width.
  if (auto row = Get<Engine::Row>(); row && !row->Fit) {
    float rowWidth = -row->Gap;  // There is one fewer gap than there are items.
    for (Engine::Object* child : Owner()->RawChildren()) {
      if (auto childRectangle = child->Get<Engine::Rectangle>(); childRectangle && child->IsActiveSelf())
        rowWidth += childRectangle->Size().x + row->Gap;
    }
    if (rowWidth > 0) scale = std::min(scale, size.x / rowWidth);
  }
  scale = std::clamp(scale, 0.1f, 1.0f);
  if (Owner()->LocalScale().x != scale) Owner()->SetLocalScale(scale);
}

void GrowToCover::LateFrame() {
  Vector2 parentSize = Owner()->Parent()->Get<Engine::Rectangle>()->Size();
  Vector2 size = Get<Engine::Rectangle>()->Size();
  float scale = std::max({1.0f, parentSize.x / size.x, parentSize.y / size.y});
  if (Owner()->LocalScale().x != scale) Owner()->SetLocalScale(scale);
}

}  // namespace Lib::Ui
