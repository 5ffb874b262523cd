#pragma once

#include <string_view>

#include "base/event.h"
#include "engine/core/animator.h"
#include "engine/core/object.h"

namespace Lib::Ui {

// A panel with a figure from the battle on it: the hero who levels up, the player's summoner. A tap makes it show its
// attack, unless the screen wants something else.
class UiSprite final : public Engine::Component {
public:
  float ScaleFactor = 1;
  float PanelHeightOffset = 20;  // Free room above the figure.
  FIELDS(ScaleFactor, PanelHeightOffset)
  ::Event<UiSprite&> OnSpriteClick;  // Every new figure clears it.

  Ref<Engine::Object> SpriteObj() const { return figure; }
  Ref<Engine::Animator> SpriteAnimator() const { return figure ? figure->Get<Engine::Animator>() : nullptr; }

  // Takes the place of the one before. Its pictures lie `order` above their own order on the canvas's layer.
  void InsertSprite(Ref<Engine::Object> newFigure, bool destroyOld, int order, std::string_view uiMaskName = "UI",
                    std::string_view sortingLayer = "UI");
  void Clear(bool destroy);

  void Created() override;

  // How far a figure reaches around its feet, in units of a panel, also while nobody sees it yet. Its shadow and what
  // it hides itself don't count.
  static Rect BoundsOn(const Engine::Object& panel, const Engine::Object& figure);

private:
  void OnClick();
  void Fit();

  Ref<Engine::Object> figureParent;  // Hidden with the page or the window; what a screen hides itself is the panel.
  Ref<Engine::Object> figure;
};

}  // namespace Lib::Ui
