#include "ui/register.h"

#include "ui/actions.h"
#include "ui/drag.h"
#include "ui/fonts.h"
#include "ui/full_screen_window_closer.h"
#include "ui/main_frame.h"
#include "ui/panel_item.h"
#include "ui/pops_in.h"
#include "ui/relative_order.h"
#include "ui/resource_lists.h"
#include "ui/scroll_lists.h"
#include "ui/shapes.h"
#include "ui/shrinks.h"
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
  Engine::ComponentClasses& classes = world.Classes;
  classes.Add<UiManager>("UiManager");
  classes.Add<Comp::SceneCanvas>("SceneCanvas");
  classes.Add<Comp::NetActionLoading>("NetActionLoading");
  classes.Add<Comp::WindowBackground>("WindowBackground");
  classes.Add<Comp::TransitionBackground>("TransitionBackground");
  classes.Add<ResourceLists>("ResourceLists");

  classes.Add<Window>("Window");
  classes.Add<WindowController>("WindowController");
  classes.Add<UiSceneView>("UiSceneView");
  classes.Add<UiSceneController>("UiSceneController");
  classes.Add<SpriteRendererGroup>("SpriteRendererGroup");
  classes.Add<Vis::RelativeParentCanvasOrder>("RelativeParentCanvasOrder");
  classes.Add<Vis::CanvasParticleSorting>("CanvasParticleSorting");

  classes.Add<DragComponent>("DragComponent");
  classes.Add<DropComponent>("DropComponent");
  classes.Add<VerticalScrollArea>("VerticalScrollArea");
  classes.Add<ChildContentSizeFitter>("ChildContentSizeFitter");
  classes.Add<PopsIn>("PopsIn");
  classes.Add<Shrinks>("Shrinks");
  classes.Add<App::Ui::UiScrollView>("UiScrollView");
  classes.Add<App::Ui::BaseScrollItemView>("BaseScrollItemView");
  classes.Add<App::Ui::HorizontalCustomContentSizeFitter>("HorizontalCustomContentSizeFitter");
  classes.Add<App::Ui::ScrollRectSnap>("ScrollRectSnap");
  classes.Add<App::Ui::ScrollComponent>("ScrollComponent");
  classes.Add<App::Ui::ScrollObject>("ScrollObject");
  classes.Add<ScreenStretcher>("ScreenStretcher");
  classes.Add<PanelItem>("PanelItem");
  classes.Add<HideOnUltrawide>("HideOnUltrawide");
  classes.Add<ExperimentActivator>("ExperimentActivator");
  classes.Add<SoftImage>("SoftImage");
  classes.Add<OpenHyperlinks>("OpenHyperlinks");
  classes.Add<Ortho2Persp>("Ortho2Persp");
  classes.Add<UIMesh>("UIMesh");
  classes.Add<UITriangle>("UITriangle");
  classes.Add<ShineShaderEffect>("ShineShaderEffect");
  classes.Add<ImageBlend>("ImageBlend");
  classes.Add<UiSprite>("UiSprite");
  classes.Add<KvUiCache>("KvUiCache");
  world.Assets.AddRecords<UiCacheList>("UiCacheList");
  world.Assets.AddRecords<LanguageFontOverrider>("LanguageFontOverrider");
  world.Assets.AddRecords<FontSettings>("FontSettings");

  classes.Add<MainFrameController>("MainFrameController");
  classes.Add<MainFrameView>("MainFrameView");
  classes.Add<MainFrameButton>("MainFrameButton");
  classes.Add<MainFrameHudController>("MainFrameHudController");
  classes.Add<MainFrameMiddleController>("MainFrameMiddleController");
  classes.Add<MainFrameMiddleView>("MainFrameMiddleView");
  classes.Add<Comp::CButton>("Button");
  classes.Add<Comp::CBackButton>("BackButton");
  classes.Add<TooltipPopUp>("TooltipPopUp");
  classes.Add<TooltipController>("TooltipController");
  classes.Add<UiText>("Label");
  classes.Add<WorldTextExt>("WorldText");
  classes.Add<Action::ActionAnim>("ActionAnim");
  classes.Add<Action::ActionEnabler>("ActionEnabler");
  classes.Add<Action::ActionSound>("ActionSound");
  classes.Add<Action::EventSounds>("EventSounds");
  classes.Add<Action::EventManager>("EventManager");
}

}  // namespace Lib::Ui
