#pragma once

#include <string_view>

#include "base/event.h"
#include "engine/core/animator.h"
#include "engine/core/object.h"

namespace Lib::Ui {

// A panel that shows a figure as it looks in battle, for example an upgraded hero or the player's summoner. If the
// panel has a button, a tap raises OnSpriteClick, or plays the figure's attack animation if OnSpriteClick has no
// listeners.
class UiSprite final : public Engine::Component {
public:
  float ScaleFactor = 1;
  float PanelHeightOffset = 20;  // Free space above the figure.
  FIELDS(ScaleFactor, PanelHeightOffset)
  ::Event<UiSprite&> OnSpriteClick;  // Its listeners are removed when the figure is replaced.

  Ref<Engine::Object> SpriteObj() const { return figure; }
  Ref<Engine::Animator> SpriteAnimator() const { return figure ? figure->Get<Engine::Animator>() : nullptr; }

  // Replaces the current figure. `order` is added to the sorting order of the new figure's sprites, unless the figure
  // is already on the `uiMaskName` layer.
  void InsertSprite(Ref<Engine::Object> newFigure, bool destroyOld, int order, std::string_view uiMaskName = "UI",
                    std::string_view sortingLayer = "UI");
  void Clear(bool destroy);

  void Created() override;

  // Returns the bounds of a figure relative to its feet, in the panel's units. They always include the feet. Also works
  // while the figure is hidden. Ignores the figure's shadow and any disabled parts.
  static Rect BoundsRelativeToFeet(const Engine::Object& panel, const Engine::Object& figure);

private:
  void OnClick();
  void ShrinkToPanel();

  // The parent of `figure`. It is hidden and shown together with the window or section, so don't use it to hide the
  // figure for other reasons: it would be shown again. Hide the whole panel instead.
  Ref<Engine::Object> figureParent;
  Ref<Engine::Object> figure;
};

}  // namespace Lib::Ui
