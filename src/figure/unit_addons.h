#pragma once

#include "figure/visual.h"

// Addons for units. Currently unused.
namespace App::Vis {

// Stops the animation of a unit that is walking or standing outside the camera's view.
class AnimatorCulling final : public Addon {
public:
  static void Add(Visual& visual);  // Does nothing if the unit already has this addon.

private:
  void SetVisible(bool newIsVisible);
  void Update();
  Ref<Vis::Visual> visual;
  bool isVisible = true;
};

// Shows an icon at the unit's attachment point "icon". The icon always stays upright.
class Icon final : public Addon {
public:
  static bool Add(Visual& visual);  // Returns false if the unit already has this addon.
  void Set(Ref<Engine::Object> icon);
  void Remove();
  void LateFrame() override;

private:
  Ref<Engine::Object> attachmentPoint;
  Ref<Engine::Object> icon;
};

// Sends an event when all of an object's renderers have become visible, and when one of them is no longer visible.
class VisibilityNotifier final : public Engine::Component {
public:
  Event<VisibilityNotifier&> OnBecomeVisible, OnBecomeInvisible;
  bool IsVisible() const { return isVisible; }
  void Created() override;
  void LateFrame() override;

private:
  std::vector<Ref<Engine::Renderer>> parts;
  bool isVisible = false;
};

}  // namespace App::Vis
