#pragma once

#include "engine/draw/sprite_renderer.h"
#include "engine/draw/world_text.h"
#include "figure/visual.h"

namespace App::Vis {

// The health bar above a unit. Appears when the unit arrives, is damaged or is healed, and disappears a moment later
// unless Visual::PermanentBar is set. Lost health is briefly shown in yellow, restored health in green.
class Bar final : public Addon {
public:
  // Adds a health bar to a new unit's body, or resets the existing bar if the body has been reused. Bodies without
  // `UseHealthBar` or an attachment point for the bar don't get one. Returns true if a bar was created.
  static bool Add(Visual& visual);
  static void Hide(Visual& visual);

  void Show();
  void Hide();
  void HideImmediately();  // Without the closing animation.
  void OnDamage();         // Call this after `Visual::Health` has changed.
  void OnHealed();
  void InitBar();  // Shows the unit's current health without an animation.
  bool IsVisible() const { return openness > 0; }

  // Bars that would overlap are slowly raised, together with the units' status icons.
  static constexpr float MaxRise = 0.5f;
  void SetTargetRise(float rise) { targetRise = rise; }
  Vector2 RestingPosition() const;  // The bar's position when it isn't raised.

  // The maximum height of the bar above the ground, for effects that make the unit look smaller. 0 means no limit.
  float Height = 0;

  // Set by the JSON template.
  Ref<Engine::Object> Content;  // Contains all visible parts of the bar.
  Ref<Engine::Object> Fill;     // The filled part of the bar. Scaled horizontally from 0 to 1, like Trail.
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
  void Reset();  // Prepares the bar for a new unit.
  float Health() const;
  void StartChange(bool healing);
  void UpdateColors();
  void UpdateWidths(float step);
  void UpdateTransform();
  void UpdateRise(float step);
  bool ResetIfReached(double& moment) const;

  Ref<Vis::Visual> visual;
  std::vector<std::pair<Ref<Engine::Renderer>, int>> originalOrders;  // The original sorting orders of the bar's parts.
  float fill = 1, trail = 1;                                          // The visible widths, from 0 to 1.
  float openness = 0;                                                 // 0 if the bar is closed, 1 if it is fully open.
  float rise = 0, targetRise = 0;
  Ref<Engine::Object> statusIcons;
  float iconHeight = 0;  // The local Y coordinate of `statusIcons` when the bar isn't raised.
  float bump = 0;        // Briefly enlarges the bar after each change.
  bool shouldBeOpen = false;
  bool isHealing = false;
  bool isChanging = false;

  Battle::CombatSide side = Battle::CombatSide::Player;  // The side whose colours the bar shows.

  double now = 0;  // The unit's own clock, in seconds. Stops while the battle is paused.
  // When to show and hide the bar, on the same clock as `now`. 0 if nothing is scheduled.
  double showAt = 0;
  double hideAt = 0;
  double spawnHideAt = 0;  // When to hide a new unit's bar, even if the unit has just been damaged.
};

}  // namespace App::Vis
