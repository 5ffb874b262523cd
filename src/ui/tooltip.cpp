#include "ui/tooltip.h"

#include <algorithm>

#include "engine/core/coroutine.h"
#include "engine/core/world.h"
#include "framework/layers.h"
#include "ui/text_ext.h"
#include "ui/ui_manager.h"

namespace Lib::Ui {

using Engine::Canvas;
using Engine::Rectangle;

// TooltipPopUp

static bool HasLongLine(std::string_view text, int maxLength) {
  int lineLength = 0;
  for (char c : text) {
    if (c == '\n') lineLength = 0;
    else if ((c & 0xC0) != 0x80 && ++lineLength >= maxLength) return true;  // Skip UTF-8 continuation bytes.
  }
  return false;
}

void TooltipPopUp::Show(const std::string& text, int sortOrder) {
  if (!text.empty()) {  // If the text is empty, the bubble keeps its content.
    bool isWide = HasLongLine(text, MaxCharsInRow);
    Text->SetStyle(isWide ? "body" : "line");
    Text->SetText(text);
    Ref<Rectangle> bubble = Get<Rectangle>();
    Vector2 margins = Text->Get<Rectangle>()->SizeDelta() * -1;  // The text fills the bubble, except for its margins.
    if (isWide) bubble->SetWidth(MaxTextWidth + margins.x);      // Determines where the text is wrapped.
    Vector2 textSize = Text->PreferredSize();
    bubble->SetSize({(isWide ? MaxTextWidth : textSize.x) + margins.x, textSize.y + margins.y});
  }
  Get<Canvas>()->Order = sortOrder + 1;  // In front of the canvas that contains the touched object.
  Canvas::MarkOrderDirty();
  Owner()->SetActive(true);
  ClampToScreen();
}

// Returns how far the interval from `low` to `high` has to be moved to lie between `min` and `max`.
static float DistanceIntoRange(float low, float high, float min, float max) {
  if (low < min) return min - low;
  if (high > max) return max - high;
  return 0;
}

void TooltipPopUp::ClampToScreen() {
  Ref<Canvas> rootCanvas = Get<Canvas>();
  while (Ref<Canvas> parent = rootCanvas->Owner()->FindInParents<Canvas>(Engine::From::Parent)) rootCanvas = parent;
  auto corners = Get<Rectangle>()->Corners(), screenCorners = rootCanvas->Get<Rectangle>()->Corners();
  Vector3 position = Owner()->Position();
  position.x += DistanceIntoRange(corners[0].x, corners[2].x, screenCorners[0].x, screenCorners[2].x);
  position.y += DistanceIntoRange(corners[0].y, corners[2].y, screenCorners[0].y, screenCorners[2].y);
  Owner()->SetPosition(position);
}

// TooltipController

void TooltipController::ShowLanguage() {
  if (!TextId.empty()) shownText = Translate(TextId);
}

void TooltipController::OnPointerDown(const Engine::PointerEvent&) {
  Engine::CancelCalls(*this);
  if (DisplayDelaySeconds <= 0) return Show();
  Engine::CallLater(
      this, DisplayDelaySeconds, [this] { Show(); }, "Show");
}

void TooltipController::OnPointerUp(const Engine::PointerEvent&) {
  Engine::CancelCalls(*this, "Show");
  UiManager::Current()->PopoverManager.ReleaseTouch(*this);
}

void TooltipController::Disabled() {
  Engine::CancelCalls(*this);
  Hide();
}

void TooltipController::Show() {
  UiManager::Current()->PopoverManager.Open(this, [this] { Hide(); });
  // Close the tooltip after a while even if the player doesn't lift their finger.
  Engine::CallLater(this, CloseDelaySeconds, [this] { UiManager::Current()->PopoverManager.ReleaseTouch(*this); });
  if (!PopUp) {
    PopUp = Engine::Instantiate(Engine::World::Current().Templates.Load("Prefabs/Lib/Ui/Components/Tooltip"))
                ->Get<TooltipPopUp>();
    isOwnPopUp = true;
  }
  UpdatePosition();
}

void TooltipController::UpdatePosition() {
  Ref<Canvas> canvas = Owner()->FindInParents<Canvas>();
  if (!canvas) return;
  Ref<Canvas> sortingCanvas = canvas->SortingCanvas();

  Engine::Object& bubble = *PopUp->Owner();
  bubble.SetParent(canvas->Owner());
  bubble.SetLocalScale({1, 1, 1});
  Layers::SetLayer(bubble, canvas->Owner()->Layer);
  PopUp->Get<Canvas>()->Layer = sortingCanvas->Layer;

  // For each placement: the direction from the object's centre to the bubble, and the bubble's pivot, which is the
  // middle of the side that faces the object.
  constexpr struct {
    Vector2 side, pivot;
  } placements[] = {{{0, 1}, {0.5f, 0}}, {{0, -1}, {0.5f, 1}}, {{-1, 0}, {1, 0.5f}}, {{1, 0}, {0, 0.5f}}};
  auto [side, pivot] = placements[int(TooltipPlacement)];
  Ref<Rectangle> rectangle = Get<Rectangle>();
  auto corners = rectangle->Corners();
  bubble.SetPosition((corners[0] + corners[2]) * 0.5f);
  Vector3 center = bubble.LocalPosition();
  Vector2 halfSize = (canvas->Owner()->ToLocal(corners[2]) - center).xy();  // Half of the object's visible size.
  PopUp->Get<Rectangle>()->SetPivot(pivot);
  bubble.SetLocalPosition(
      {center.x + side.x * (halfSize.x + PositionOffset.x), center.y + side.y * (halfSize.y + PositionOffset.y), 0});
  PopUp->Show(shownText, sortingCanvas->Order);
}

void TooltipController::Hide() {
  if (!PopUp) return;
  if (!isOwnPopUp) return PopUp->Owner()->SetActive(false);
  PopUp->Owner()->Destroy();
  PopUp = nullptr;
  isOwnPopUp = false;
}

}  // namespace Lib::Ui
