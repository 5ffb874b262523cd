/*
 * Makes the framework's presets and components known to a world. Presets are added as record
 * loaders of its assets, components to its class registry. The abstract AToggleableBehaviour isn't
 * added, only toggles derived from it.
 */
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
  // The string must match the "kind" in the preset's file.
  world.Assets.AddRecordLoader<ColorStylePreset>("ColorStylePreset");
  world.Assets.AddRecordLoader<SpriteStylePreset>("SpriteStylePreset");

  Engine::ComponentRegistry& classes = world.Classes;
  classes.Add<AGame, FrameUpdater, AnimationHelpController, AnimationRandomizer, KeepAcrossScenes, RotateToward>();
  classes.Add<GameVersionLabelController, ToggleAnimator, ToggleTriggers, ToggleBehaviour, ToggleSceneObject>();
  classes.Add<ToggleImage, ToggleImageStyle, ToggleText, ToggleTextStyle, ToggleItems, ToggleItemsGroup>();
  classes.Add<ToggleList>();
}

}  // namespace Kelvar
