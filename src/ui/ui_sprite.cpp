#include "ui/ui_sprite.h"

#include <algorithm>
#include <cmath>

#include "base/text.h"
#include "engine/canvas/button.h"
#include "engine/canvas/layout.h"
#include "engine/core/layers.h"
#include "engine/draw/sprite_renderer.h"
#include "framework/layers.h"
#include "res/sound_manager.h"
#include "ui/sprite_renderer_group.h"
#include "ui/ui_manager.h"

namespace Lib::Ui {

using Engine::SpriteRenderer;

static bool IsShadow(const SpriteRenderer& sprite) { return Extensions::Contains(sprite.Owner()->Name, "Shadow"); }

void UiSprite::Created() {
  figureParent = Engine::Object::New("Stand", Owner());
  figureParent->Add<SpriteRendererGroup>();
  if (Ref<Engine::Button> button = Get<Engine::Button>()) button->Clicked.Add<&UiSprite::OnClick>(this);
}

// Draws a figure's shadows behind its other sprites, and always below `maxOrder`.
static void DrawShadowsInBack(const Engine::Object& figure, int maxOrder) {
  auto sprites = figure.FindAllInChildren<SpriteRenderer>(Engine::Include::Inactive);
  int lowestOrder = maxOrder;
  for (const auto& sprite : sprites) {
    if (!IsShadow(*sprite)) lowestOrder = std::min(lowestOrder, sprite->Order);
  }
  for (const auto& sprite : sprites) {
    if (IsShadow(*sprite)) sprite->Order = lowestOrder - 1;
  }
}

void UiSprite::InsertSprite(Ref<Engine::Object> newFigure, bool destroyOld, int order, std::string_view uiMaskName,
                            std::string_view sortingLayer) {
  Clear(destroyOld);
  figure = newFigure;
  int layer = Engine::LayerIndex(uiMaskName);
  // Figures are made for the battlefield. Prepare this one for the UI, unless that has already been done.
  if (figure->Layer != layer) {
    Layers::SetLayer(*figure, layer);
    Layers::SetSortingLayer(*figure, sortingLayer, order);
    DrawShadowsInBack(*figure, order);
  }
  figure->SetParent(figureParent);
  // Make the figure the same size as in battle.
  figure->SetLocalScale(ScaleFactor / UiManager::Current()->SceneCanvas->Owner()->Scale().y);
  ShrinkToPanel();
  // If the figure has a "uiPivot", raise the figure by the distance between that point and its feet.
  Ref<Engine::Object> feetPivot = figure->Find("pivot"), panelPivot = figure->Find("uiPivot");
  float lift = feetPivot && panelPivot
                   ? std::abs(panelPivot->Position().y - feetPivot->Position().y) * figure->LocalScale().y
                   : 0;
  figure->SetLocalPosition({0, lift, 0});
}

// Adds all visible sprites of an object and its descendants. Doesn't check whether the object itself is visible.
static void CollectVisibleSprites(const Engine::Object& object, std::vector<Ref<SpriteRenderer>>& sprites) {
  for (const Ref<SpriteRenderer>& sprite : object.GetAll<SpriteRenderer>()) {
    if (sprite->IsEnabled()) sprites.push_back(sprite);
  }
  for (const Ref<Engine::Object>& child : object.Children()) {
    if (child->IsActiveSelf()) CollectVisibleSprites(*child, sprites);
  }
}

Rect UiSprite::BoundsRelativeToFeet(const Engine::Object& panel, const Engine::Object& figure) {
  std::vector<Ref<SpriteRenderer>> sprites;
  CollectVisibleSprites(figure, sprites);
  Vector2 feet = panel.ToLocal(figure.Position()).xy();
  Vector2 min, max;  // Relative to the feet. Both begin at (0, 0), because the bounds always include the feet.
  for (const Ref<SpriteRenderer>& sprite : sprites) {
    if (IsShadow(*sprite)) continue;
    Rect bounds = sprite->WorldBounds();
    Vector2 low = panel.ToLocal(bounds.Min()).xy() - feet, high = panel.ToLocal(bounds.Max()).xy() - feet;
    min = {std::min(min.x, low.x), std::min(min.y, low.y)};
    max = {std::max(max.x, high.x), std::max(max.y, high.y)};
  }
  return Rect::Between(min, max);
}

// Scales the figure down if the panel is too small for it.
void UiSprite::ShrinkToPanel() {
  Engine::Layout::UpdateDirty();
  Ref<Engine::Rectangle> panel = Get<Engine::Rectangle>();
  if (panel->Size().y <= 0) return;
  // The figure stands at the height of the panel's pivot. The higher it stands, the less room there is for it.
  float feetHeight = std::max(0.f, panel->Pivot().y);  // From 0 at the panel's lower edge to 1 at the upper edge.
  float neededHeight = BoundsRelativeToFeet(*Owner(), *figure).height * (1 + feetHeight);
  float availableHeight = panel->Size().y - PanelHeightOffset;
  if (availableHeight < neededHeight) figure->SetLocalScale(figure->LocalScale().y * availableHeight / neededHeight);
}

void UiSprite::Clear(bool destroy) {
  if (figure && destroy) figure->Destroy();
  figure = nullptr;
  OnSpriteClick.Clear();
}

void UiSprite::OnClick() {
  Snd::SoundManager::Current()->PlaySfx("ButtonClick");
  if (OnSpriteClick.HasListeners()) return OnSpriteClick(*this);
  Ref<Engine::Animator> animator = SpriteAnimator();
  if (!animator || !animator->IsInState("Idle")) return;
  for (const Engine::Animation::Clip& clip : animator->Animation->Clips) {
    if (!Extensions::Contains(clip.Name, "attack", /*ignoreCase*/ true)) continue;
    // If the attack clip has this name, tapping the figure has no effect.
    if (clip.Name != "Unit-Attack") animator->Trigger("Attack");
    return;
  }
}

}  // namespace Lib::Ui
