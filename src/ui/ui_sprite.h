#pragma once

#include <string_view>

#include "base/event.h"
#include "engine/core/animator.h"
#include "engine/core/object.h"

namespace Lib::Ui {

// A panel that shows a figure as in a battle, for example an upgraded hero or the player's summoner. If the panel has a
// button, a tap calls OnSpriteClick, or shows the figure's attack if nobody listens.
class UiSprite final : public Engine::Component {
public:
  float ScaleFactor = 1;
  float PanelHeightOffset = 20;  // Free space above the figure.
  FIELDS(ScaleFactor, PanelHeightOffset)
  ::Event<UiSprite&> OnSpriteClick;  // Its listeners are removed when the figure is replaced.

  Ref<Engine::Object> SpriteObj() const { return figure; }
  Ref<Engine::Animator> SpriteAnimator() const { return figure ? figure->Get<Engine::Animator>() : nullptr; }

  // Replaces the current figure. `order` is added to the sorting order of its sprites, unless the figure is already on
  // the layer `uiMaskName`.
  void InsertSprite(Ref<Engine::Object> newFigure, bool destroyOld, int order, std::string_view uiMaskName = "UI",
                    std::string_view sortingLayer = "UI");
  void Clear(bool destroy);

  void Created() override;

  // Returns the bounds of a figure relative to its feet, in the panel's units. They always include the feet. Also works
  // while the figure is hidden. Ignores its shadow and any parts that the figure itself hides.
  static Rect BoundsRelativeToFeet(const Engine::Object& panel, const Engine::Object& figure);

private:
  void OnClick();
  void ShrinkToPanel();

  // The parent of `figure`. Hidden and shown together with the window or section. To hide the figure at other times,
  // hide the whole panel, because the parent would be shown again.
  Ref<Engine::Object> figureParent;
  Ref<Engine::Object> figure;
};

}  // namespace Lib::Ui
