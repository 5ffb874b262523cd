#pragma once

#include "figure/visual.h"

namespace App::Vis {

// The health bar above a unit. It comes into sight when it has something to say: a blow, a healing, a new unit. What was
// just lost stays behind in yellow and then runs after; what is about to be healed lies ahead in green.
class Bar final : public Addon {
public:
  // Gives the body its bar, if it wants one and has a place for it. True when it is a new one.
  static bool Add(Visual& visual, Context& context);
  static void Hide(Visual& visual);

  void Show();
  void Hide();
  void OnDamage();  // After the health was written.
  void OnHealed();
  void InitBar();   // As full as the unit is now, at once.
};

}  // namespace App::Vis
