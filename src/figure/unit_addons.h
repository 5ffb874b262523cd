#pragma once

#include "figure/visual.h"

// Things that a unit can be given, and that no battle gives it yet.
namespace App::Vis {

// Lets a unit that nobody sees walk and stand without moving its limbs.
class AnimatorCulling final : public Addon {
public:
  static void Add(Visual& visual);  // Once.

private:
  void Update();
  Ref<Vis::Visual> visual;
  bool isVisible = true;
};

// Holds a sign at the unit's point "icon", always upright.
class Icon final : public Addon {
public:
  static bool Add(Visual& visual);  // False when it has one.
  void Set(Ref<Engine::Object> icon);
  void Remove();
  void LateFrame() override;

private:
  Ref<Engine::Object> place;
  Ref<Engine::Object> icon;
};

// Tells when all pictures of an object are in sight, and when one of them is no longer.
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
