#include "framework/register.h"

#include "framework/animation_help.h"
#include "framework/frame_updater.h"
#include "framework/keep_across_scenes.h"
#include "framework/presets.h"
#include "framework/rotate_toward.h"
#include "framework/service_locator.h"
#include "framework/toggles.h"
#include "framework/version_label.h"

namespace Kelvar {

void RegisterFramework(Engine::World& world) {
  world.Assets.AddRecords<ColorStylePreset>("ColorStylePreset");
  world.Assets.AddRecords<SpriteStylePreset>("SpriteStylePreset");

  Engine::ComponentClasses& classes = world.Classes;
  classes.Add<AGame>("AGame");
  classes.Add<FrameUpdater>("FrameUpdater");
  classes.Add<AnimationHelpController>("AnimationHelpController");
  classes.Add<AnimationRandomizer>("AnimationRandomizer");
  classes.Add<KeepAcrossScenes>("KeepAcrossScenes");
  classes.Add<RotateToward>("RotateToward");
  classes.Add<GameVersionLabelController>("GameVersionLabelController");
  classes.Add<ToggleAnimator>("ToggleAnimator");
  classes.Add<ToggleTriggers>("ToggleTriggers");
  classes.Add<ToggleBehaviour>("ToggleBehaviour");
  classes.Add<ToggleSceneObject>("ToggleSceneObject");
  classes.Add<ToggleImage>("ToggleImage");
  classes.Add<ToggleImageStyle>("ToggleImageStyle");
  classes.Add<ToggleText>("ToggleText");
  classes.Add<ToggleTextStyle>("ToggleTextStyle");
  classes.Add<ToggleItems>("ToggleItems");
  classes.Add<ToggleItemsGroup>("ToggleItemsGroup");
  classes.Add<ToggleList>("ToggleList");
}

}  // namespace Kelvar
