#pragma once

#include "engine/draw/sprite_renderer.h"
#include "engine/draw/world_text.h"
#include "figure/visual.h"

namespace App::Vis {

// The health bar above a unit. It comes into sight when it has something to say: a blow, a healing, a new unit. What
// was just lost runs after in yellow; what is being healed lies ahead in green.
class Bar final : public Addon {
public:
  // A unit gets one if it wants one and has a place for it, and keeps it in its pool. True when it is new.
  static bool Add(Visual& visual);
  static void Hide(Visual& visual);

  void Show();
  void Hide();
  void HideImmediately();  // Gone at once.
  void OnDamage();         // After the health was written.
  void OnHealed();
  void InitBar();    // As full as the unit is now, at once.
  float Height = 0;  // Above the ground, for units that look smaller than they are. 0 is above its head.

  // From the template.
  Ref<Engine::Object> Content;  // All that is seen.
  Ref<Engine::Object> Fill;     // Their widths are what they show, from 0 to 1.
  Ref<Engine::Object> Trail;
  Ref<Engine::SpriteRenderer> LevelFrame;
  Ref<Engine::WorldText> Level;
  Color DamageColor, HealColor;
  Color PlayerColor, EnemyColor;
  Color PlayerDarkerColor, EnemyDarkerColor;
  FIELDS(Content, Fill, Trail, LevelFrame, Level, DamageColor, HealColor, PlayerColor, EnemyColor, PlayerDarkerColor,
         EnemyDarkerColor)

  void Created() override;
  void LateFrame() override;

private:
  void Reset();  // For a new unit.
  float Health() const;
  void Change(bool healing);
  void UpdateColors();
  bool ConsumeIfDue(double& moment) const;

  Ref<Vis::Visual> visual;
  std::vector<std::pair<Ref<Engine::Renderer>, int>> orders;  // Of its pictures among themselves.
  float fill = 1, trail = 1;                                  // As shown.
  float open = 0;                                             // It unfolds and folds up again.
  float bump = 0;                                             // It jumps with each change.
  bool isShown = false;
  bool isHealing = false;
  bool isChanging = false;

  Battle::CombatSide side = Battle::CombatSide::Player;  // In whose colours it is painted.

  double now = 0;  // In its unit's time: a pause holds it.
  // Moments of that; 0 for none.
  double showAt = 0;
  double hideAt = 0;
  double spawnHideAt = 0;  // A new unit's bar goes then, whatever has happened to it.
};

}  // namespace App::Vis
