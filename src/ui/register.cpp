/*
 * Adds the UI's component classes and three record types to a world, all through RegisterUi. Most
 * classes go in without an explicit name, while a few are given one as a string. No component is
 * created here and no state is kept beyond what the world's registries store.
 */
#include "ui/register.h"

#include "ui/actions.h"
#include "ui/drag.h"
#include "ui/fonts.h"
#include "ui/full_screen_window_closer.h"
#include "ui/main_frame.h"
#include "ui/panel_item.h"
#include "ui/pop_in_animation.h"
#include "ui/relative_order.h"
#include "ui/resource_lists.h"
#include "ui/scroll_lists.h"
#include "ui/shapes.h"
#include "ui/shrink_to_fit.h"
#include "ui/small_components.h"
#include "ui/sprite_renderer_group.h"
#include "ui/text_ext.h"
#include "ui/tooltip.h"
#include "ui/ui_cache.h"
#include "ui/ui_manager.h"
#include "ui/ui_sprite.h"
#include "ui/vertical_scroll_area.h"
#include "ui/world_scroller.h"

namespace Lib::Ui {

void RegisterUi(Engine::World& world) {
  // A reference, so that the classes go into the world's own registry and not into a copy.
  Engine::ComponentRegistry& classes = world.Classes;
  classes.Add<UiManager, Comp::SceneCanvas, Comp::NetActionLoading, Comp::WindowBackground>();
  classes.Add<Comp::TransitionBackground, ResourceLists>();

  classes.Add<Window, WindowController, UiSceneView, UiSceneController, SpriteRendererGroup>();
  classes.Add<Vis::RelativeParentCanvasOrder, Vis::CanvasParticleSorting>();

  classes.Add<DragComponent, DropComponent, VerticalScrollArea, ChildContentSizeFitter, PopInAnimation, ShrinkToFit,
              GrowToCover>();
  classes.Add<App::Ui::UiScrollView, App::Ui::BaseScrollItemView, App::Ui::HorizontalCustomContentSizeFitter>();
  classes.Add<App::Ui::ScrollRectSnap, App::Ui::ScrollComponent, App::Ui::ScrollObject, ScreenStretcher, PanelItem>();
  classes.Add<HideOnUltrawide, ExperimentActivator, FadeInImage, OpenHyperlinks, Ortho2Persp, UIMesh, UITriangle>();
  classes.Add<ShineShaderEffect, ImageBlend, UiSprite, KvUiCache>();
  // These three are loaded as records through the world's assets, so they don't go into the
  // component registry.
  world.Assets.AddRecordLoader<UiCacheList>("UiCacheList");
  world.Assets.AddRecordLoader<LanguageFontOverrider>("LanguageFontOverrider");
  world.Assets.AddRecordLoader<FontSettings>("FontSettings");

  classes.Add<MainFrameController, MainFrameView, MainFrameButton, MainFrameHudController>();
  classes.Add<MainFrameMiddleController, MainFrameMiddleView>();
  // The name is spelled out because it differs from the class: CButton is known as "Button".
  // Renaming the C++ class doesn't affect the string.
  classes.Add<Comp::CButton>("Button");
  classes.Add<Comp::CBackButton>("BackButton");
  classes.Add<TooltipPopUp, TooltipController>();
  classes.Add<UiText>("Label");
  classes.Add<WorldTextExt>("WorldText");
  classes.Add<Action::ActionAnim, Action::ActionEnabler, Action::ActionSound, Action::EventSounds>();
  classes.Add<Action::EventManager>();
}

}  // namespace Lib::Ui
